import { isPageRTL } from "../../kit/core";
import type Control from "../Control";
import type { TextAlign, TextDirection } from "../enums";
import type { RenderWriter } from "./RenderManager";

/** What the render manager needs of a renderer. Renderers hold no state: one serves every control of its class. */
export interface ControlRenderer {
  render(rm: RenderWriter, control: Control): void;
}

type Extended<Parent, Own> = Omit<Parent, keyof Own> & Own;

/** The root of all renderers. */
const Renderer = {
  /**
   * Creates a renderer that inherits from `parent`. Where the parent calls a hook through `this`, it reaches the version
   * in `members`; that version can run the parent's with `Parent.hook.call(this, rm, control)`.
   */
  extend<Parent extends object, Own extends object>(
    parent: Parent,
    members?: Own & Partial<Parent> & ThisType<Extended<Parent, Own>>,
  ): Extended<Parent, Own> {
    const renderer = Object.create(parent);
    // Inherited members too, since `members` may itself extend another renderer.
    for (const name in members) renderer[name] = Reflect.get(members, name);
    return renderer;
  },

  /** Returns the CSS `text-align` value, or "" to leave it to the style sheet. The direction defaults to the page's. */
  getTextAlign(align: TextAlign | undefined, direction?: TextDirection): string {
    switch (align) {
      case "Begin":
        return isRightToLeft(direction) ? "right" : "left";
      case "End":
        return isRightToLeft(direction) ? "left" : "right";
      case "Left":
      case "Right":
      case "Center":
        return align.toLowerCase();
      default:
        return "";
    }
  },
};

function isRightToLeft(direction: TextDirection | undefined): boolean {
  return direction === "RTL" || (direction !== "LTR" && isPageRTL());
}

export default Renderer;

import { declareClass, published } from "../../base/classes";
import BaseObject from "../../base/Object";
import type Control from "../../core/Control";
import { writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { log } from "../../kit/log";
import { getOwn } from "../../kit/objects";
import { IBarHTMLTag } from "../enums";
import { libraryText } from "../shared/texts";

/** A bar's place in a page or dialog. */
export type BarContext = "header" | "subheader" | "footer";

export interface BarMethods {
  /** Tells whether the bar takes on the look of its place. */
  isContextSensitive(): boolean;
  /** Sets the tag of the bar's root element, from the next rendering on. */
  setHTMLTag(tag: IBarHTMLTag): this;
  getHTMLTag(): IBarHTMLTag;
  /** Gives the bar the root tag, the style class and the hidden label of a place. Call it right before rendering. */
  applyTagAndContextClassFor(context: BarContext): this;
}

/** A control that implements `qel.m.IBar`. */
export type IBar = Control & BarMethods;

type EnabledBar = IBar & {
  getDesign?(): string;
  sTag?: IBarHTMLTag;
  /** The key of the text that names the bar's place. */
  _sAriaLabel?: string;
};

/** What the shared `render` asks of the renderer that uses it. */
export interface BarRendererHooks<Bar extends IBar = IBar> {
  decorateRootElement(rm: RenderWriter, bar: Bar): void;
  renderBarContent(rm: RenderWriter, bar: Bar): void;
  /** Whether the renderer writes "qelMIBar-CTX" itself, wherever the bar stands. */
  shouldAddIBarContext(bar: Bar): boolean;
}

const CONTEXT_ACTIVE_CLASS = "qelMIBar-CTX";

const CONTEXTS: Record<BarContext, { styleClass: string; tag: IBarHTMLTag; ariaKey: string }> = {
  footer: { styleClass: "qelMFooter-CTX", tag: IBarHTMLTag.Footer, ariaKey: "BAR_ARIA_DESCRIPTION_FOOTER" },
  header: { styleClass: "qelMHeader-CTX", tag: IBarHTMLTag.Header, ariaKey: "BAR_ARIA_DESCRIPTION_HEADER" },
  subheader: { styleClass: "qelMSubHeader-CTX", tag: IBarHTMLTag.Header, ariaKey: "BAR_ARIA_DESCRIPTION_SUBHEADER" },
};

/** The one implementation of `qel.m.IBar`. It has no instances: bars and their renderers take its methods over. */
@published
export default class BarInPageEnabler extends declareClass(BaseObject, "qel.m.BarInPageEnabler") {
  /** Gives a control class the `BarMethods`. */
  static enrich(prototype: Control): void {
    const { isContextSensitive, setHTMLTag, getHTMLTag, applyTagAndContextClassFor } = BarInPageEnabler.prototype;
    Object.assign(prototype, { isContextSensitive, setHTMLTag, getHTMLTag, applyTagAndContextClassFor });
  }

  static renderTooltip(rm: RenderWriter, control: Control): void {
    writeTooltip(rm, control);
  }

  static addChildClassTo(control: Control, _bar?: IBar): void {
    control.addStyleClass("qelMBarChild");
  }

  isContextSensitive(this: EnabledBar): boolean {
    return this.getDesign?.() === "Auto";
  }

  setHTMLTag(this: EnabledBar, tag: IBarHTMLTag): IBar {
    this.sTag = tag;
    return this;
  }

  getHTMLTag(this: EnabledBar): IBarHTMLTag {
    return (this.sTag ??= IBarHTMLTag.Div);
  }

  applyTagAndContextClassFor(this: EnabledBar, context: BarContext): IBar {
    const place = getOwn(CONTEXTS, context);
    if (!place) {
      log.error(`The context ${context} is not known`, this);
      return this;
    }

    this._sAriaLabel = place.ariaKey;
    if (!this.isContextSensitive || !this.setHTMLTag) {
      log.error("The bar control you are using does not implement all the members of the IBar interface", this);
      return this;
    }

    const renderer = this.getRenderer() as Partial<BarRendererHooks> | undefined;
    if (!renderer?.shouldAddIBarContext?.(this)) this.addStyleClass(CONTEXT_ACTIVE_CLASS);
    this.setHTMLTag(place.tag);
    if (this.isContextSensitive()) this.addStyleClass(place.styleClass);
    return this;
  }

  /** Writes a bar's root element around the renderer's content. Every bar's renderer uses this as its `render`. */
  render(this: BarRendererHooks, rm: RenderWriter, bar: EnabledBar): void {
    const tag = bar.getHTMLTag().toLowerCase();
    const labelId = `${bar.getId()}-ariaLabel`;

    rm.write(`<${tag}`).addClass("qelMIBar");
    if (bar._sAriaLabel) rm.writeAttribute("aria-labelledby", labelId);
    rm.addClass(this.shouldAddIBarContext(bar) && CONTEXT_ACTIVE_CLASS).writeControlData(bar);
    BarInPageEnabler.renderTooltip(rm, bar);
    this.decorateRootElement(rm, bar);
    rm.writeClasses().writeStyles().write(">");

    if (bar._sAriaLabel) {
      rm.write(`<label id="${labelId}" style="display:none;" aria-hidden="true">`);
      rm.write(libraryText(bar._sAriaLabel), "</label>");
    }
    this.renderBarContent(rm, bar);
    rm.write(`</${tag}>`);
  }
}

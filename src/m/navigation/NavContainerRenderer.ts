import { writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type NavContainer from "./NavContainer";

interface Hooks {
  /** Adds classes and styles to the root; it must not write the `class` or `style` attribute itself. */
  renderAttributes?(rm: RenderWriter, container: NavContainer): void;
  /** Writes the root's leading children. */
  renderBeforeContent?(rm: RenderWriter, container: NavContainer): void;
}

const NavContainerRenderer = {
  render(this: Hooks, rm: RenderWriter, container: NavContainer): void {
    if (!container.getVisible()) return;

    const height = container.getHeight();
    rm.write("<div").writeControlData(container).addClass("qelMNav");
    rm.addStyle("width", container.getWidth() || null);
    if (height && height !== "100%") rm.addStyle("height", height);
    else rm.writeAttribute("data-qel-ui-fills-parent", true);
    this.renderAttributes?.(rm, container);
    rm.writeClasses().writeStyles();
    writeTooltip(rm, container);
    rm.write(">");

    this.renderBeforeContent?.(rm, container);
    // The page is still hidden if it has become current because another one was removed.
    rm.renderControl(container.getCurrentPage()?.removeStyleClass("qelMNavItemHidden"));
    rm.write("</div>");
  },
};

export default NavContainerRenderer;

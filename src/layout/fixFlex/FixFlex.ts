import { declareClass, published } from "../../base/classes";
import Control from "../../core/Control";
import EnabledPropagator from "../../core/EnabledPropagator";
import ResizeHandler from "../../core/ResizeHandler";
import { support } from "../../kit/support";

/**
 * Fills its parent with two parts: a fixed one, and a flexible one that takes the rest. The parent needs a definite
 * height, or nothing is left for the flexible part.
 */
@published
export default class FixFlex extends declareClass(Control, "qel.ui.layout.FixFlex", {
  library: "qel.ui.layout",
  properties: {
    /** Whether the parts are stacked, rather than side by side. */
    vertical: { type: "boolean", group: "Appearance", defaultValue: true },
    fixFirst: { type: "boolean", group: "Misc", defaultValue: true },
    /** The fixed part's height or width. With "auto" it follows the content, which then cannot use percentages. */
    fixContentSize: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: "auto" },
  },
  aggregations: {
    fixContent: { type: "qel.ui.core.Control", multiple: true, singularName: "fixContent" },
    flexContent: { type: "qel.ui.core.Control", multiple: false },
  },
}) {
  declare sResizeListenerNoFlexBoxSupportFixedId: string | null;
  declare sResizeListenerNoFlexBoxSupportId: string | null;

  override init(): void {
    this.sResizeListenerNoFlexBoxSupportFixedId = this.sResizeListenerNoFlexBoxSupportId = null;
  }

  override onBeforeRendering(): void {
    this._deregisterControl();
  }

  override onAfterRendering(): void {
    if (support.hasFlexBoxSupport) return;
    const resize = () => this._handlerResizeNoFlexBoxSupport();
    this.sResizeListenerNoFlexBoxSupportFixedId = ResizeHandler.register(this.getDomRef("Fixed"), resize);
    this.sResizeListenerNoFlexBoxSupportId = ResizeHandler.register(this.getDomRef(), resize);
    resize();
  }

  override exit(): void {
    this._deregisterControl();
  }

  _deregisterControl(): void {
    for (const name of ["sResizeListenerNoFlexBoxSupportId", "sResizeListenerNoFlexBoxSupportFixedId"] as const) {
      if (this[name]) ResizeHandler.deregister(this[name]);
      this[name] = null;
    }
  }

  /**
   * Sizes the parts in a browser without flex boxes. Uses whole pixels, so that parts that float side by side always
   * fit.
   */
  _handlerResizeNoFlexBoxSupport(): void {
    const [root, fixed, flexible] = [this.$(), this.$("Fixed"), this.$("Flexible")];
    if (!root.is(":visible")) return;

    const dimension = this.getVertical() ? "height" : "width";
    const fixedSize = fixed[dimension]() ?? 0;
    flexible[dimension](Math.floor((root[dimension]() ?? 0) - fixedSize));
    if (!this.getVertical()) fixed.width(Math.floor(fixedSize));
  }
}

EnabledPropagator.call(FixFlex.prototype);

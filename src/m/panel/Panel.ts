import { declareClass, type Optional, published } from "../../base/classes";
import Control from "../../core/Control";
import Icon from "../../core/icon/Icon";
import type { ControlEvent } from "../../kit/events";
import { clearDelayedCall, delayedCall, type TimerId } from "../../kit/timers";
import { libraryText } from "../shared/texts";

/** The longest that the style sheet's animations take. */
const ANIMATION_MS = 400;

const markAsHandled = (event: ControlEvent) => event.setMarked();

/**
 * A container with a header, which can be collapsed to that header. The style sheet hides and animates the other
 * parts, so a panel never measures anything.
 */
@published
export default class Panel extends declareClass(Control, "qel.m.Panel", {
  library: "qel.m",
  properties: {
    /** The header's text. Shown only without a header toolbar. */
    headerText: { type: "string", group: "Data" },
    width: { type: "qel.ui.core.CSSSize", group: "Appearance", defaultValue: "100%" },
    height: { type: "qel.ui.core.CSSSize", group: "Appearance", defaultValue: "auto" },
    /** Whether the panel has an icon that expands and collapses it. */
    expandable: { type: "boolean", group: "Appearance", defaultValue: false },
    /** Whether an expandable panel shows its info toolbar and its content. */
    expanded: { type: "boolean", group: "Appearance", defaultValue: false },
    expandAnimation: { type: "boolean", group: "Behavior", defaultValue: true },
  },
  defaultAggregation: "content",
  aggregations: {
    content: { type: "qel.ui.core.Control", multiple: true, singularName: "content" },
    /** Takes the place of the header text. */
    headerToolbar: { type: "qel.m.Toolbar", multiple: false },
    /** Stands between the header and the content. */
    infoToolbar: { type: "qel.m.Toolbar", multiple: false },
  },
  events: {
    /** The panel has expanded or collapsed. A handler may fill or empty it. */
    expand: { parameters: { expand: { type: "boolean" } } },
  },
}) {
  /**
   * The root's class while an animation runs. The renderer writes it too, since `expand` often changes the content.
   * @internal
   */
  declare _sAnimationClass?: string;
  declare private _iAnimationTimer?: TimerId;
  declare private _oIcon?: Icon;

  override exit(): void {
    this._endAnimation();
    this._oIcon?.destroy();
    this._oIcon = undefined;
  }

  /**
   * Expands or collapses the panel in place. An expandable panel fires `expand`, except for its constructor's setting.
   */
  override setExpanded(expanded: Optional<boolean>): this {
    const wasExpanded = this.getExpanded();
    this.setProperty("expanded", expanded, true);

    const isConstructed = this.bOutput !== undefined;
    if (this.getExpanded() === wasExpanded || !this.getExpandable() || !isConstructed) return this;
    if (this.getDomRef()) this._showExpandedState();
    return this.fireExpand({ expand: this.getExpanded() });
  }

  /** Returns the icon that expands and collapses the panel. */
  _getIcon(): Icon {
    return (this._oIcon ??= new Icon(`${this.getId()}-expandIcon`, {
      src: "qel-icon://slim-arrow-right",
      decorative: false,
      press: () => this.setExpanded(!this.getExpanded()),
    })
      .addStyleClass("qelMPanelExpandableIcon")
      .addDelegate({ onAfterRendering: () => this._describeIcon(), ontap: markAsHandled, onqelselect: markAsHandled })
      .setParent(this, null, true));
  }

  /** Presents the icon to assistive technology as a button that tells whether the panel is expanded. */
  private _describeIcon(): void {
    const node = this._oIcon?.getDomRef();
    node?.setAttribute("role", "button");
    node?.setAttribute("aria-label", libraryText("PANEL_ICON"));
    node?.setAttribute("aria-expanded", String(this.getExpanded()));
  }

  private _showExpandedState(): void {
    const expanded = this.getExpanded();
    this.$("header").toggleClass("qelMPanelWrappingDivExpanded", expanded);
    this._oIcon?.toggleStyleClass("qelMPanelExpandableIconExpanded", expanded);
    this._describeIcon();

    this._endAnimation();
    if (!this.getExpandAnimation()) return;
    this._sAnimationClass = expanded ? "qelMPanelExpanding" : "qelMPanelCollapsing";
    this.$().addClass(this._sAnimationClass);
    this._iAnimationTimer = delayedCall(ANIMATION_MS, this, this._endAnimation);
  }

  private _endAnimation(): void {
    if (!this._sAnimationClass) return;
    clearDelayedCall(this._iAnimationTimer);
    this.$().removeClass(this._sAnimationClass);
    this._sAnimationClass = undefined;
  }
}

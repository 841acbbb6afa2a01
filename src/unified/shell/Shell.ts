/*
 * Extends the shell layout with a header bar and keeps most header changes from rendering the
 * whole shell. The header's items, search field and user are children of the shell, not of the
 * bar, so their changes have to be redirected. `renderByArea` does this when children come or go,
 * `invalidate` when a child itself changes, and `_setInBar` for the logo and the search
 * visibility.
 */
import { declareClass, type Optional, published } from "../../base/classes";
import type ManagedObject from "../../base/ManagedObject";
import type Control from "../../core/Control";
import { renderByArea } from "../shared/renderByArea";
import ShellHeader from "./ShellHeader";
import ShellLayout from "./ShellLayout";

const HEADER_AGGREGATIONS = new Set<string | undefined>(["headItems", "headEndItems", "search", "user"]);

/** A shell layout with a ready-made header bar: items, a logo, a search field and the user. */
@published
export default class Shell extends declareClass(ShellLayout, "qel.ui.unified.Shell", {
  library: "qel.ui.unified",
  properties: {
    /** The logo. Without one, the theme's is shown. */
    icon: { type: "qel.ui.core.URI", group: "Appearance" },
    showCurtain: { type: "boolean", group: "Appearance" },
    showCurtainPane: { type: "boolean", group: "Appearance" },
    searchVisible: { type: "boolean", group: "Appearance", defaultValue: true },
  },
  defaultAggregation: "content",
  aggregations: {
    curtainContent: { type: "qel.ui.core.Control", singularName: "curtainContent" },
    curtainPaneContent: { type: "qel.ui.core.Control", singularName: "curtainPaneContent" },
    headItems: { type: "qel.ui.unified.ShellHeadItem" },
    headEndItems: { type: "qel.ui.unified.ShellHeadItem" },
    search: { type: "qel.ui.core.Control", multiple: false },
    user: { type: "qel.ui.unified.ShellHeadUserItem", multiple: false },
    _bar: { type: "qel.ui.core.Control", multiple: false, visibility: "hidden" },
  },
}) {
  declare _header: ShellHeader;

  override init(): void {
    super.init();
    this._header = new ShellHeader(`${this.getId()}-header`);
    // The bar stays in this hidden aggregation even if the application sets another header, so
    // `_header` can be used without a check.
    this.setAggregation("_bar", this._header);
  }

  /** Returns the header bar, unless the application has set a header of its own. */
  override getHeader(): Control {
    return super.getHeader() ?? this._header;
  }

  /** Renders only the header bar for a change of one of its items. */
  override invalidate(origin?: ManagedObject): void {
    // Only direct children in the header aggregations count. A call without an origin, or from
    // other content, takes the inherited path.
    const isInBar = origin?.getParent() === this && HEADER_AGGREGATIONS.has(origin.sParentAggregationName);
    if (isInBar) this._header.invalidate();
    else super.invalidate(origin);
  }

  override setIcon(icon: Optional<string>): this {
    return this._setInBar("icon", icon);
  }

  override setSearchVisible(visible: Optional<boolean>): this {
    return this._setInBar("searchVisible", visible);
  }

  override getShowCurtain(): boolean {
    return this.getProperty("showCurtain");
  }

  override setShowCurtain(show: Optional<boolean>): this {
    // Passes on the stored value instead of the argument, which may be undefined.
    return this.setProperty("showCurtain", show, true)._showCurtain(this.getShowCurtain());
  }

  override setShowCurtainPane(show: Optional<boolean>): this {
    this.setProperty("showCurtainPane", show, true);
    this._curtCont.setShowSecondaryContent(show);
    return this;
  }

  override _getSearchWidth(): number {
    // Gives -1 if there is no search field, if the bar is not rendered, or if the measured width
    // is 0.
    return (this.getSearch() && this._header.getDomRef("search")?.offsetWidth) || -1;
  }

  /**
   * `rendered` tells `setProperty` to skip invalidating the shell, so the bar has to be
   * invalidated in its place.
   */
  private _setInBar(property: string, value: unknown): this {
    return this._mod(
      (rendered) => this.setProperty(property, value, rendered),
      () => this._header.invalidate(),
    );
  }
}

// Runs once the class exists, because it wraps the methods on its prototype. Aggregations outside
// the set get no area and render the shell as usual.
renderByArea(Shell.prototype, (shell, aggregation) =>
  HEADER_AGGREGATIONS.has(aggregation) ? { render: () => shell._header.invalidate() } : undefined,
);

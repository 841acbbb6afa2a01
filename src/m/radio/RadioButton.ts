import { declareClass, isA, type Optional, published } from "../../base/classes";
import { isSetByModel, withoutWriteBack } from "../../base/managed/valueFlow";
import type ManagedObject from "../../base/ManagedObject";
import Control from "../../core/Control";
import EnabledPropagator from "../../core/EnabledPropagator";
import type { ControlEvent } from "../../kit/events";

/** The selected radio button of each group that has one. */
const selectedByGroup = new Map<string, RadioButton>();

/** One of several choices that exclude each other. A tap, Space or Enter selects it. */
@published
export default class RadioButton extends declareClass(Control, "qel.m.RadioButton", {
  library: "qel.m",
  properties: {
    /** A disabled radio button is dimmed and has no tab stop. */
    enabled: { type: "boolean", group: "Behavior", defaultValue: true },
    selected: { type: "boolean", group: "Data", defaultValue: false },
    /** Of all radio buttons with the same group name, at most one is selected. */
    groupName: { type: "string", group: "Behavior", defaultValue: "qelMRbDefaultGroup" },
    text: { type: "string", group: "Appearance", defaultValue: "" },
    textDirection: { type: "qel.ui.core.TextDirection", group: "Appearance", defaultValue: "Inherit" },
    /** The width of the text. */
    width: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: "" },
    /** Whether the mark looks pressed while it is touched. */
    activeHandling: { type: "boolean", group: "Appearance", defaultValue: true },
    /** A read-only radio button takes the focus but cannot be selected. */
    editable: { type: "boolean", group: "Behavior", defaultValue: true },
    /** Error and Warning colour the mark. */
    valueState: { type: "qel.ui.core.ValueState", group: "Data", defaultValue: "None" },
    textAlign: { type: "qel.ui.core.TextAlign", group: "Appearance", defaultValue: "Begin" },
  },
  associations: {
    ariaDescribedBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaDescribedBy" },
    ariaLabelledBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaLabelledBy" },
  },
  events: {
    /** The user selected the radio button. The one that loses its mark for it fires nothing. */
    select: { parameters: { selected: { type: "boolean" } } },
  },
}) {
  private _iTabIndex?: number;
  /** Set while settings are applied, since `selected` may come before `groupName`. */
  private _bGroupUnsettled?: boolean;

  override applySettings(settings?: object | null, scope?: object): this {
    this._bGroupUnsettled = true;
    try {
      super.applySettings(settings, scope);
    } finally {
      this._bGroupUnsettled = false;
    }
    this._claimGroup(false);
    return this;
  }

  /**
   * Tells a group of every change, even of one that hides the button, since the group renders a radio button in its
   * place.
   */
  override invalidate(origin?: ManagedObject): void {
    const parent = this.getParent();
    if (isA(parent, "qel.m.RadioButtonGroup") && this.sParentAggregationName === "buttons") parent.invalidate(this);
    else super.invalidate(origin);
  }

  override exit(): void {
    this._releaseGroup();
  }

  /** Changes the mark in place, deselects the rest of the group, and fires no event. */
  override setSelected(value: unknown): this {
    const selected = Boolean(value);
    if (selected === this.getSelected()) return this;
    this.$().toggleClass("qelMRbSel", selected).attr("aria-checked", String(selected));
    this.$("RB").prop("checked", selected);

    this._releaseGroup();
    this.setProperty("selected", selected, true);
    this._claimGroup(!isSetByModel(this, "selected"));
    return this;
  }

  override setGroupName(groupName: Optional<string>): this {
    if (this.validateProperty("groupName", groupName) === this.getGroupName()) return this;
    this._releaseGroup();
    this.setProperty("groupName", groupName, true);
    this._claimGroup(!isSetByModel(this, "groupName"));
    this.$("RB").attr("name", this.getGroupName());
    return this;
  }

  /**
   * Deselects the group's former choice. Unless the change is deliberate, its model is spared: it may be on another
   * record.
   */
  private _claimGroup(isDeliberate: boolean): void {
    if (!this.getSelected() || this._bGroupUnsettled) return;
    const former = selectedByGroup.get(this.getGroupName());
    selectedByGroup.set(this.getGroupName(), this);
    if (!former || former === this) return;
    if (isDeliberate) former.setSelected(false);
    else withoutWriteBack(former, "selected", () => former.setSelected(false));
  }

  private _releaseGroup(): void {
    if (selectedByGroup.get(this.getGroupName()) === this) selectedByGroup.delete(this.getGroupName());
  }

  getTabIndex(): number {
    return this._iTabIndex ?? (this.getEnabled() ? 0 : -1);
  }

  /** Sets the tab index; -1 takes the radio button out of the tab sequence. */
  setTabIndex(tabIndex: number): this {
    this._iTabIndex = tabIndex;
    if (this.getEnabled()) this.$().attr("tabindex", tabIndex);
    return this;
  }

  /** @internal */
  _isChangeable(): boolean {
    return this.getEnabled() && this.getEditable();
  }

  ontouchstart(event: ControlEvent): void {
    event.setMarked();
    if (this._isChangeable() && this.getActiveHandling()) this.$().addClass("qelMRbBTouched");
  }

  ontouchend(): void {
    this.$().removeClass("qelMRbBTouched");
  }

  ontouchcancel(): void {
    this.ontouchend();
  }

  ontap(): void {
    if (this._isChangeable() && !this.getSelected()) this.setSelected(true).fireSelect({ selected: true });
  }

  onqelspace(event: ControlEvent): void {
    this.ontap();
    event.preventDefault();
    event.setMarked();
  }

  onqelenter(): void {
    this.ontap();
  }
}

EnabledPropagator.call(RadioButton.prototype);

import { declareClass, type EventOf, type Optional, published } from "../../base/classes";
import { showsItem } from "../../base/managed/atWork";
import { withSuppression } from "../../base/managed/tree";
import { isSetByModel, reapplyModelValue, withoutWriteBack } from "../../base/managed/valueFlow";
import type ManagedObject from "../../base/ManagedObject";
import Control from "../../core/Control";
import ItemNavigation, { type NavigationEvent } from "../../core/delegate/ItemNavigation";
import type { ValueState } from "../../core/enums";
import { containsOrEquals } from "../../kit/dom";
import { log } from "../../kit/log";
import { ShownEntry } from "../shared/shownEntry";
import RadioButton from "./RadioButton";

/** The rendered radio button for each that describes one, and the other way round. */
const radioOf = new WeakMap<RadioButton, RadioButton>();
const buttonOf = new WeakMap<RadioButton, RadioButton>();

/**
 * Choices that exclude each other, in a grid that the arrow keys move through. The buttons only describe the choices:
 * for each of them the group renders a radio button of its own.
 */
@published
export default class RadioButtonGroup extends declareClass(Control, "qel.m.RadioButtonGroup", {
  library: "qel.m",
  properties: {
    /** The group's width, which the columns share equally. Without one, each is as wide as its content. */
    width: { type: "qel.ui.core.CSSSize", group: "Dimension" },
    /** How many radio buttons stand in a row. */
    columns: { type: "int", group: "Appearance", defaultValue: 1 },
    /** In a read-only group the focus moves, but the selection stays. */
    editable: { type: "boolean", group: "Behavior", defaultValue: true },
    valueState: { type: "qel.ui.core.ValueState", group: "Data", defaultValue: "None" },
    selectedIndex: { type: "int", group: "Data", defaultValue: 0 },
    enabled: { type: "boolean", group: "Behavior", defaultValue: true },
    textDirection: { type: "qel.ui.core.TextDirection", group: "Appearance", defaultValue: "Inherit" },
  },
  defaultAggregation: "buttons",
  aggregations: {
    buttons: { type: "qel.m.RadioButton", multiple: true, singularName: "button", bindable: true },
  },
  associations: {
    ariaDescribedBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaDescribedBy" },
    ariaLabelledBy: { type: "qel.ui.core.Control", multiple: true, singularName: "ariaLabelledBy" },
  },
  events: {
    /** The user has changed the selection. */
    select: { parameters: { selectedIndex: { type: "int" } } },
  },
}) {
  /** The radio buttons that are rendered, each at the position of the button that describes it. */
  declare aRBs?: RadioButton[];
  /** The number in the id of the radio button made last. */
  declare private iIDCount?: number;
  /** Set while the group itself changes `buttons`. */
  declare private myChange?: boolean;
  /** Set when the focused radio button was destroyed. Its successor has another id, and so is not found by a rendering. */
  declare private _bHadFocus?: boolean;
  declare private _oItemNavigation?: ItemNavigation;
  declare private _oShownEntry: ShownEntry;

  override init(): void {
    this._oShownEntry = new ShownEntry(this, "buttons");
  }

  override onBeforeRendering(): void {
    // A model may have reached the buttons while their invalidations were suppressed.
    withSuppression(this, true, () => this._forEachRadio((radio, button) => this._describe(radio, button)));
    this._fitSelectedIndex();
  }

  override onAfterRendering(): void {
    this._initItemNavigation();
    this.aRBs?.forEach((radio, index, { length }) => {
      radio.$().attr({ "aria-posinset": index + 1, "aria-setsize": length });
    });
    if (this._bHadFocus && document.activeElement === document.body) this.aRBs?.[this.getSelectedIndex()]?.focus();
    this._bHadFocus = false;
  }

  override exit(): void {
    this.destroyButtons();
    this._destroyItemNavigation();
  }

  /** Carries a button's change over to its radio button. The group is always rendered together with its parent. */
  override invalidate(origin?: ManagedObject): void {
    if (origin instanceof RadioButton && !this.myChange) {
      const radio = this.aRBs?.[this.indexOfButton(origin)];
      if (radio) this._describe(radio, origin);
      if (radio && this.getDomRef()) this._initItemNavigation();
    }
    this.getParent()?.invalidate(this);
  }

  // Selection

  /** Selects the button at a position, and fires no event. An index beyond the last button leaves none selected. */
  override setSelectedIndex(index: Optional<number>): this {
    if (this.validateProperty("selectedIndex", index) < 0) {
      log.warning("Invalid index, will not be changed");
      // The choice of the former record must not stay.
      return isSetByModel(this, "selectedIndex") ? this.setSelectedIndex(null) : this;
    }

    const previous = this.getSelectedIndex();
    const current = this.setProperty("selectedIndex", index, true).getSelectedIndex();
    this.aRBs?.[previous]?.setSelected(false);
    this.aRBs?.[current]?.setSelected(true);
    this._oItemNavigation?.setSelectedIndex(current).setFocusedIndex(current);
    return this;
  }

  /** Shows the first choice in place of one that does not exist. The index counts again if that choice comes later. */
  private _fitSelectedIndex(): void {
    reapplyModelValue(this, "selectedIndex");
    const count = this.getButtons().length;
    if (this.getSelectedIndex() <= count || (count === 0 && this.isBound("buttons"))) return;
    log.warning("Invalid index, set to 0");
    withoutWriteBack(this, "selectedIndex", () => this.setSelectedIndex(0));
  }

  getSelectedButton(): RadioButton | undefined {
    return this.getButtons()[this.getSelectedIndex()];
  }

  /** Selects a button, and fires no event. One that is not in the group changes nothing. */
  setSelectedButton(button: Optional<RadioButton>): this {
    const index = this.getButtons().findIndex((each) => each.getId() === button?.getId());
    return index >= 0 ? this.setSelectedIndex(index) : this;
  }

  private _handleRBSelect(event: EventOf<"qel.m.RadioButton", "select">): void {
    const index = this.aRBs?.indexOf(event.getSource()) ?? -1;
    if (index >= 0 && event.getParameter("selected")) this.setSelectedIndex(index).fireSelect({ selectedIndex: index });
  }

  /** Selects the radio button that a key or the mouse has focused, unless Ctrl or Meta is held. */
  private _handleAfterFocus(navigationEvent: NavigationEvent): void {
    const { index, event } = navigationEvent.getParameters();
    if (index === this.getSelectedIndex() || event?.ctrlKey || event?.metaKey) return;
    // The focus that comes by Tab, or returns after a rendering, is no choice.
    if (event?.type === "focusin") return;
    if (this.aRBs?.[index]?._isChangeable()) this.setSelectedIndex(index).fireSelect({ selectedIndex: index });
  }

  // Buttons

  override addButton(button: Optional<RadioButton>): this {
    if (!button) return this;
    if (this.indexOfButton(button) >= 0) return this._moveButton(button, this.getButtons().length);
    this._changeButtons(() => super.addButton(button));
    const radios = (this.aRBs ??= []);
    radios.push(this._createRadio(button, radios.length));
    return this;
  }

  /** Inserts a button, or moves one of the group's own. The same choice stays selected, so `selectedIndex` may rise. */
  override insertButton(button: Optional<RadioButton>, index: number): this {
    if (!button) return this;
    if (this.indexOfButton(button) >= 0) return this._moveButton(button, index);
    this._changeButtons(() => super.insertButton(button, index));
    const position = this.indexOfButton(button);
    const radios = (this.aRBs ??= []);
    if (radios.length === 0) this.setSelectedIndex(0);
    else if (this.getSelectedIndex() >= position) this._shiftSelectedIndex(1);
    radios.splice(position, 0, this._createRadio(button, position));
    return this;
  }

  private _moveButton(button: RadioButton, index: number): this {
    const selected = this.getSelectedButton();
    const radios = (this.aRBs ??= []);
    const [radio] = radios.splice(this.indexOfButton(button), 1);
    this._changeButtons(() => {
      super.removeButton(button);
      super.insertButton(button, Math.min(index, radios.length));
    });
    radios.splice(this.indexOfButton(button), 0, radio);
    return selected ? this.setProperty("selectedIndex", this.indexOfButton(selected), true) : this;
  }

  /** Removes a button. When the selected choice goes, the first one is selected. */
  override removeButton(button: RadioButton | string | number): RadioButton | null {
    const position = this._positionOf(button);
    const removed = this._changeButtons(() => super.removeButton(position));
    const radios = (this.aRBs ??= []);
    if (!radios[position]) return null;

    radios.splice(position, 1)[0].destroy();
    if (radios.length === 0 || position === this.getSelectedIndex()) this.setSelectedIndex(0);
    else if (position < this.getSelectedIndex()) this._shiftSelectedIndex(-1);
    return removed;
  }

  /** Removes all buttons and returns them. Returns null for a group that has never had one. */
  override removeAllButtons(): RadioButton[];
  override removeAllButtons(): RadioButton[] | null {
    const removed = this._changeButtons(() => super.removeAllButtons());
    this.setSelectedIndex(null);
    this._destroyRadios();
    return this.aRBs ? removed : null;
  }

  /** Destroys all buttons but keeps `selectedIndex`, so that the selection survives a binding's update. */
  override destroyButtons(): this {
    this._bHadFocus ||= containsOrEquals(this.getDomRef(), document.activeElement);
    this._changeButtons(() => super.destroyButtons());
    // A button in use only leaves the group while the others are made anew.
    this._destroyRadios((radio) => !!buttonOf.get(radio)?.bIsDestroyed);
    return this;
  }

  /** Makes the bound buttons anew. The same choice stays selected, unless a model says which position it is. */
  updateButtons(): void {
    const button = this._oShownEntry.update(this.getSelectedButton());
    if (button && !this.isBound("selectedIndex")) this.setSelectedButton(button);
  }

  private _changeButtons<Result>(change: () => Result): Result {
    this.myChange = true;
    try {
      return change();
    } finally {
      this.myChange = false;
    }
  }

  private _positionOf(button: RadioButton | string | number): number {
    if (typeof button === "number") return button;
    return this.getButtons().findIndex((each) => each === button || each.getId() === button);
  }

  private _shiftSelectedIndex(by: number): void {
    this.setProperty("selectedIndex", this.getSelectedIndex() + by, true);
  }

  // The rendered radio buttons

  override setEnabled(enabled: Optional<boolean>): this {
    super.setEnabled(enabled);
    return this._forEachRadio((radio, button) => radio.setEnabled(this._isEnabled(button)));
  }

  /** Makes all choices editable or read-only, whatever their own `editable` says. */
  override setEditable(editable: Optional<boolean>): this {
    super.setEditable(editable);
    return this._forEachRadio((radio) => radio.setEditable(editable));
  }

  override setValueState(state: Optional<ValueState>): this {
    super.setValueState(state);
    return this._forEachRadio((radio) => radio.setValueState(state));
  }

  override setVisible(visible: Optional<boolean>): this {
    super.setVisible(visible);
    return this._forEachRadio((radio, button) => radio.setVisible(this.getVisible() && button.getVisible()));
  }

  private _forEachRadio(visit: (radio: RadioButton, button: RadioButton) => void): this {
    const buttons = this.getButtons();
    this.aRBs?.forEach((radio, index) => visit(radio, buttons[index]));
    return this;
  }

  private _createRadio(button: RadioButton, position: number): RadioButton {
    const present = radioOf.get(button);
    if (present?.getParent() === this) {
      present.setSelected(position === this.getSelectedIndex());
      return present;
    }
    this.iIDCount = (this.iIDCount ?? -1) + 1;
    const radio = new RadioButton(`${this.getId()}-${this.iIDCount}`, {
      groupName: this.getId(),
      editable: this.getEditable() && button.getEditable(),
      visible: this.getVisible() && button.getVisible(),
      valueState: this.getValueState(),
      selected: position === this.getSelectedIndex(),
    });
    this._describe(radio, button);
    showsItem(radio, button);
    buttonOf.set(radio, button);
    radioOf.set(button, radio);
    return radio.attachSelect(this._handleRBSelect, this).setParent(this, null, true);
  }

  /** Copies a button's settings to its radio button. Later changes of `editable` and `visible` count only from a model. */
  private _describe(radio: RadioButton, button: RadioButton): void {
    radio.setText(button.getText()).setTooltip(button.getTooltip_Text());
    radio.setTextDirection(button.getTextDirection()).setEnabled(this._isEnabled(button));
    if (button.isBound("editable")) radio.setEditable(this.getEditable() && button.getEditable());
    if (button.isBound("visible")) radio.setVisible(this.getVisible() && button.getVisible());
  }

  /** Tells whether the group and the button are enabled. The radio button follows disabled ancestors by itself. */
  private _isEnabled(button: RadioButton): boolean {
    return this.getEnabled() && button.getProperty<boolean>("enabled");
  }

  private _destroyRadios(isDue: (radio: RadioButton) => boolean = () => true): void {
    for (const radio of this.aRBs?.splice(0) ?? []) if (isDue(radio)) radio.destroy();
  }

  // Keyboard

  private _initItemNavigation(): void {
    const radios = this.aRBs ?? [];
    if (!radios.some((radio) => radio.getEnabled())) {
      this._destroyItemNavigation();
      return;
    }

    (this._oItemNavigation ??= this._createItemNavigation())
      .setRootDomRef(this.getDomRef())
      .setItemDomRefs(radios.map((radio) => radio.getDomRef()))
      .setCycling(true)
      .setColumns(this.getColumns())
      .setSelectedIndex(this.getSelectedIndex())
      .setFocusedIndex(this.getSelectedIndex());
  }

  private _createItemNavigation(): ItemNavigation {
    const navigation = new ItemNavigation();
    navigation.attachEvent(ItemNavigation.Events.AfterFocus, this._handleAfterFocus, this);
    this.addDelegate(navigation);
    return navigation;
  }

  private _destroyItemNavigation(): void {
    if (!this._oItemNavigation) return;
    this.removeDelegate(this._oItemNavigation);
    this._oItemNavigation.destroy();
    this._oItemNavigation = undefined;
  }
}

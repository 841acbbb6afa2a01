import { declareClass, type EventOf, type Optional, published, typed } from "../../base/classes";
import type Event from "../../base/Event";
import { settingsFirst } from "../../base/managed/settings";
import { sparingModels } from "../../base/managed/sparedModels";
import { isSetByModel, withoutWriteBack } from "../../base/managed/valueFlow";
import type { CloneOptions, LocalIds, PropertyBindingInfo } from "../../base/ManagedObject";
import EnabledPropagator from "../../core/EnabledPropagator";
import { getCore } from "../../kit/core";
import { load } from "../../kit/load";
import { getOwn } from "../../kit/objects";
import Bar from "../bar/Bar";
import Button from "../button/Button";
import Dialog from "../dialog/Dialog";
import type { P13nPanelType } from "../enums";
import SegmentedButton from "../segmentedButton/SegmentedButton";
import { libraryText } from "../shared/texts";
import { setLiteralData } from "./literalData";
import P13nDialogRenderer from "./P13nDialogRenderer";
import type P13nPanel from "./P13nPanel";

/** What each panel has to report, under its type. */
export type Payload = Record<string, unknown>;

const RESULT = { payload: { type: typed<Payload>("object") } };

const BUTTON_KEY = `${P13nDialogRenderer.CSS_CLASS}Button`;
const COMPACT = "qelUiSizeCompact";

const TITLES: Record<string, string> = {
  filter: "P13NDIALOG_TITLE_FILTER",
  sort: "P13NDIALOG_TITLE_SORT",
  group: "P13NDIALOG_TITLE_GROUP",
  columns: "P13NDIALOG_TITLE_COLUMNS",
};

const WARNINGS: Record<string, string> = {
  filter: "P13NDIALOG_VALIDATION_MESSAGE",
  columns: "P13NDIALOG_VISIBLE_ITEMS_THRESHOLD_MESSAGE",
};

export default interface P13nDialog {
  getEnabled(): boolean;
  setEnabled(enabled: boolean): this;
}

/**
 * Shows the panels in which a user personalises a table, one at a time. Applying the result, and closing the dialog, is
 * up to the application.
 */
@published
export default class P13nDialog extends declareClass(Dialog, "qel.m.P13nDialog", {
  library: "qel.m",
  properties: {
    /** A panel of this type is shown when it is added. Every rendering sets it to the type that is shown. */
    initialVisiblePanelType: { type: "qel.m.P13nPanelType", group: "Misc" },
    /** Whether there is a Restore button. */
    showReset: { type: "boolean", group: "Appearance", defaultValue: false },
  },
  aggregations: {
    panels: { type: "qel.m.P13nPanel", multiple: true, singularName: "panel", bindable: true },
  },
  events: {
    /** The user has pressed OK, and has confirmed the warning if a panel had invalid entries. */
    ok: { parameters: RESULT },
    cancel: {},
    /** The user has pressed Restore. */
    reset: { parameters: RESULT },
  },
}) {
  declare private _aOwnButtons: Button[];
  declare private _oResetButton: Button;
  /** Each panel's button. Custom data is not enough: a destroyed panel has lost it by the time it is removed. */
  declare private _oPanelButtons: Map<P13nPanel, Button>;
  /** Made for the second panel, and kept from then on. */
  declare private _oSwitcher?: SegmentedButton;
  declare private _oSwitcherBar?: Bar;

  override init(): void {
    this.addStyleClass(P13nDialogRenderer.CSS_CLASS);
    super.init();
    this._oPanelButtons = new Map();
    this._initDialog();
  }

  /** Applies `initialVisiblePanelType` before the panels, in whichever order the settings come. */
  override applySettings(settings?: object | null, scope?: object): this {
    return super.applySettings(settingsFirst(settings, ["initialVisiblePanelType"]), scope);
  }

  private _initDialog(): void {
    this.setHorizontalScrolling(false).setContentWidth("50rem").setContentHeight("40rem");
    this.setTitle(libraryText("P13NDIALOG_VIEW_SETTINGS"));

    const button = (textKey: string, press: () => unknown) => new Button({ press }).setText(libraryText(textKey));
    this._oResetButton = button("P13NDIALOG_RESET", () => this._reset()).setVisible(this.getShowReset());
    this._aOwnButtons = [
      button("P13NDIALOG_OK", () => this._confirm()),
      button("P13NDIALOG_CANCEL", () => this.fireCancel()),
      this._oResetButton,
    ];
    for (const each of this._aOwnButtons) this.addButton(each);
  }

  override onBeforeRendering(): void {
    super.onBeforeRendering();
    const panel = this.getVisiblePanel();
    const name = "initialVisiblePanelType";
    if (panel) withoutWriteBack(this, name, () => this.setProperty(name, panel.getType(), true));
  }

  override exit(): void {
    super.exit();
    for (const panel of this.getPanels()) this._dropButtonOf(panel);
    this._oSwitcherBar?.destroy();
  }

  /** Clones the dialog, and destroys the copies of its buttons and switcher, since the clone makes its own. */
  override clone(idSuffix?: string, localIds?: LocalIds, options?: CloneOptions): this {
    const clone = super.clone(idSuffix, localIds, options);
    const suffix = clone.getId().slice(this.getId().length);
    for (const part of [...this._aOwnButtons, this._oSwitcherBar]) {
      if (part) getCore().byId(`${part.getId()}${suffix}`)?.destroy();
    }
    return clone._oSwitcherBar ? clone.setSubHeader(clone._oSwitcherBar) : clone;
  }

  override setShowReset(shows: Optional<boolean>): this {
    this.setProperty("showReset", shows, true);
    this._oResetButton.setVisible(this.getShowReset());
    return this;
  }

  /** Sets the panel to show first. A value from a model also switches the panels of a closed dialog. */
  override setInitialVisiblePanelType(type: Optional<P13nPanelType>): this {
    super.setInitialVisiblePanelType(type);
    if (type && isSetByModel(this, "initialVisiblePanelType") && !this.isOpen()) {
      for (const panel of this.getPanels()) if (panel.getType() === type) this._setVisibilityOfPanel(panel);
    }
    return this;
  }

  // Panels

  getVisiblePanel(): P13nPanel | undefined {
    return this.getPanels().find((panel) => panel.getVisible());
  }

  override addPanel(panel: Optional<P13nPanel>): this {
    super.addPanel(panel);
    if (panel) this._admitPanel(panel);
    return this;
  }

  override insertPanel(panel: Optional<P13nPanel>, index: number): this {
    super.insertPanel(panel, index);
    if (panel) this._admitPanel(panel);
    return this;
  }

  override removePanel(which: P13nPanel | string | number): P13nPanel | null {
    const panel = super.removePanel(which);
    if (!panel) return null;
    // If the selected button goes, no other takes its place, so that pressing any of them shows its panel.
    const selected = this._oSwitcher?.getSelectedButton();
    this._dropButtonOf(panel);
    this._oSwitcher?.setSelectedButton(selected);
    return panel;
  }

  override removeAllPanels(): P13nPanel[] {
    for (const panel of this.getPanels()) this._dropButtonOf(panel);
    return super.removeAllPanels();
  }

  override destroyPanels(): this {
    for (const panel of this.getPanels()) this._dropButtonOf(panel);
    return super.destroyPanels();
  }

  private _admitPanel(panel: P13nPanel): void {
    const button = this._mapPanelToButton(panel);
    if (this._oSwitcher) this._oSwitcher.insertButton(button, this.indexOfPanel(panel));
    else if (this.getPanels().length > 1) this._getSegmentedButton();
    sparingModels(() => {
      this._setDialogTitleFor(panel);
      this._setVisibilityOfPanel(panel);
    });
  }

  private _setDialogTitleFor(panel: P13nPanel): void {
    const ownTitle = this.getPanels().length === 1 && getOwn(TITLES, String(panel.getType()));
    this.setTitle(libraryText(ownTitle || "P13NDIALOG_VIEW_SETTINGS"));
  }

  private _setVisibilityOfPanel(panel: P13nPanel): void {
    const isWanted = Boolean(panel.getType()) && panel.getType() === this.getInitialVisiblePanelType();
    if (isWanted || this.getPanels().length === 1) this._showPanel(panel);
    else panel.setVisible(false);

    const shown = this.getVisiblePanel();
    if (shown) this._oSwitcher?.setSelectedButton(this._oPanelButtons.get(shown));
  }

  private _showPanel(chosen: P13nPanel): void {
    this.setVerticalScrolling(chosen.getVerticalScrolling());
    chosen.beforeNavigationTo();
    for (const panel of this.getPanels()) panel.setVisible(panel === chosen);
  }

  // The switcher

  private _mapPanelToButton(panel: P13nPanel): Button {
    const button = new Button({ type: "Default" }).setText(panel.getTitle());
    if (!this._bindToTitle(button, panel)) panel.attachEvent("_change", this._followTitle, this);
    setLiteralData(panel, BUTTON_KEY, button);
    this._oPanelButtons.set(panel, button);
    return button;
  }

  /**
   * Binds the button's text like the panel's title. Returns false, and does nothing, unless that is bound to a plain
   * path.
   */
  private _bindToTitle(button: Button, panel: P13nPanel): boolean {
    const info = panel.getBindingInfo<PropertyBindingInfo>("title");
    if (info?.parts.length !== 1 || info.formatter) return false;
    const [{ path, model }] = info.parts;
    // What the panel inherits the button does too, so that both follow when the dialog gets another model or context.
    const [panelsModel, context] = [panel.getModel(model), panel.getBindingContext(model)];
    if (panelsModel !== this.getModel(model)) button.setModel(panelsModel, model);
    if (context !== this.getBindingContext(model)) button.setBindingContext(context, model);
    button.bindProperty("text", { path, model });
    return true;
  }

  private _followTitle(event: Event): void {
    const panel = event.getSource() as P13nPanel;
    this._oPanelButtons.get(panel)?.setText(panel.getTitle());
  }

  private _dropButtonOf(panel: P13nPanel): void {
    panel.detachEvent("_change", this._followTitle, this);
    this._oPanelButtons.get(panel)?.destroy();
    this._oPanelButtons.delete(panel);
    panel.data(BUTTON_KEY, null);
  }

  private _getPanelByButton(button: Button): P13nPanel | undefined {
    return this.getPanels().find((panel) => panel.data(BUTTON_KEY) === button);
  }

  private _getSegmentedButton(): SegmentedButton {
    if (this._oSwitcher) return this._oSwitcher;
    this._oSwitcher = new SegmentedButton({ width: "100%" }).attachSelect(this._switchPanel, this);
    for (const panel of this.getPanels()) this._oSwitcher.addButton(this._oPanelButtons.get(panel));
    this._oSwitcherBar = new Bar({ contentLeft: this._oSwitcher });
    this.setSubHeader(this._oSwitcherBar);
    return this._oSwitcher;
  }

  private _switchPanel(event: EventOf<"qel.m.SegmentedButton", "select">): void {
    const panel = this._getPanelByButton(event.getParameter("button"));
    if (!panel) return;
    this._showPanel(panel);
    this.invalidate();
    if (this.isOpen()) this.rerender();
  }

  // Results

  private _confirm(): void {
    const failed = this.getPanels().filter((panel) => !panel.onBeforeNavigationFrom());
    const failedTypes = failed.map((panel) => panel.getType());
    const report = () => {
      for (const panel of this.getPanels()) if (failedTypes.includes(panel.getType())) panel.onAfterNavigationFrom();
      this.fireOk({ payload: this._collect((panel) => panel.getOkPayload()) });
    };
    if (failed.length === 0) report();
    else this.showValidationDialog(report, undefined, failedTypes);
  }

  private _reset(): void {
    this.fireReset({ payload: this._collect((panel) => panel.getResetPayload()) });
  }

  private _collect(read: (panel: P13nPanel) => unknown): Payload {
    return Object.fromEntries(this.getPanels().map((panel) => [panel.getType(), read(panel)]));
  }

  /** Warns of the invalid entries in the panels of these types, and asks whether to go on. */
  showValidationDialog(onOk: () => void, onCancel: Optional<() => void>, types: readonly Optional<string>[]): void {
    const warnings = types.flatMap((type) => getOwn(WARNINGS, String(type)) ?? []);
    const lines = warnings.map((key) => `• ${libraryText(key)}\n`);
    const MessageBox = load("qel/m/MessageBox");
    MessageBox.show(lines.reverse().join(""), {
      icon: MessageBox.Icon.WARNING,
      title: libraryText("P13NDIALOG_VALIDATION_TITLE"),
      actions: [MessageBox.Action.OK, MessageBox.Action.CANCEL],
      styleClass: this.getDomRef()?.closest(`.${COMPACT}`) ? COMPACT : "",
      onClose(action) {
        if (action === MessageBox.Action.OK) onOk();
        else if (action === MessageBox.Action.CANCEL) onCancel?.();
      },
    });
  }
}

EnabledPropagator.call(P13nDialog.prototype, true);

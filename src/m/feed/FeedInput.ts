import { declareClass, type Optional, published } from "../../base/classes";
import { FieldText } from "../../base/managed/fieldText";
import { isSetByModel } from "../../base/managed/valueFlow";
import Control from "../../core/Control";
import Button from "../button/Button";
import ImageHelper, { type ImageControl } from "../shared/ImageHelper";
import { libraryText } from "../shared/texts";
import TextArea from "../textArea/TextArea";
import { iconOrPlaceholder } from "./figure";

/** The properties that only the text area and the button show, so that the control itself need not render for them. */
const INNER_PROPERTIES = new Set(["enabled", "maxLength", "placeholder", "value", "buttonTooltip"]);

/** Where the user writes an entry of a feed. The button posts any text that is not blank, and empties the field. */
@published
export default class FeedInput extends declareClass(Control, "qel.m.FeedInput", {
  library: "qel.m",
  properties: {
    enabled: { type: "boolean", group: "Behavior", defaultValue: true },
    /** The most characters that the user may type; 0 means no limit. */
    maxLength: { type: "int", group: "Behavior", defaultValue: 0 },
    /**
     * The hint in the empty field. Like the button's tooltip, it defaults to the library's text in the language at
     * construction.
     */
    placeholder: { type: "string", group: "Appearance", defaultValue: "Post something here" },
    /** The text in the field, updated at every keystroke. */
    value: { type: "string", group: "Data" },
    /** The user's picture or icon; by default a placeholder. */
    icon: { type: "qel.ui.core.URI", group: "Data" },
    showIcon: { type: "boolean", group: "Behavior", defaultValue: true },
    iconDensityAware: { type: "boolean", group: "Appearance", defaultValue: true },
    buttonTooltip: { type: "string", group: "Accessibility", defaultValue: "Submit" },
  },
  aggregations: {
    _textArea: { type: "qel.m.TextArea", multiple: false, visibility: "hidden" },
    _postButton: { type: "qel.m.Button", multiple: false, visibility: "hidden" },
  },
  events: { post: { parameters: { value: { type: "string" } } } },
}) {
  declare private _oTextArea: TextArea;
  declare private _oPostButton: Button;
  private _oImageControl?: ImageControl;
  private _oText!: FieldText;

  override init(): void {
    this._oText = new FieldText(this, ["value"]);
    this._oTextArea = new TextArea(`${this.getId()}-textArea`, {
      width: "100%",
      liveChange: (event) => this._storeTyped(event.getParameter("value")),
      change: () => this._commit(),
    });
    this._oPostButton = new Button(`${this.getId()}-button`, {
      icon: "qel-icon://feeder-arrow",
      type: "Transparent",
      press: () => this._post(),
    });
    this.setAggregation("_textArea", this._oTextArea, true).setAggregation("_postButton", this._oPostButton, true);
    this.setPlaceholder(libraryText("FEEDINPUT_PLACEHOLDER")).setButtonTooltip(libraryText("FEEDINPUT_SUBMIT"));
  }

  override exit(): void {
    this._oText.close();
    this._oImageControl?.destroy();
    this._oImageControl = undefined;
  }

  override setProperty(name: string, value: unknown, suppressInvalidate?: boolean): this {
    if (!INNER_PROPERTIES.has(name)) return super.setProperty(name, value, suppressInvalidate);
    super.setProperty(name, value, true);
    this._updateInnerControls();
    return this;
  }

  /** Sets the text. What is being typed outlasts news from the model. */
  override setValue(value: Optional<string>): this {
    if (!(this._oText.isTyped() && isSetByModel(this, "value"))) this._oText.close();
    this.setProperty("value", value);
    this._oText.stored = this.getValue();
    return this;
  }

  private _storeTyped(text: string): void {
    this._oText.shown = text;
    this._oText.open();
    this._oText.storeTyped(text, () => this.setProperty("value", text));
  }

  private _commit(): void {
    const { shown } = this._oText;
    if (shown !== undefined) this._oText.commit(() => this.setValue(shown));
  }

  override getFocusDomRef(): HTMLElement | null {
    return this._oTextArea.getFocusDomRef();
  }

  override getIdForLabel(): string {
    return this._oTextArea.getIdForLabel();
  }

  _getTextArea(): TextArea {
    return this._oTextArea;
  }

  _getPostButton(): Button {
    return this._oPostButton;
  }

  _getImageControl(): ImageControl | undefined {
    const properties = { src: iconOrPlaceholder(this.getIcon()), densityAware: this.getIconDensityAware() };
    const id = `${this.getId()}-icon`;
    this._oImageControl = ImageHelper.getImageControl(id, this._oImageControl, this, properties, ["qelMFeedInImage"]);
    return this._oImageControl;
  }

  private _updateInnerControls(): void {
    const field = this._oTextArea;
    const value = this._oText.shown ?? this.getValue();
    field.setEnabled(this.getEnabled()).setMaxLength(this.getMaxLength()).setPlaceholder(this.getPlaceholder());
    if (field.getValue() !== value) field.setValue(value);
    this._oPostButton.setEnabled(this.getEnabled() && value.trim() !== "").setTooltip(this.getButtonTooltip());
  }

  /** Fires `post` and empties the field, unless a listener has put another text there, such as another record's. */
  private _post(): void {
    this._commit();
    const value = this.getValue();
    // The button is about to be disabled.
    this.focus();
    this.firePost({ value });
    if (!this.bIsDestroyed && this.getValue() === value) this.setValue("");
  }
}

import { getCore } from "../../kit/core";
import { owningControl } from "../../kit/dom";
import type Control from "../Control";

interface TextField extends Control {
  updateDomValue(text: string): unknown;
}

const isTextField = (control: object | null | undefined): control is TextField =>
  !!control && "updateDomValue" in control;

/** Reads the property, since `getValue` of a rendered field may answer with the typed text. */
const valueOf = (field: TextField) => field.getProperty<string>("value");

const entryOf = (field: TextField) => field.getBinding("value")?.getContext()?.getObject();

/**
 * Carries uncommitted text across the renderings of a template control, which makes its fields anew each
 * time. The field with the same id gets the text, unless it shows another value or another entry of the model.
 */
export class TypedTextKeeper {
  /** By field id: the entry that the field showed when it was rendered. */
  private _mEntries = new Map<string, unknown>();
  private _oTyped?: { fieldId: string; text: string; value: string };

  constructor(private readonly _oHost: Control) {}

  /** Notes what the user is typing. Call it before the fields are destroyed. */
  note(): void {
    const node = document.activeElement as HTMLInputElement | null;
    const field = node && this._oHost.getDomRef()?.contains(node) ? owningControl(node) : undefined;
    if (!node || !isTextField(field) || node.value === valueOf(field)) return;
    this._oTyped = { fieldId: field.getId(), text: node.value, value: valueOf(field) };
  }

  /** Puts the noted text into the new field. Call it after every rendering. */
  restore(): void {
    const typed = this._oTyped;
    const field = getCore().byId(typed?.fieldId);
    const isSame = isTextField(field) && entryOf(field) === this._mEntries.get(field.getId());
    if (typed && isSame && valueOf(field) === typed.value) field.updateDomValue(typed.text);

    const fields = this._oHost.getAggregation<Control[]>("controls", []).filter(isTextField);
    this._mEntries = new Map(fields.map((each) => [each.getId(), entryOf(each)]));
    this._oTyped = undefined;
  }
}

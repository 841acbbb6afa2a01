import { declareClass, published } from "../../base/classes";
import ChangeReason from "../ChangeReason";
import PropertyBinding from "../PropertyBinding";
import type ResourceModel from "./ResourceModel";

/** Binds one text of a resource model. */
@published
export default class ResourcePropertyBinding extends declareClass(
  PropertyBinding,
  "qel.ui.model.resource.ResourcePropertyBinding",
) {
  declare oModel: ResourceModel;
  private _sAnnouncedText?: string;

  constructor(model: ResourceModel, path: string) {
    super(model, path);
    this._sAnnouncedText = this.getValue()?.toString();
  }

  /** Reads the text from the model every time, since a new language replaces the bundle without a change check. */
  override getValue(): string | null {
    return this.oModel.getProperty(this.sPath);
  }

  /** Does nothing, since texts are read-only. */
  override setValue(): void {}

  override checkUpdate(force?: boolean): void {
    const text = this.getValue()?.toString();
    if (!force && text === this._sAnnouncedText) return;
    this._sAnnouncedText = text;
    this._fireChange({ reason: ChangeReason.Change });
  }
}

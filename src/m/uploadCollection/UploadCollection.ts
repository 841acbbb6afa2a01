import { declareClass, type Optional, published, typed } from "../../base/classes";
import type { CloneOptions, LocalIds } from "../../base/ManagedObject";
import { withSuppression } from "../../base/managed/tree";
import Control from "../../core/Control";
import type { FocusInfo } from "../../core/Element";
import { focusReturnsTo, isUnfocused } from "../../core/rendering/keptFocus";
import { getCore } from "../../kit/core";
import Device from "../../kit/Device";
import { byId, containsOrEquals } from "../../kit/dom";
import type { ControlEvent } from "../../kit/events";
import { KeyCodes } from "../../kit/keyCodes";
import type { ResourceBundle } from "../../kit/resources";
import { HeldValueBinding } from "../../model/heldValueBinding";
import type FileUploader from "../../unified/fileUploader/FileUploader";
import type Button from "../button/Button";
import type Dialog from "../dialog/Dialog";
import type { ListSeparators } from "../enums";
import type CustomListItem from "../list/items/CustomListItem";
import List from "../list/List";
import type Input from "../input/Input";
import Label from "../text/Label";
import Toolbar from "../toolbar/Toolbar";
import ToolbarSpacer from "../toolbar/ToolbarSpacer";
import { type FileNameParts, iconOf, splitFileName } from "./fileNames";
import { carryEditOver, type LineHandlers, lineHandlers } from "./lineHandlers";
import { createLine, createRemovalButton, isLineOf, positionClass, type RemovalPart } from "./lines";
import type UploadCollectionItem from "./UploadCollectionItem";
import * as uploads from "./uploads";
import { isRenameRefused, isStored, isUploading, mergeUploads, postsForms, successorOf } from "./workingList";

/** A chosen or refused file. Which of the other fields it has depends on the event. */
export interface ChosenFile {
  name: string | undefined;
  size?: number;
  /** The file's size in megabytes. */
  fileSize?: number;
  fileType?: string;
  mimeType?: string;
}

export interface UploadedFile {
  fileName: string;
  responseRaw: string;
  reponse: string;
  headers: Record<string, string> | null;
}

export type ParameterReader = (name: string) => unknown;
export type ParametersReader = () => object;

const KEY_HANDLERS = new Map<number | undefined, "_handleF2" | "_handleESC" | "_handleDEL" | "_handleENTER">([
  [KeyCodes.F2, "_handleF2"],
  [KeyCodes.ESCAPE, "_handleESC"],
  [KeyCodes.DELETE, "_handleDEL"],
  [KeyCodes.ENTER, "_handleENTER"],
]);

export default interface UploadCollection extends LineHandlers {}

/**
 * A list of attached files, which the user can add to, open, rename and delete. The collection uploads and reports;
 * the application changes the stored files, and updates `items`, in its event handlers.
 *
 * The events that stem from the uploader also carry that event's parameters, as `mParameters` and two accessors.
 */
@published
export default class UploadCollection extends declareClass(Control, "qel.m.UploadCollection", {
  library: "qel.m",
  properties: {
    /** The allowed endings, without the dot. They are stored in lower case. */
    fileType: { type: "string[]", group: "Data" },
    /** The longest allowed file name in characters, the extension included. */
    maximumFilenameLength: { type: "int", group: "Data" },
    /** The largest allowed file in megabytes. */
    maximumFileSize: { type: "float", group: "Data" },
    mimeType: { type: "string[]", group: "Data" },
    multiple: { type: "boolean", group: "Behavior", defaultValue: false },
    noDataText: { type: "string", group: "Behavior" },
    /** Whether a file may be renamed to the name of another. */
    sameFilenameAllowed: { type: "boolean", group: "Behavior", defaultValue: false },
    showSeparators: { type: "qel.m.ListSeparators", group: "Appearance", defaultValue: "None" },
    uploadEnabled: { type: "boolean", group: "Behavior", defaultValue: true },
    uploadUrl: { type: "string", group: "Data", defaultValue: "../../../upload" },
  },
  defaultAggregation: "items",
  aggregations: {
    items: { type: "qel.m.UploadCollectionItem" },
    /** Request headers. Each choice removes them, so add them in a `change` handler. */
    headerParameters: { type: "qel.m.UploadCollectionParameter" },
    /** The fields of a form post. Each choice removes them, so add them in a `change` handler. */
    parameters: { type: "qel.m.UploadCollectionParameter" },
    _list: { type: "qel.m.List", multiple: false, visibility: "hidden" },
  },
  events: {
    /** Files were chosen, and are about to be sent. */
    change: {
      parameters: {
        files: { type: typed<ChosenFile[]>("object[]") },
        getParameter: { type: typed<ParameterReader>("any") },
        getParameters: { type: typed<ParametersReader>("any") },
        mParameters: { type: "object" },
      },
    },
    /** The user wants the file deleted. After a termination there is no `item`. */
    fileDeleted: { parameters: { documentId: { type: "string" }, item: { type: "qel.m.UploadCollectionItem" } } },
    filenameLengthExceed: {
      parameters: {
        files: { type: typed<ChosenFile[]>("object[]") },
        getParameter: { type: typed<ParameterReader>("any") },
        getParameters: { type: typed<ParametersReader>("any") },
        mParameters: { type: "object" },
      },
    },
    fileRenamed: {
      parameters: {
        documentId: { type: "string" },
        fileName: { type: "string" },
        item: { type: "qel.m.UploadCollectionItem" },
      },
    },
    fileSizeExceed: {
      parameters: {
        files: { type: typed<ChosenFile[]>("object[]") },
        getParameter: { type: typed<ParameterReader>("any") },
        getParameters: { type: typed<ParametersReader>("any") },
        mParameters: { type: "object" },
      },
    },
    typeMissmatch: {
      parameters: {
        files: { type: typed<ChosenFile[]>("object[]") },
        getParameter: { type: typed<ParameterReader>("any") },
        getParameters: { type: typed<ParametersReader>("any") },
        mParameters: { type: "object" },
      },
    },
    /** A request has ended, whether or not it succeeded. Its HTTP status is in `mParameters`. */
    uploadComplete: {
      parameters: {
        files: { type: typed<UploadedFile[]>("object[]") },
        getParameter: { type: typed<ParameterReader>("any") },
        getParameters: { type: typed<ParametersReader>("any") },
        mParameters: { type: "object" },
      },
    },
    uploadTerminated: {},
  },
}) {
  static readonly _uploadingStatus = "uploading";
  static readonly _displayStatus = "display";
  static readonly _toBeDeletedStatus = "toBeDeleted";

  /** The mobile library's texts, shared by all collections. */
  declare _oRb: ResourceBundle;
  declare _oList: List;
  /** The working list: the items in the order of their lines. */
  declare aItems: UploadCollectionItem[];
  oHeaderToolbar?: Toolbar;
  oNumberOfAttachmentsLabel?: Label;
  _oFileUploader?: FileUploader;
  /** @internal */
  _oTerminationDialog?: Dialog;

  /** How many items the latest choice added. */
  declare _cAddItems: number;
  /** The name of the header, and the counter, that tell the requests of one choice from those of another. */
  declare _requestIdName: string;
  declare _requestIdValue: number;

  /** The id of the item that is being renamed. */
  editModeItem?: string;
  /** Set while a new name is refused. */
  sErrorState?: "Error";
  _oItemForRename?: UploadCollectionItem;
  _oItemForDelete?: UploadCollectionItem;
  /** The node to focus after the next rendering. Without one, the focus goes to the place of the deleted item. */
  sFocusId?: string;
  sDeletedItemId?: string;
  /**
   * The part on which Enter has just opened a file. An icon's press at the release of the key must not open it again.
   * @internal
   */
  _sOpenedByEnter?: string;
  /** What the edit box held before the running rendering. It has `focus` only if it had the focus. */
  private _oFormerEdit?: { text: string; focus?: FocusInfo };
  private _oClickDelegate?: { _sId: string; onclick(event: ControlEvent): void };

  override init(): void {
    getCore().loadLibrary("qel.ui.layout");
    getCore().loadLibrary("qel.ui.unified");
    UploadCollection.prototype._oRb = getCore().getLibraryResourceBundle("qel.m");
    this._oList = new List(`${this.getId()}-list`).addStyleClass("qelMUCList");
    this._oList.addAriaLabelledBy(`${this.getId()}-numberOfAttachmentsLabel`);
    this.setAggregation("_list", this._oList);
    this.aItems = [];
    this._cAddItems = 0;
    this._requestIdName = "requestId";
    this._requestIdValue = 0;
  }

  override exit(): void {
    this._oList.destroy();
    this._oFileUploader?.destroy();
    this._oTerminationDialog?.destroy();
  }

  override setNoDataText(text: Optional<string>): this {
    super.setNoDataText(text);
    this._oList.setNoDataText(text);
    return this;
  }

  override setShowSeparators(separators: Optional<ListSeparators>): this {
    super.setShowSeparators(separators);
    this._oList.setShowSeparators(this.getShowSeparators());
    return this;
  }

  /**
   * Clones the collection with the separators that its list shows. The property cannot stand in: its default does not
   * tell whether "None" was set.
   */
  override clone(idSuffix?: string, localIds?: LocalIds, options?: CloneOptions): this {
    const clone = super.clone(idSuffix, localIds, options);
    clone._oList.setShowSeparators(this._oList.getShowSeparators());
    return clone;
  }

  /** Sets the allowed endings, and turns the given list to lower case in place. A model's list stays as it is. */
  override setFileType(given: Optional<string[]>): this {
    if (!given) return this;
    const lowered = this.validateProperty<string[]>("fileType", given).map((type) => type.toLowerCase());
    const types = this.isBound("fileType") ? lowered : Object.assign(given, lowered);
    super.setFileType(types);
    this._getFileUploader().setFileType(types);
    return this;
  }

  override setMaximumFilenameLength(length: Optional<number>): this {
    super.setMaximumFilenameLength(length);
    this._getFileUploader().setMaximumFilenameLength(length);
    return this;
  }

  override setMaximumFileSize(size: Optional<number>): this {
    super.setMaximumFileSize(size);
    this._getFileUploader().setMaximumFileSize(size);
    return this;
  }

  override setMimeType(types: Optional<string[]>): this {
    super.setMimeType(types);
    this._getFileUploader().setMimeType(types);
    return this;
  }

  override setMultiple(multiple: Optional<boolean>): this {
    super.setMultiple(multiple);
    this._getFileUploader().setMultiple(multiple);
    return this;
  }

  override setUploadEnabled(enabled: Optional<boolean>): this {
    super.setUploadEnabled(enabled);
    this._getFileUploader().setEnabled(enabled);
    return this;
  }

  override setUploadUrl(url: Optional<string>): this {
    super.setUploadUrl(url);
    this._getFileUploader().setUploadUrl(this.getUploadUrl());
    return this;
  }

  // Rendering

  override onBeforeRendering(): void {
    const box = this._getEditBox();
    const hasFocus = containsOrEquals(box?.getDomRef(), document.activeElement);
    this._oFormerEdit = box && { text: box.getValue(), focus: hasFocus ? box.getFocusInfo() : undefined };
    carryEditOver(this);
    this.aItems = mergeUploads(this.aItems, this.getItems());

    withSuppression(this, true, () => {
      this._updateHeader();
      if (this._keepsLines()) return;
      this._clearList();
      this._fillList(this.aItems);
      if (this._oFormerEdit) this._getEditBox()?.setValue(this._oFormerEdit.text);
    });
  }

  /** @internal */
  _getEditBox(): Input | undefined {
    return this.editModeItem ? getCore().byId<Input>(`${this.editModeItem}-ta_editFileName`) : undefined;
  }

  override onAfterRendering(): void {
    if (this._oClickDelegate) this._oList.removeDelegate(this._oClickDelegate);
    this._oClickDelegate = undefined;

    if (this.editModeItem) {
      this._showEdit(this.editModeItem);
    } else if (this.sFocusId) {
      this._setFocus2LineItem(this.sFocusId);
      this.sFocusId = undefined;
    } else if (this.sDeletedItemId && !this._oItemForDelete) {
      // The application may answer late, when the user is at work elsewhere.
      if (isUnfocused() && !focusReturnsTo(document.body)) this._setFocusAfterDeletion(this.sDeletedItemId, this);
      this.sDeletedItemId = undefined;
    }
  }

  private _updateHeader(): void {
    const uploader = this._getFileUploader();
    const label = this._getNumberOfAttachmentsLabel(this.aItems.filter(isStored).length);
    this.oHeaderToolbar ??= new Toolbar(`${this.getId()}-toolbar`, {
      content: [label, new ToolbarSpacer(), uploader],
    }).addStyleClass("qelMUCListHeader");
    this._oList.setAggregation("headerToolbar", this.oHeaderToolbar, true);

    const isPosting = postsForms() && this.aItems[0]?._status === "uploading";
    uploader.setEnabled(this.getUploadEnabled() && !isPosting && !isRenameRefused(this));
  }

  /**
   * Returns whether the lines can stay after a choice: no item is uploading or edited, and each is what its line shows.
   */
  private _keepsLines(): boolean {
    if (this._cAddItems <= 0 || this.aItems.length === 0) return false;
    const unsettled = this.aItems.find((item) => item._status !== "display");
    if (unsettled && !unsettled._status) this._cAddItems = 0;
    const lines = this._oList.getItems();
    if (unsettled || lines.length !== this.aItems.length) return false;
    return lines.every((line, index) => isLineOf(line, this.aItems[index]));
  }

  private _showEdit(itemId: string): void {
    const field = byId(`${itemId}-ta_editFileName-inner`);
    if (!Device.os.ios) field.on("focus", () => field.selectText(0, String(field.val()).length));
    if (!this._oFormerEdit) this._setFocus2LineItem(field.attr("id"));
    else if (this._oFormerEdit.focus) this._getEditBox()?.applyFocusInfo(this._oFormerEdit.focus);
    this._oClickDelegate = { _sId: "UploadCollection", onclick: (event) => this._handleClick(event, this, itemId) };
    this._oList.addDelegate(this._oClickDelegate);
  }

  _clearList(): void {
    this._oList.destroyAggregation("items", true);
  }

  _fillList(items: UploadCollectionItem[]): void {
    for (const [index, item] of items.entries()) {
      item._status ??= "display";
      if (isUploading(item)) item._percentUploaded ??= 0;
      const line = this._mapItemToListItem(item)?.addStyleClass(positionClass(index, items.length));
      this._oList.addAggregation("items", line, true);
    }
  }

  _mapItemToListItem(item?: UploadCollectionItem | null): CustomListItem | undefined {
    return item ? createLine(this, item) : undefined;
  }

  _createDeleteButton(itemId: string, part: RemovalPart, item: UploadCollectionItem): Button {
    return createRemovalButton(this, itemId, part, item);
  }

  _getNumberOfAttachmentsLabel(count = 0): Label {
    this.oNumberOfAttachmentsLabel ??= new Label(`${this.getId()}-numberOfAttachmentsLabel`, { design: "Standard" });
    return this.oNumberOfAttachmentsLabel.setText(this._oRb.getText("UPLOADCOLLECTION_ATTACHMENTS", [count]));
  }

  _getIconFromFilename(fileName: string): string {
    return iconOf(fileName);
  }

  _getThumbnail(thumbnailUrl: Optional<string>, fileName: string): string {
    return thumbnailUrl || this._getIconFromFilename(fileName);
  }

  _splitFilename(fileName: string): FileNameParts {
    return splitFileName(fileName);
  }

  // Uploads

  _getFileUploader(): FileUploader {
    return (this._oFileUploader ??= uploads.createUploader(this));
  }

  _getRequestId(event: uploads.RequestEvent): string | undefined {
    return event.getParameters().requestHeaders?.find(({ name }) => name === this._requestIdName)?.value;
  }

  _onChange(event: uploads.UploaderEvent<"change">): void {
    this._cAddItems = 0;
    if (postsForms()) uploads.acceptFormValue(this, event.getParameter("newValue"));
    else uploads.acceptFiles(this, event);
  }

  _onFilenameLengthExceed(event: uploads.UploaderEvent<"filenameLengthExceed">): void {
    const files = [{ name: event.getParameter("fileName") }];
    this.fireFilenameLengthExceed({ files, ...uploads.accessTo(event.getParameters()) });
  }

  _onFileSizeExceed(event: uploads.UploaderEvent<"fileSizeExceed">): void {
    const parameters: { fileName: string; fileSize: number; newValue?: string } = event.getParameters();
    const { fileName, fileSize, newValue } = parameters;
    const files = [postsForms() ? { name: newValue } : { name: fileName, fileSize }];
    this.fireFileSizeExceed({ files, ...uploads.accessTo(postsForms() ? { newValue, files } : parameters) });
  }

  _onTypeMissmatch(event: uploads.UploaderEvent<"typeMissmatch">): void {
    const { fileName, fileType, mimeType } = event.getParameters();
    const files = [{ name: fileName, fileType, mimeType }];
    this.fireTypeMissmatch({ files, ...uploads.accessTo(event.getParameters()) });
  }

  _onUploadProgress(event: uploads.UploaderEvent<"uploadProgress">): void {
    if (!postsForms()) uploads.showProgress(this, event);
  }

  _onUploadComplete(event: uploads.UploaderEvent<"uploadComplete">): void {
    uploads.completeUpload(this, event);
  }

  _onUploadTerminated(event: uploads.UploaderEvent<"uploadAborted">): void {
    if (!postsForms()) uploads.dropAbortedUpload(this, event);
  }

  // Renaming, deleting and keys

  /** Gives the item its new name. Where only the model can say that the server has taken it, its next news decides. */
  _onEditItemOk(fileName: string): void {
    const item = successorOf(this, this._oItemForRename);
    if (!item) return;
    const documentId = item.getDocumentId();
    item.setFileName(fileName);
    const binding = item.getBinding("fileName");
    if (binding instanceof HeldValueBinding && binding.getBindingMode() === "OneWay") binding._doubtValue();
    this.fireFileRenamed({ documentId, fileName, item });
    this._oItemForRename = undefined;
  }

  /**
   * Fires `fileDeleted` if the user has confirmed. The line goes when the application has updated `items`, since only that
   * knows whether the server has deleted the file. A binding does not know of a file that was uploaded since its last change.
   */
  _onCloseMessageBoxDeleteItem(action: string | null): void {
    const item = successorOf(this, this._oItemForDelete);
    try {
      if (!item || action !== "OK") return;
      this.fireFileDeleted({ documentId: item.getDocumentId(), item });
      if (this.isBound("items") && item._requestIdName) item._status = "toBeDeleted";
    } finally {
      this._oItemForDelete = undefined;
    }
  }

  onkeydown(event: ControlEvent): void {
    this._sOpenedByEnter = undefined;
    const handler = KEY_HANDLERS.get(event.which);
    if (!handler) return;
    this[handler](event, this);
    event.setMarked();
  }

  onkeyup(): void {
    this._sOpenedByEnter = undefined;
  }

  /** Forgets the last Enter, since the window that it opened may have swallowed the key's release. */
  ontouchstart(): void {
    this._sOpenedByEnter = undefined;
  }
}

// The line handlers need no instance, so the class has them too.
Object.assign(UploadCollection.prototype, lineHandlers);
Object.assign(UploadCollection, lineHandlers);

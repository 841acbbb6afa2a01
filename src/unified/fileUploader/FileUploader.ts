import { declareClass, type Optional, published, typed } from "../../base/classes";
import { fieldTextOf, findFieldText } from "../../base/managed/fieldText";
import { staysOnRecord } from "../../base/managed/valueFlow";
import type { PropertyBindingInfo } from "../../base/ManagedObject";
import Control from "../../core/Control";
import { getCore } from "../../kit/core";
import Device from "../../kit/Device";
import { focus } from "../../kit/dom";
import { consume, type ControlEvent } from "../../kit/events";
import { KeyCodes } from "../../kit/keyCodes";
import { log } from "../../kit/log";
import { getFileUploaderHelper } from "../shared/fileUploaderHelper";
import { admitsFile, admitsName } from "./checks";
import { createFileInput, type Pair, submitForm, takesSeveralFiles, updateFileInput } from "./fields";
import { labelField, updateButton, updateField } from "./parts";
import { hasFileAccess, hasOldFileInput } from "./platform";
import { multipartBody, openRequest, send, type UploadBody, type UploadRequest } from "./requests";

export type HeaderList = Pair[];

const NAVIGATION_KEYS = new Set<number | undefined>([KeyCodes.TAB, KeyCodes.SHIFT, KeyCodes.F6]);

/** Lets the user pick files, checks them, and sends them to a server by HTTP requests or as a form post. */
@published
export default class FileUploader extends declareClass(Control, "qel.ui.unified.FileUploader", {
  library: "qel.ui.unified",
  properties: {
    /** The chosen file's name. With `multiple`, each name stands in double quotes and is followed by a blank. */
    value: { type: "string", group: "Data", defaultValue: "" },
    enabled: { type: "boolean", group: "Behavior", defaultValue: true },
    uploadUrl: { type: "qel.ui.core.URI", group: "Data", defaultValue: "" },
    /** The name of the file field; by default the control's id. */
    name: { type: "string", group: "Data" },
    width: { type: "qel.ui.core.CSSSize", group: "Dimension", defaultValue: "" },
    /** Whether a choice is uploaded as soon as the `change` listeners have run. */
    uploadOnChange: { type: "boolean", group: "Behavior", defaultValue: false },
    /** A text that is sent in a field named like the file field, followed by "-data". */
    additionalData: { type: "string", group: "Data" },
    /** Clears the value before each choice, so that the same file counts as a change again. */
    sameFilenameAllowed: { type: "boolean", group: "Behavior", defaultValue: false },
    buttonText: { type: "string" },
    /** The allowed endings, without the dot. Case counts. */
    fileType: { type: "string[]", group: "Data" },
    multiple: { type: "boolean", group: "Behavior", defaultValue: false },
    /** The largest allowed file in megabytes; 0 is no limit. */
    maximumFileSize: { type: "float", group: "Data" },
    mimeType: { type: "string[]", group: "Data" },
    /** Uploads by HTTP requests, which report their progress and can be aborted, instead of a form post. */
    sendXHR: { type: "boolean", group: "Behavior", defaultValue: false },
    placeholder: { type: "string", group: "Appearance" },
    /** The look of the button, such as "Emphasized". */
    style: { type: "string", group: "Appearance" },
    buttonOnly: { type: "boolean", group: "Appearance", defaultValue: false },
    /** With `sendXHR`: one multipart request for all files, instead of one request with each file's bytes. */
    useMultipart: { type: "boolean", group: "Behavior", defaultValue: true },
    /** The longest allowed file name in characters; 0 is no limit. */
    maximumFilenameLength: { type: "int", group: "Data" },
    valueState: { type: "qel.ui.core.ValueState", group: "Data", defaultValue: "None" },
    icon: { type: "qel.ui.core.URI", group: "Appearance", defaultValue: "" },
    iconHovered: { type: "qel.ui.core.URI", group: "Appearance", defaultValue: "" },
    iconSelected: { type: "qel.ui.core.URI", group: "Appearance", defaultValue: "" },
    iconFirst: { type: "boolean", group: "Appearance", defaultValue: true },
    iconOnly: { type: "boolean", group: "Appearance", defaultValue: false },
  },
  aggregations: {
    /** Further form fields. They are not sent with a request that holds a single file's bytes. */
    parameters: { type: "qel.ui.unified.FileUploaderParameter" },
    /** Request headers. They are not sent with a form post. */
    headerParameters: { type: "qel.ui.unified.FileUploaderParameter" },
  },
  events: {
    /** Files were chosen or, if `files` is empty, the choice was cleared. */
    change: { parameters: { newValue: { type: "string" }, files: { type: typed<File[]>("object[]") } } },
    fileAllowed: {},
    fileSizeExceed: { parameters: { fileName: { type: "string" }, fileSize: { type: "float" } } },
    filenameLengthExceed: { parameters: { fileName: { type: "string" } } },
    /** A chosen file is of a type that is not allowed. The event carries either `mimeType` or `fileType`. */
    typeMissmatch: {
      parameters: { fileName: { type: "string" }, fileType: { type: "string" }, mimeType: { type: "string" } },
    },
    uploadProgress: {
      parameters: {
        lengthComputable: { type: "boolean" },
        loaded: { type: "float" },
        total: { type: "float" },
        fileName: { type: "string" },
        requestHeaders: { type: typed<HeaderList>("object[]") },
      },
    },
    /** A request has ended, whatever its status. After a form post there is only `response`. */
    uploadComplete: {
      parameters: {
        fileName: { type: "string" },
        headers: { type: typed<Record<string, string>>("object") },
        response: { type: "string" },
        responseRaw: { type: "string" },
        readyStateXHR: { type: "int" },
        /** The HTTP status, or 0 if the request was aborted or got no answer. */
        status: { type: "int" },
        requestHeaders: { type: typed<HeaderList>("object[]") },
      },
    },
    uploadAborted: {
      parameters: { fileName: { type: "string" }, requestHeaders: { type: typed<HeaderList>("object[]") } },
    },
  },
}) {
  declare oFilePath: Control;
  declare oBrowse: Control;
  declare bMobileLib: boolean;
  /** The file input. It is kept across renderings, and the user's choice with it. */
  oFileUpload?: HTMLInputElement;
  /** Receives the answer to a form post. */
  oIFrameRef?: HTMLIFrameElement;
  _bUploading?: boolean;
  /** The request that was made last. */
  _uploadXHR?: XMLHttpRequest;
  /** The files that `value` names. */
  private _aAccepted?: File[];
  /**
   * Whether a file's ending is turned to lower case before it is compared with the allowed ones.
   * @internal
   */
  _bLowersEndings?: boolean;
  /** The requests being sent now, one for each call of `upload` that has not finished. */
  declare private _oRunning: Set<XMLHttpRequest>;

  override init(): void {
    const helper = getFileUploaderHelper();
    this._oRunning = new Set();
    this.oFilePath = helper.createTextField(`${this.getId()}-fu_input`).setParent(this);
    this.oBrowse = helper.createButton().setParent(this);
    this.bMobileLib = this.oBrowse.getMetadata().getLibraryName() === "qel.m";
    labelField(this);
    this._updateParts();
  }

  override exit(): void {
    this.oFilePath.destroy();
    this.oBrowse.destroy();
    this.oFileUpload?.remove();
    this.oIFrameRef?.remove();
    this.oFileUpload = this.oIFrameRef = undefined;
    this._forgetChoice();
  }

  override onBeforeRendering(): void {
    this.oFileUpload?.remove();
    this._updateParts();
  }

  override onAfterRendering(): void {
    this.prepareFileUploadAndIFrame();
  }

  /** Keeps the text field, the button and the file input in step with every property. */
  override setProperty(name: string, value: unknown, suppressInvalidate?: boolean): this {
    super.setProperty(name, value, suppressInvalidate);
    this._updateParts();
    return this;
  }

  /**
   * Sets the shown name; an empty one also drops the chosen files. With `byUser`, fires `change` and honours
   * `uploadOnChange`.
   */
  override setValue(value: Optional<string>, byUser = false): this {
    const previous = this.getValue();
    this.setProperty("value", value, true);
    const newValue = this.getValue();
    if (!newValue) this._dropChoice();
    else if (this._aAccepted) fieldTextOf(this, "value").open();

    const files = this._getFiles();
    if (!byUser || (newValue === previous && files.length === 0)) return this;
    this.fireChange({ newValue, files });
    if (this.getUploadOnChange() && this.getValue()) this.upload();
    return this;
  }

  /** Drops the chosen files when a bound `value` moves to another record, since a model holds only their names. */
  override updateProperty(name: string): void {
    if (name === "value" && !staysOnRecord(this)) this._renewFileInput();
    super.updateProperty(name);
  }

  override _bindProperty(name: string, info: PropertyBindingInfo): void {
    if (name === "value") this._dropChoice();
    super._bindProperty(name, info);
  }

  override setAdditionalData(data: Optional<string>): this {
    this.setProperty("additionalData", data, true);
    this.getDomRef("fu_data")?.setAttribute("value", this.getAdditionalData());
    return this;
  }

  getBrowseText(): string {
    return getCore().getLibraryResourceBundle("qel.ui.unified")?.getText("FILEUPLOAD_BROWSE") || "Browse...";
  }

  /** @deprecated Use `getValue`. */
  getShortenValue(): string {
    return this.getValue();
  }

  override getFocusDomRef(): HTMLElement | null {
    return this.oBrowse.getFocusDomRef();
  }

  override getIdForLabel(): string {
    return this.oBrowse.getId();
  }

  /** Puts the file input into the rendered control. The first call makes it, and the frame for form posts. */
  prepareFileUploadAndIFrame(): void {
    if (!this.oFileUpload) {
      const input = (this.oFileUpload = createFileInput(this));
      input.addEventListener("change", (event) => input === this.oFileUpload && this.handlechange(event));
    }
    updateFileInput(this, this.oFileUpload);
    this.getDomRef()?.querySelector(".qelUiFupInputMask")?.prepend(this.oFileUpload);
    this.oIFrameRef ??= this._createFrame();
  }

  /** Checks the user's choice. One refused file drops all of it, and the earlier choice stays. */
  handlechange(_event?: Event): void {
    const input = this.oFileUpload;
    if (!input || !this.getEnabled()) return;
    const files = this._getFiles();
    const path = input.value;
    if (!(hasFileAccess() ? this._admitsFiles(files) : this._admitsPath(path))) return this._restoreChoice();

    const value = takesSeveralFiles(this)
      ? files.map(({ name }) => `"${name}" `).join("")
      : path.slice(path.lastIndexOf("\\") + 1);
    // On Chrome a cancelled chooser clears the choice.
    if (!value && !Device.browser.chrome) return this._restoreChoice();
    this._aAccepted = files;
    this.setValue(value, true);
  }

  _isFilenameTooLong(name: string): boolean {
    const limit = this.getMaximumFilenameLength();
    if (!limit || name.length <= limit) return false;
    log.info(`The filename of ${name} (${name.length} characters)  is longer than the maximum of ${limit} characters.`);
    return true;
  }

  /** Sends the chosen files. A disabled or unrendered uploader sends nothing. */
  upload(): void {
    const form = this.getDomRef<HTMLFormElement>("fu_form");
    if (!this.getEnabled() || !form) return;
    try {
      this._bUploading = true;
      if (this.getSendXHR() && hasFileAccess()) this._startRequests();
      else submitForm(this, form);
      log.info(`File uploading to ${this.getUploadUrl()}`);
      if (this.getSameFilenameAllowed() && this.getUploadOnChange()) this.setValue("", true);
    } catch (error) {
      this._bUploading = false;
      log.error(`File upload failed:\n${(error as Error).message}`);
      // Tells an upload collection, which already shows a line for each file.
      this.fireEvent("_startFailed");
    }
  }

  /** Stops the running requests. The files that were waiting for their turn are dropped without an event. */
  abort(): void {
    const requests = new Set([...this._oRunning, this._uploadXHR]);
    this._oRunning.clear();
    for (const xhr of requests) xhr?.abort?.();
  }

  /** Sends the bodies from `index` on, each when the one before it has completed. */
  sendFiles(requests: UploadRequest[], bodies: UploadBody[], index: number): void {
    if (index >= bodies.length) return;
    const request = requests[index];
    this._oRunning.add(request.xhr);
    send(this, request, bodies[index], () => {
      if (this._oRunning.delete(request.xhr)) this.sendFiles(requests, bodies, index + 1);
    });
  }

  onkeydown(event: ControlEvent): void {
    const key = event.which;
    if (!this.getEnabled() || NAVIGATION_KEYS.has(key)) return;
    if (this.getSameFilenameAllowed()) this.setValue("", true);

    if (key === KeyCodes.DELETE || key === KeyCodes.BACKSPACE) {
      if (this.oFileUpload) this.setValue("", true);
      return;
    }
    if (key === KeyCodes.SPACE || key === KeyCodes.ENTER) {
      if (!this.oFileUpload || hasOldFileInput()) return;
      this.oFileUpload.click();
    }
    consume(event);
  }

  onkeypress(event: ControlEvent): void {
    this.onkeydown(event);
  }

  /**
   * Opens the chooser when a label or a screen reader clicks the button. A pointer hits the file input above it
   * instead.
   */
  onclick(event?: ControlEvent): void {
    if (this.getSameFilenameAllowed()) this.setValue("", true);
    if (event?.srcControl === this.oBrowse) this.oFileUpload?.click();
  }

  onmouseover(): void {
    if (this.getIconHovered() && this.getEnabled()) updateButton(this, true);
  }

  onmouseout(): void {
    if (this.getIconHovered()) updateButton(this);
  }

  onfocusin(): void {
    if (this.bMobileLib) return;
    this.oBrowse.$().addClass("qelUiBtnStdFocus").attr("tabindex", "-1");
    this.oFilePath.$().removeClass("qelUiTfFoc");
    this.focus();
  }

  onfocusout(): void {
    if (!this.bMobileLib) this.oBrowse.$().removeClass("qelUiBtnStdFocus").attr("tabindex", "0");
  }

  private _updateParts(): void {
    updateField(this);
    updateButton(this);
    if (this.oFileUpload) updateFileInput(this, this.oFileUpload);
  }

  /** Returns a copy of the chosen files, since the input's own list empties when the choice is dropped. */
  private _getFiles(): File[] {
    return Array.from(this.oFileUpload?.files ?? []);
  }

  private _forgetChoice(): void {
    this._aAccepted = undefined;
    findFieldText(this, "value")?.close();
  }

  private _dropChoice(): void {
    this._forgetChoice();
    this._restoreChoice();
  }

  /** Gives up the file input and its choice. What is chosen in a dialog that the browser still shows for it reaches nobody. */
  private _renewFileInput(): void {
    const former = this.oFileUpload;
    if (!former) return;
    const isFocused = former === document.activeElement;
    former.remove();
    this.oFileUpload = undefined;
    this._forgetChoice();
    this.prepareFileUploadAndIFrame();
    if (isFocused) focus(this.oFileUpload);
  }

  /** Puts the accepted files back into the input, so that the uploader sends what it shows. */
  private _restoreChoice(): void {
    if (!this.oFileUpload) return;
    this.oFileUpload.value = "";
    if (!this._aAccepted?.length) return;
    const transfer = new DataTransfer();
    for (const file of this._aAccepted) transfer.items.add(file);
    this.oFileUpload.files = transfer.files;
  }

  private _admitsFiles(files: File[]): boolean {
    if (!files.every((file) => admitsFile(this, file))) return false;
    if (files.length > 0) this.fireFileAllowed();
    return true;
  }

  private _admitsPath(path: string): boolean {
    if (!this.getFileType()?.length) return true;
    if (!admitsName(this, path)) return false;
    if (path) this.fireFileAllowed();
    return true;
  }

  private _startRequests(): void {
    const files = this._getFiles();
    if (files.length > 0) {
      const bodies: UploadBody[] = this.getUseMultipart() ? [multipartBody(this, files)] : files;
      const requests = bodies.map(() => openRequest(this));
      this._uploadXHR = requests.at(-1)?.xhr;
      this.sendFiles(requests, bodies, 0);
    }
    this._bUploading = false;
  }

  private _createFrame(): HTMLIFrameElement {
    const id = `${this.getId()}-frame`;
    const frame = Object.assign(document.createElement("iframe"), { id, name: id, src: "about:blank" });
    frame.style.display = "none";
    getCore().getStaticAreaRef().append(frame);
    this._bUploading = false;
    frame.addEventListener("load", () => this._completeFormPost(frame));
    return frame;
  }

  private _completeFormPost(frame: HTMLIFrameElement): void {
    if (!this._bUploading) return;
    // Reset first, since a listener may start the next upload.
    this._bUploading = false;
    log.info(`File uploaded to ${this.getUploadUrl()}`);
    // An answer from another origin has no document to read.
    this.fireUploadComplete({ response: frame.contentDocument?.body?.innerHTML });
  }
}

// What a collection does with the events of its uploader.

import type { EventOf } from "../../base/classes";
import type Event from "../../base/Event";
import { getCore } from "../../kit/core";
import Device from "../../kit/Device";
import { load } from "../../kit/load";
import type FileUploader from "../../unified/fileUploader/FileUploader";
import { NAME_SEPARATOR } from "./fileNames";
import { progressText } from "./lines";
import type UploadCollection from "./UploadCollection";
import UploadCollectionItem from "./UploadCollectionItem";
import type UploadCollectionParameter from "./UploadCollectionParameter";
import { isUploading, postsForms } from "./workingList";

export type UploaderEvent<Name extends UploaderEventName> = EventOf<"qel.ui.unified.FileUploader", Name>;
/**
 * The events that belong to a single request and can be matched to an item by `itemsOfRequest`.
 */
export type RequestEvent = UploaderEvent<"uploadProgress" | "uploadComplete" | "uploadAborted">;

type UploaderEventName =
  | "change"
  | "fileSizeExceed"
  | "filenameLengthExceed"
  | "typeMissmatch"
  | "uploadProgress"
  | "uploadComplete"
  | "uploadAborted";

/** The items whose requests ended without an answer, which is also how an abort begins. */
const unanswered = new WeakSet<UploadCollectionItem>();

/**
 * Copies the collection's settings once, at creation. Each event goes to a method of the
 * collection, which is looked up when the event comes, so a method replaced later is still the one
 * called.
 */
export function createUploader(collection: UploadCollection): FileUploader {
  const uploader = new (load("qel/ui/unified/FileUploader"))(`${collection.getId()}-uploader`, {
    buttonOnly: true,
    buttonText: " ",
    icon: "qel-icon://add",
    iconFirst: false,
    name: "uploadCollection",
    uploadOnChange: true,
    sameFilenameAllowed: true,
    useMultipart: false,
    sendXHR: !postsForms(),
    enabled: collection.getUploadEnabled(),
    fileType: collection.getFileType(),
    maximumFilenameLength: collection.getMaximumFilenameLength(),
    maximumFileSize: collection.getMaximumFileSize(),
    mimeType: collection.getMimeType(),
    multiple: collection.getMultiple(),
    change: (event) => collection._onChange(event),
    filenameLengthExceed: (event) => collection._onFilenameLengthExceed(event),
    fileSizeExceed: (event) => collection._onFileSizeExceed(event),
    typeMissmatch: (event) => collection._onTypeMissmatch(event),
    uploadAborted: (event) => collection._onUploadTerminated(event),
    uploadComplete: (event) => collection._onUploadComplete(event),
    uploadProgress: (event) => collection._onUploadProgress(event),
  });
  uploader._bLowersEndings = true;
  // Fired when sending fails before a request is under way. No completion would follow by itself,
  // and the lines would stay at 0 %.
  uploader.attachEvent("_startFailed", () => failLatestChoice(collection));
  // A blank keeps the browser from showing its own "No file chosen".
  if (!Device.browser.msie) uploader.setTooltip(" ");
  return uploader.setUploadUrl(collection.getUploadUrl());
}

/** Returns the entries through which older applications read the parameters of the uploader's event. */
export function accessTo(parameters: object) {
  // All entries refer to the same object, so a listener sees the same values whichever way it
  // reads them.
  return {
    getParameter: (name: string): unknown => Reflect.get(parameters, name),
    getParameters: () => parameters,
    mParameters: parameters,
  };
}

/**
 * Fires `change` and adds a line for each chosen file. Only the parameters that the `change` listeners add are sent.
 */
export function acceptFiles(collection: UploadCollection, event: Event<{ files: File[] }, unknown>): void {
  const files = event.getParameter("files");
  // An empty choice leaves the parameters of the previous one untouched.
  if (!files?.length) return;
  // Cleared before `change` is fired, so that what the listeners add is all that is left to copy
  // afterwards.
  const uploader = collection._getFileUploader().destroyHeaderParameters();
  collection.removeAllHeaderParameters();
  announceChoice(collection, files, event.getParameters());

  // All files of one choice share this ID. Together with the name it tells a file from a namesake
  // of another choice.
  const requestId = String(++collection._requestIdValue);
  for (const file of files) {
    Object.assign(addPendingItem(collection, file.name), { _requestIdName: requestId, fileSize: file.size });
  }
  for (const header of collection.getHeaderParameters()) uploader.addHeaderParameter(copyOf(header));
  // Sent as a header, so that later events can be traced to their choice through the request
  // headers.
  uploader.addHeaderParameter(uploaderParameter(collection._requestIdName, requestId));
}

/**
 * Used where no file objects exist. Listeners get the whole value as one name, while the line
 * shows just the first name in it. The item gets no request ID, so it is later found by its name.
 */
export function acceptFormValue(collection: UploadCollection, value: string): void {
  const fileName = firstNameIn(value);
  if (!fileName) return;
  const files = [{ name: value }];
  announceChoice(collection, files, { files });
  addPendingItem(collection, fileName);
}

function announceChoice(collection: UploadCollection, files: { name: string }[], parameters: object): void {
  const uploader = collection._getFileUploader().destroyParameters();
  collection.removeAllParameters();
  collection.fireChange({ files, ...accessTo(parameters) });
  for (const parameter of collection.getParameters()) uploader.addParameter(copyOf(parameter));
}

/**
 * Puts the item on top of both `aItems` and the aggregation, so choosing a and then b shows b
 * above a.
 */
function addPendingItem(collection: UploadCollection, fileName: string): UploadCollectionItem {
  // The setter takes the name literally, whereas braces in the constructor's settings would be
  // read as a binding.
  const item = new UploadCollectionItem().setFileName(fileName);
  item._status = "uploading";
  item._percentUploaded = 0;
  collection.aItems.unshift(item);
  collection.insertItem(item, 0);
  collection._cAddItems++;
  return item;
}

/**
 * Assigns a new array instead of changing the old one, so a loop over the old one is not
 * disturbed.
 */
export function dropPendingItem(collection: UploadCollection, item: UploadCollectionItem): void {
  collection.aItems = collection.aItems.filter((other) => other !== item);
  item.destroy();
  collection.invalidate();
}

export function showProgress(collection: UploadCollection, event: UploaderEvent<"uploadProgress">): void {
  const { fileName, loaded, total } = event.getParameters();
  const item = itemsOfRequest(collection, event, fileName).find(isUploading);
  if (!item) return;
  // Stays at 99 until the server has answered.
  item._percentUploaded = total ? Math.min(Math.round((loaded / total) * 100), 99) : 0;
  const text = progressText(collection, item);
  // Writes the text straight into the page and does not invalidate the collection, as progress
  // events come often. Before the first rendering there is no such control and the step is
  // skipped.
  getCore().byId(`${item.getId()}-ta_progress`)?.setProperty("text", text, true).$().text(text);
}

export function completeUpload(collection: UploadCollection, event: UploaderEvent<"uploadComplete">): void {
  const { fileName, responseRaw, response, headers, status } = event.getParameters();
  // An event without a file name is matched by the uploader's current value instead.
  const name = fileName || firstNameIn(collection._getFileUploader().getValue());
  const item = itemsOfRequest(collection, event, name).find(isUploading);
  if (item) {
    item._status = "display";
    // An abort completes the request first, so `dropAbortedUpload` needs this mark to recognise
    // the item.
    if (status === 0) unanswered.add(item);
    // Without a status the upload counts as successful. Otherwise 200 to 299 is a success, while 0
    // or 404 is a failure.
    item._bFailed = status !== undefined && (status < 200 || status >= 300);
    collection.invalidate();
  }
  // Applications read "reponse" in this spelling.
  const file = { fileName, responseRaw, reponse: response, headers };
  // Fired after the item has its new state, and also if no item was found.
  collection.fireUploadComplete({ files: [file], ...accessTo(event.getParameters()) });
}

/** Completes the files that could not be sent, say for a refused header, in the same way as after a network failure. */
function failLatestChoice(collection: UploadCollection): void {
  const requestId = String(collection._requestIdValue);
  const requestHeaders = [{ name: collection._requestIdName, value: requestId }];
  // Leaves out earlier choices, which have other IDs, and files that have already completed.
  const unsent = collection.aItems.filter((item) => item._requestIdName === requestId && isUploading(item));
  // `aItems` has the last chosen file first, so reversing restores the order of the choice. The
  // names are collected beforehand, because listeners may change the list during the loop.
  for (const fileName of unsent.map((item) => item.getFileName()).reverse()) {
    collection
      ._getFileUploader()
      .fireUploadComplete({ fileName, requestHeaders, status: 0, headers: {}, responseRaw: "" });
  }
}

/** Removes an aborted file's line. An aborted request completes first, so its item may no longer count as uploading. */
export function dropAbortedUpload(collection: UploadCollection, event: UploaderEvent<"uploadAborted">): void {
  const items = itemsOfRequest(collection, event, event.getParameter("fileName"));
  // An item marked as unanswered goes first, so that a namesake still uploading in the same choice
  // is not removed in its place.
  const aborted = items.find((item) => unanswered.has(item)) ?? items.find(isUploading);
  if (aborted) dropPendingItem(collection, aborted);
  // Also fired without a matching item, as happens after `terminate` has dropped the lines itself.
  collection.fireUploadTerminated();
}

function itemsOfRequest(collection: UploadCollection, event: RequestEvent, fileName: string): UploadCollectionItem[] {
  const requestId = collection._getRequestId(event);
  // Without a request ID in the event, the name alone decides.
  return collection.aItems.filter(
    (item) => item.getFileName() === fileName && (!requestId || item._requestIdName === requestId),
  );
}

const firstNameIn = (value: string | undefined) => value?.split(NAME_SEPARATOR)[0] ?? "";

/**
 * The uploader destroys its parameters at the next choice, so it gets copies. Those of the
 * collection are merely removed and remain usable for the application.
 */
const copyOf = (parameter: UploadCollectionParameter) => uploaderParameter(parameter.getName(), parameter.getValue());

function uploaderParameter(name: string, value: string) {
  return new (load("qel/ui/unified/FileUploaderParameter"))().setName(name).setValue(value);
}

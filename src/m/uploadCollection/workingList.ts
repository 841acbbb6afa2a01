// The working list holds the items in the order of their lines. A line's controls have their item's id and a part name.

import { isExplorerBefore } from "../../kit/oldBrowsers";
import type UploadCollection from "./UploadCollection";
import type UploadCollectionItem from "./UploadCollectionItem";

/**
 * Returns whether the browser can only post a form, without progress, request headers or termination (Internet Explorer
 * up to 9).
 */
export const postsForms = (): boolean => isExplorerBefore(10);

export const isUploading = (item: UploadCollectionItem): boolean => item._status === "uploading";

/** Whether the server has, or may soon have, the item's file. */
export const isStored = (item: UploadCollectionItem): boolean => !item._bFailed;

export const isRenameRefused = (collection: UploadCollection): boolean => collection.sErrorState === "Error";

export const lineIdOf = (itemId: string): string => `${itemId}-cli`;

export const compactClassOf = (collection: UploadCollection): string =>
  collection.$().hasClass("qelUiSizeCompact") ? "qelUiSizeCompact" : "";

export function findItem(collection: UploadCollection, id: string | undefined): UploadCollectionItem | undefined {
  return collection.aItems.find((item) => item.getId() === id);
}

/**
 * Returns the item that stands for the same file now. A binding replaces all items, and their ids only tell positions.
 */
export function successorOf(
  collection: UploadCollection,
  item: UploadCollectionItem | undefined,
): UploadCollectionItem | undefined {
  const items = collection.getItems();
  if (!item || items.includes(item)) return item;
  const namesakes = items.filter((other) => fileKeyOf(other) === fileKeyOf(item));
  return namesakes.find((other) => other.getId() === item.getId()) ?? namesakes.at(0);
}

const fileKeyOf = (item: UploadCollectionItem) => item.getDocumentId() || `${item.getUrl()} ${item.getFileName()}`;

export function itemOfPart(collection: UploadCollection, partId: string): UploadCollectionItem | undefined {
  return findItem(collection, partId.slice(0, partId.lastIndexOf("-")));
}

/**
 * Returns the application's items, preceded by the running and failed uploads that they no longer include, as after a
 * binding's refresh.
 */
export function mergeUploads(previous: UploadCollectionItem[], items: UploadCollectionItem[]): UploadCollectionItem[] {
  const uploads = previous.filter((item) => isUploading(item) || item._bFailed);
  for (const item of items) {
    const index = uploads.findIndex(
      (upload) => upload.getFileName() === item.getFileName() && upload._requestIdName === item._requestIdName,
    );
    if (index >= 0) uploads.splice(index, 1);
  }
  return [...uploads, ...items].filter((item) => item._status !== "toBeDeleted");
}

/*
 * Lists the pending uploads in a dialog and stops them once the user confirms. The uploads are
 * collected when the dialog opens, so `terminate` checks each one again on OK, as it may have
 * completed or gone meanwhile. Pending lines are dropped before the uploader aborts its requests,
 * and the new rendering is requested last.
 */
import { load } from "../../kit/load";
import Button from "../button/Button";
import List from "../list/List";
import type UploadCollection from "./UploadCollection";
import type UploadCollectionItem from "./UploadCollectionItem";
import { dropPendingItem } from "./uploads";
import { compactClassOf, isStored, isUploading } from "./workingList";

/** Asks whether to stop all uploads that are running or waiting now. */
export function confirmTermination(collection: UploadCollection): void {
  // A second press while the dialog exists must not open another. `afterClose` clears this field,
  // so that the next request builds a new dialog.
  if (collection._oTerminationDialog) return;
  const text = (key: string) => collection._oRb.getText(`UPLOADCOLLECTION_${key}`);
  const uploads = collection.aItems.filter(isUploading);
  const confirm = () => {
    terminate(collection, uploads);
    dialog.close();
  };
  const dialog = new (load("qel/m/Dialog"))({
    title: text("TERMINATE_TITLE"),
    content: [
      new (load("qel/m/Text"))({ text: text("TERMINATE_TEXT") }).addStyleClass("qelMUCTerminateText"),
      listNames(collection, uploads),
    ],
    buttons: [
      new Button({ text: text("OKBUTTON_TEXT"), press: confirm }),
      new Button({ text: text("CANCELBUTTON_TEXT"), press: (): void => void dialog.close() }),
    ],
    afterClose: (event) => {
      collection._oTerminationDialog = undefined;
      event.getSource().destroy();
    },
  });
  const compactClass = compactClassOf(collection);
  if (compactClass) dialog.addStyleClass(compactClass);
  collection._oTerminationDialog = dialog;
  dialog.open();
}

function listNames(collection: UploadCollection, uploads: UploadCollectionItem[]): List {
  const StandardListItem = load("qel/m/StandardListItem");
  // The set shows a name once, although it may be both in the uploader's value and on a pending
  // line. Empty names are filtered out.
  const chosen = collection._splitString2Array(collection._getFileUploader().getValue(), collection);
  const names = new Set([...chosen, ...uploads.map((item) => item.getFileName())].filter(Boolean));
  const items = [...names].map((name) =>
    new StandardListItem({ icon: collection._getIconFromFilename(name) }).setTitle(name),
  );
  return new List({ items });
}

/**
 * Stops the uploads. One that completed while the dialog was open has reached the server, so `fileDeleted` is fired for
 * it.
 */
function terminate(collection: UploadCollection, uploads: UploadCollectionItem[]): void {
  for (const item of uploads.filter((upload) => collection.aItems.includes(upload))) {
    if (isUploading(item)) dropPendingItem(collection, item);
    else if (isStored(item)) collection.fireFileDeleted({ documentId: item.getDocumentId() });
    item._status = "toBeDeleted";
  }
  // The pending items have left `aItems` by now, so the events of this abort find none of them and
  // `dropAbortedUpload` just fires `uploadTerminated`.
  collection._getFileUploader().abort();
  collection.invalidate();
}

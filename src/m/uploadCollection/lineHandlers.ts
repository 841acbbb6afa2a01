// What the user does with the lines. Each handler is given the collection that it acts for.

import { isA } from "../../base/classes";
import { openPicker } from "../../base/managed/atWork";
import type Element from "../../core/Element";
import { getCore } from "../../kit/core";
import Device from "../../kit/Device";
import { domById, focus } from "../../kit/dom";
import type { ControlEvent } from "../../kit/events";
import { load } from "../../kit/load";
import type Button from "../button/Button";
import type Dialog from "../dialog/Dialog";
import URLHelper from "../shared/URLHelper";
import { NAME_SEPARATOR } from "./fileNames";
import { confirmTermination } from "./termination";
import type UploadCollection from "./UploadCollection";
import type UploadCollectionItem from "./UploadCollectionItem";
import { dropPendingItem } from "./uploads";
import {
  compactClassOf,
  findItem,
  isRenameRefused,
  isStored,
  itemOfPart,
  lineIdOf,
  postsForms,
  successorOf,
} from "./workingList";

type Press = { getSource(): Element };
type Cause = Press | ControlEvent;

/** A click on these parts does not end an edit: they have handlers of their own. */
const SELF_HANDLING_PARTS = ["ia_imageHL", "ia_iconHL", "deleteButton", "ta_editFileName"];

/**
 * A press carries its control in `getSource`, a browser event in `srcControl`. Without a control
 * the id is empty.
 */
const sourceIdOf = (cause: Cause) => ("getSource" in cause ? cause.getSource() : cause.srcControl)?.getId() ?? "";

export const lineHandlers = {
  // Renaming

  /** Starts renaming the pressed button's item, after confirming an edit that is open elsewhere. */
  _handleEdit(event: Press, collection: UploadCollection): void {
    const item = itemOfPart(collection, sourceIdOf(event));
    // `_handleOk` leaves `editModeItem` set when the name is empty or taken, and the next test
    // then keeps the pressed item from opening a second edit.
    if (!isRenameRefused(collection)) collection._handleOk(event, collection, collection.editModeItem, false);
    if (item && !collection.editModeItem && !isRenameRefused(collection)) {
      item._status = "Edit";
      collection.editModeItem = item.getId();
    }
    // Needed in all cases, because `_handleOk` was told not to render again.
    collection.invalidate();
  },

  /** Confirms or cancels the open edit, depending on where in the list the user has clicked. */
  _handleClick(event: ControlEvent, collection: UploadCollection, itemId: string | undefined): void {
    const { id } = event.target;
    // No rendering is asked for here, since the button's own press leads to `_handleEdit`, which
    // invalidates the collection.
    if (id.lastIndexOf("editButton") > 0) {
      collection._handleOk(event, collection, itemId, false);
    } else if (id.lastIndexOf("cancelButton") > 0) {
      collection._handleCancel(event, collection, itemId);
    } else if (!SELF_HANDLING_PARTS.some((part) => id.includes(part))) {
      // This stands only if `_handleOk` returns early. When it finds the open edit, it sets the
      // focus target anew.
      if (id.lastIndexOf("cli") > 0) collection.sFocusId = id;
      collection._handleOk(event, collection, itemId, true);
    }
  },

  /** Confirms the edit of an item, if it is still open. An empty name, or one that is taken, keeps it open. */
  _handleOk(event: Cause, collection: UploadCollection, itemId: string | undefined, rerender?: boolean): void {
    const item = findItem(collection, itemId);
    const field = domById(`${itemId}-ta_editFileName-inner`);
    // Without a rendered input field there is no name to read. The test also makes a second call
    // harmless once the edit has ended.
    if (item?._status !== "Edit" || !(field instanceof HTMLInputElement)) return;
    // The focus goes to the line the user has moved to, or back to the edited line if the event
    // came from no item.
    collection.sFocusId = lineIdOf((itemOfPart(collection, sourceIdOf(event)) ?? item).getId());
    // Only leading blanks are cut, so "  plan " becomes "plan " and blanks alone count as empty.
    const newName = field.value.trimStart();
    if (!newName) return;

    // The user edits the name without its extension: for "plan.pdf", typing "draft" gives
    // "draft.pdf".
    const { name, extension } = collection._splitFilename(item.getFileName());
    const isTaken = () => collection._checkDoubleFileName(newName + extension, collection.aItems);
    // An unchanged name skips the search, in which the item could otherwise be found as its own
    // duplicate.
    if (newName !== name && !collection.getSameFilenameAllowed() && isTaken()) return refuse(collection, item, newName);

    // The edit has to end before the rendering and the rename that follow, so that both see the
    // item in its display state.
    endEdit(collection, item);
    if (rerender) collection.invalidate();
    if (newName === name) return;
    // `_onEditItemOk` is given only the new file name, so the item is noted on the collection
    // first.
    collection._oItemForRename = item;
    collection._onEditItemOk(newName + extension);
  },

  // Drops the typed name together with any refusal, and puts the focus on the item's line. Without
  // an item id nothing happens.
  _handleCancel(_event: unknown, collection: UploadCollection, itemId: string | undefined): void {
    if (!itemId) return;
    endEdit(collection, findItem(collection, itemId));
    collection.sFocusId = lineIdOf(itemId);
    collection.invalidate();
  },

  // Compares whole names, extension included and case respected, with stored items only. An empty
  // name is never taken.
  _checkDoubleFileName(fileName: string, items: UploadCollectionItem[]): boolean {
    return Boolean(fileName) && items.some((item) => isStored(item) && item.getFileName() === fileName.trimStart());
  },

  // Deleting, terminating and opening

  _handleDelete(event: Press, collection: UploadCollection): void {
    // Keys still reach the list while the question is opening.
    if (collection._oItemForDelete) return;
    // The button's id is the item's id with an ending: "item1-deleteButton" gives "item1".
    const itemId = sourceIdOf(event).replace(/-deleteButton$/, "");
    collection.sDeletedItemId = itemId;
    // A failed upload is removed at once: there is no question, and an open edit stays as it is.
    const failed = collection.aItems.find((candidate) => candidate._bFailed && candidate.getId() === itemId);
    if (failed) return dropPendingItem(collection, failed);
    const item = collection.getItems().find((candidate) => candidate.getId() === itemId);
    // An open edit is confirmed before the question appears. If its new name is refused, nothing
    // is deleted.
    if (!settleEdit(event, collection) || !item) return;

    const MessageBox = load("qel/m/MessageBox");
    const bundle = collection._oRb;
    const question = item.getFileName()
      ? bundle.getText("UPLOADCOLLECTION_DELETE_TEXT", [item.getFileName()])
      : bundle.getText("UPLOADCOLLECTION_DELETE_WITHOUT_FILENAME_TEXT");
    // From here on a further call returns at the top, so a second question cannot open over the
    // first.
    collection._oItemForDelete = item;
    const id = `${itemId}-deletion`;
    MessageBox.show(question, {
      id,
      title: bundle.getText("UPLOADCOLLECTION_DELETE_TITLE"),
      actions: [MessageBox.Action.OK, MessageBox.Action.CANCEL],
      styleClass: compactClassOf(collection),
      onClose: (action) => collection._onCloseMessageBoxDeleteItem(action),
    });
    // The item has to last until the answer.
    openPicker(item, getCore().byId<Dialog>(id)!);
  },

  /**
   * Focuses the line that took the deleted one's place: bound items get their ids from their positions, so it has the
   * same id.
   */
  _setFocusAfterDeletion(deletedId: string, collection: UploadCollection): void {
    // If the last of three lines was deleted, no item has its id any more and the new last line is
    // taken. With no items left, the uploader gets the focus.
    const item = findItem(collection, deletedId) ?? collection.aItems.at(-1);
    if (item) collection._setFocus2LineItem(lineIdOf(item.getId()));
    else collection._getFileUploader().focus();
  },

  _setFocus2LineItem(id: string | undefined): void {
    focus(domById(id));
  },

  _handleTerminate(_event: unknown, collection: UploadCollection): void {
    confirmTermination(collection);
  },

  /** Returns the file names in a value of the uploader. */
  _splitString2Array(value: string, collection: UploadCollection): string[] {
    // The quoted form has one character to cut in front and two behind: `"a.txt" "b.txt" ` with
    // its closing blank gives a.txt and b.txt. An empty value gives no names.
    const isQuoted = collection.getMultiple() && !postsForms();
    return (isQuoted ? value.slice(1, -2) : value).split(NAME_SEPARATOR).filter(Boolean);
  },

  _triggerLink(event: Press, collection: UploadCollection): void {
    const id = sourceIdOf(event);
    // `_handleENTER` has already opened the file for this part, and the press would open it a
    // second time.
    if (id === collection._sOpenedByEnter) return;
    const item = itemOfPart(collection, id);
    if (collection.editModeItem) {
      if (!settleEdit(event, collection)) return;
      // Confirming the edit has pointed the focus at the line, so it is set back to the pressed
      // part.
      collection.sFocusId = id;
    }
    open(item);
  },

  // Keys

  _handleF2(event: ControlEvent, collection: UploadCollection): void {
    const { id } = event.target;
    const editedId = collection.editModeItem;
    const item = itemOfPart(collection, id);
    if (item?._status === "display" && id === lineIdOf(item.getId())) {
      // F2 on a line acts as a press of its edit button, after confirming an edit that is open
      // elsewhere. A refused name keeps that edit and stops the press.
      const button = usableButtonIn(event.target, "editButton");
      if (button && editedId) collection._handleClick(event, collection, editedId);
      if (!isRenameRefused(collection)) button?.firePress();
    } else if (editedId && getCore().byId(id)) {
      collection._handleClick(event, collection, editedId);
    } else if (editedId && id.startsWith(editedId)) {
      collection._handleOk(event, collection, editedId, true);
    }
  },

  _handleESC(event: ControlEvent, collection: UploadCollection): void {
    collection._handleCancel(event, collection, collection.editModeItem);
  },

  // While an edit is open, the key belongs to the text field and must not delete the file.
  _handleDEL(event: ControlEvent, collection: UploadCollection): void {
    if (!collection.editModeItem) usableButtonIn(event.target, "deleteButton")?.firePress();
  },

  _handleENTER(event: ControlEvent, collection: UploadCollection): void {
    const { id } = event.target;
    const editedId = collection.editModeItem;
    // With "item1" in edit, "item1-okButton" leaves "-okButton". Without an edit the id is cut at
    // its hyphens, and "item1-cli" leaves "cli". During an edit a line's id matches no case, so
    // Enter on a line opens nothing.
    switch (id.split(editedId ?? "-").at(-1)) {
      case "-ta_editFileName-inner":
      case "-okButton":
        return collection._handleOk(event, collection, editedId, true);
      case "-cancelButton":
        // Keeps the browser from also turning Enter into a click on the button.
        event.preventDefault();
        return collection._handleCancel(event, collection, editedId);
      case "-ia_iconHL":
      case "-ia_imageHL":
      case "ia_iconHL":
      case "ia_imageHL":
      case "cli":
        // `_triggerLink` compares this with the pressed part, to leave out a press that comes from
        // the same key.
        collection._sOpenedByEnter = id;
        return open(itemOfPart(collection, id));
    }
  },
};

export type LineHandlers = typeof lineHandlers;

/**
 * Clears the collection's side even when the item no longer exists, so no edit stays open without
 * a line.
 */
function endEdit(collection: UploadCollection, item: UploadCollectionItem | undefined): void {
  collection.sErrorState = collection.editModeItem = undefined;
  if (!item) return;
  item._status = "display";
  item.errorState = item.changedFileName = undefined;
}

/** Hands an open edit to the item that has replaced the edited one, or ends it if the file has gone. */
export function carryEditOver(collection: UploadCollection): void {
  if (!collection.editModeItem) return;
  const edited = findItem(collection, collection.editModeItem);
  const successor = successorOf(collection, edited);
  if (edited?._status !== "Edit" || !successor) return endEdit(collection, edited);
  // The refusal goes along with the status, so the new line shows the refused name and its error
  // again.
  Object.assign(successor, { _status: "Edit", errorState: edited.errorState, changedFileName: edited.changedFileName });
  collection.editModeItem = successor.getId();
}

function refuse(collection: UploadCollection, item: UploadCollectionItem, name: string): void {
  // Has to be read before the fields below are overwritten. Confirming the same refused name twice
  // then causes no second rendering.
  const isShownAlready = item.errorState === "Error" && item.changedFileName === name;
  const box = collection._getEditBox();
  box?.setProperty("valueState", "Error", true).focus();
  if (!Device.os.ios) box?.selectText(0, box.getValue().length);
  // `createEditBox` fills the field from this name while the error state is set, so the user's
  // text survives the rendering.
  item.changedFileName = name;
  item.errorState = collection.sErrorState = "Error";
  if (!isShownAlready) collection.invalidate();
}

/** Confirms an open edit, and says whether the user may go on. */
function settleEdit(event: Cause, collection: UploadCollection): boolean {
  if (collection.editModeItem) collection._handleOk(event, collection, collection.editModeItem, true);
  return !isRenameRefused(collection);
}

function usableButtonIn(node: HTMLElement, part: string): Button | undefined {
  // The list can have the focus too, and holds the buttons of all lines.
  if (!node.matches(".qelMUCItem")) return undefined;
  // A button that is disabled or not in the page gives undefined, and the key then does nothing.
  const button = getCore().byId(node.querySelector(`button[id$="-${part}"]`)?.id);
  return isA(button, "qel.m.Button") && button.getEnabled() ? button : undefined;
}

/**
 * A missing item or a blank address is passed over silently.
 */
function open(item: UploadCollectionItem | undefined): void {
  if (item?.getUrl().trim()) URLHelper.redirect(item.getUrl(), true);
}

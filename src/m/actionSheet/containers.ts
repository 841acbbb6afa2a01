import { isA } from "../../base/classes";
import { madeByParent } from "../../base/managed/children";
import { withoutScrolling } from "../../core/rendering/keptScroll";
import Device from "../../kit/Device";
import { $ } from "../../platform/dom";
import Dialog from "../dialog/Dialog";
import Popover from "../popover/Popover";
import type ActionSheet from "./ActionSheet";
import { makeSliding } from "./sliding";

export const WITH_TITLE_CLASS = "qelMActionSheetDialogWithTitle";

/** The owner's aggregation, which goes on listing a sheet that stands in its container. */
const listings = new WeakMap<ActionSheet, unknown[]>();

/**
 * Puts the sheet into its dialog or popover, which takes its place below its parent and so hands it that one's models.
 * Giving the sheet a parent later takes it out again, so this is needed before every opening.
 */
export function putIntoContainer(sheet: ActionSheet): Dialog | Popover {
  const owner = sheet.getParent();
  const existing = sheet._parent?.bIsDestroyed ? undefined : sheet._parent;
  if (existing && owner === existing) return existing;

  const list = owner?.mAggregations[sheet.sParentAggregationName ?? ""];
  sheet.setParent(null);
  const container = existing ?? (Device.system.phone ? createDialog(sheet) : createPopover(sheet));
  container.addContent(sheet);
  if (Array.isArray(list)) listings.set(sheet, list);
  if (isA(owner, "qel.ui.core.Element")) owner.addDependent(madeByParent(container));
  return container;
}

/** Takes a sheet that moves out of its former owner's list, so that the owner does not clone, destroy or list it again. */
export function leaveOwner(sheet: ActionSheet): void {
  const list = listings.get(sheet);
  listings.delete(sheet);
  if (list?.includes(sheet)) list.splice(list.indexOf(sheet), 1);
}

function openingHandlers(sheet: ActionSheet) {
  return {
    beforeOpen: () => sheet.fireBeforeOpen(),
    afterOpen() {
      withoutScrolling(sheet.getDomRef(), () => sheet.focus());
      sheet.fireAfterOpen();
    },
  };
}

function createDialog(sheet: ActionSheet): Dialog {
  const dialog = new Dialog({
    ...openingHandlers(sheet),
    beforeClose: (event) => sheet.fireBeforeClose({ origin: event.getParameter("origin") }),
    afterClose: (event) => sheet.fireAfterClose({ origin: event.getParameter("origin") }),
  });
  makeSliding(dialog);
  dialog.addStyleClass("qelMActionSheetDialog");
  return sheet.getTitle() ? dialog.setTitle(sheet.getTitle()).addStyleClass(WITH_TITLE_CLASS) : dialog;
}

function createPopover(sheet: ActionSheet): Popover {
  const popover = new Popover({
    placement: sheet.getPlacement(),
    showHeader: false,
    ...openingHandlers(sheet),
    beforeClose: () => sheet.fireBeforeClose(),
    afterClose() {
      if (sheet.getShowCancelButton()) sheet.fireCancelButtonTap().fireCancelButtonPress();
      sheet.fireAfterClose();
    },
  });
  if (Device.browser.internet_explorer) stretchButtonsOnInternetExplorer(sheet, popover);
  return popover.addStyleClass("qelMActionSheetPopover");
}

/**
 * Stretches the buttons after each docking. In Internet Explorer, buttons stretched from the start would not widen the
 * popover.
 */
function stretchButtonsOnInternetExplorer(sheet: ActionSheet, popover: Popover): void {
  const setArrowPosition = popover._fnSetArrowPosition;
  popover._fnSetArrowPosition = () => {
    setArrowPosition();
    const available = popover.$().children(".qelMPopoverCont").width() ?? 0;
    const buttons = sheet.$().children("button").css("width", "");
    buttons.filter((_, button) => ($(button).width() ?? 0) <= available).css("width", "100%");
  };
}

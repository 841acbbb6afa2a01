import { isA } from "../../../base/classes";
import { madeByParent } from "../../../base/managed/children";
import type { PopupAnimation } from "../../../core/popup/Popup";
import { load } from "../../../kit/load";
import { clearDelayedCall, delayedCall, type TimerId } from "../../../kit/timers";
import type Dialog from "../../dialog/Dialog";
import type Popover from "../../popover/Popover";
import { decoratePopover } from "../../shared/picker";
import { offerItems } from "../../shared/standIns";
import { libraryText } from "../../shared/texts";
import type Input from "../Input";

export type SuggestionPopup = Dialog | (Popover & { open(): unknown });

/** The pixels that it takes to read suggestions, however narrow their field is. */
const LEAST_WIDTH = 160;

/** For each input, the pending check that its popup is at least as wide as the field. */
const widthTimers = new WeakMap<Input, TimerId>();

/** Makes the input's popover, or on a phone its dialog, whose own field comes from `createField`. */
export function createSuggestionPopup(input: Input, createField: (id: string) => Input): void {
  const id = `${input.getId()}-popup`;
  const popup = input._bUseDialog ? createDialog(id, input, createField(`${id}-input`)) : createPopover(id, input);
  input._oSuggestionPopup = popup;
  offerItems(input, popup);
  input.addDependent(madeByParent(popup).addStyleClass("qelMInputSuggestionPopup"));
  popup.addContent(input._oList);
  if (input.getShowTableSuggestionValueHelp()) input._addShowMoreButton();
}

/** Destroys the popup and its list. A table is kept, since it holds the application's columns and rows. */
export function destroySuggestionPopup(input: Input): void {
  cancelTimers(input);
  input._removeShowMoreButton();
  if (isA(input._oList, "qel.m.Table")) {
    input._oSuggestionPopup?.removeContent(input._oList);
  } else {
    input._oList?.destroy(true);
    input._oList = null;
  }
  input._oSuggestionPopup?.destroy(true);
  input._oSuggestionPopup = input._oPopupInput = null;
}

function cancelTimers(input: Input): void {
  input._cancelSuggest();
  clearDelayedCall(widthTimers.get(input));
  for (const timer of ["_iRefreshListTimeout", "_sOpenTimer", "_sCloseTimer"] as const) {
    clearDelayedCall(input[timer]);
    input[timer] = null;
  }
}

/** Closes the popup without taking the suggestion that the keys have moved to. */
export function dismiss(input: Input): void {
  clearDelayedCall(input._sOpenTimer);
  input._sOpenTimer = null;
  input._iPopupListSelectedIndex = -1;
  input._oSuggestionPopup?.close();
}

/** Empties the list. A table keeps its rows, and only loses its selection. */
export function clearContent({ _oList: content }: Input): void {
  if (isA(content, "qel.m.Table")) content.removeSelections(true);
  else content?.destroyItems();
}

// The popover

function createPopover(id: string, input: Input): SuggestionPopup {
  const popover = new (load("qel/m/Popover"))(id, {
    showHeader: false,
    placement: "Vertical",
    initialFocus: input,
    afterClose() {
      input._fireSuggestionItemSelectedEvent();
      clearContent(input);
    },
  });
  return overwritePopover(popover, input);
}

/** Makes the popover lie flush against the field, and open and close without animation. */
function overwritePopover(popover: Popover, input: Input): SuggestionPopup {
  const atOnce: PopupAnimation = (_root, _duration, done) => done();
  popover.oPopup?.setAnimations(atOnce, atOnce);
  return decoratePopover(popover, () => input);
}

export function resize(input: Input): void {
  const popup = input._oSuggestionPopup;
  const widthOf = (control: Input | SuggestionPopup) => control.$().outerWidth() ?? 0;
  if (!popup || !input._oList) return;

  popup.setContentWidth(input.getMaxSuggestionWidth() || `${Math.max(widthOf(input), LEAST_WIDTH)}px`);
  const widenToField = () => {
    if (popup.isOpen() && widthOf(popup) < widthOf(input)) popup.setContentWidth(`${widthOf(input)}px`);
  };
  clearDelayedCall(widthTimers.get(input));
  widthTimers.set(input, delayedCall(0, input, widenToField));
}

// The dialog

function createDialog(id: string, input: Input, field: Input): Dialog {
  input._oPopupInput = field.setWidth("100%").setValueLiveUpdate(true).addStyleClass("qelMInputSuggInDialog");
  field.attachLiveChange((event) => {
    const text = event.getParameter("value");
    input.updateDomValue(field.getValue());
    input._triggerSuggest(text);
    input._fireLiveChange(text);
  });

  const closeButton = new (load("qel/m/Button"))(`${id}-closeButton`).setText(libraryText("MSGBOX_CLOSE"));
  const dialog = new (load("qel/m/Dialog"))(id, {
    beginButton: closeButton,
    stretch: input._bFullScreen,
    contentHeight: input._bFullScreen ? undefined : "20rem",
    customHeader: new (load("qel/m/Bar"))(`${id}-header`, { contentMiddle: field }),
    horizontalScrolling: false,
    initialFocus: field,
    beforeOpen: () => input._onBeforeDialogOpen(field),
    afterOpen: () => input._onAfterDialogOpen(field),
    beforeClose: () => input._onBeforeDialogClose(field),
    afterClose() {
      input._onAfterDialogClose();
      clearContent(input);
    },
  });
  closeButton.attachPress(() => dialog.close());
  return dialog;
}

// Adapts a rendered split container, in place, to a new mode or orientation.

import Device from "../../kit/Device";
import type { SplitAppMode } from "../enums";
import * as masterPopover from "./masterPopover";
import * as overlay from "./overlay";
import type SplitContainer from "./SplitContainer";

export const MODE_CLASSES: Record<SplitAppMode, string> = {
  ShowHideMode: "qelMSplitContainerShowHide",
  StretchCompressMode: "qelMSplitContainerStretchCompress",
  PopoverMode: "qelMSplitContainerPopover",
  HideMode: "qelMSplitContainerHideMode",
};

const showButton = (split: SplitContainer) => split._setMasterButton(split.getCurrentDetailPage());
const hideButton = (split: SplitContainer) => split._removeMasterButton(split.getCurrentDetailPage());

/**
 * Expects the new mode to be set already, so `previous` serves only to undo HideMode. For example,
 * going from PopoverMode to StretchCompressMode in portrait takes the master out of the popover,
 * swaps the mode class and removes the button.
 */
export function applyMode(split: SplitContainer, previous: SplitAppMode): void {
  const mode = split.getMode();
  overlay.clear(split);
  if (previous === "HideMode" && split._oldIsLandscape) {
    hideButton(split);
    placeOnOldInternetExplorer(split, 0, "");
  }

  // The master's present holder decides about a move, not the previous mode, so a master already
  // in place stays put.
  if (mode !== "PopoverMode" && masterPopover.holdsMaster(split)) split._updateMasterPosition("landscape");
  if (split._portraitPopover() && !masterPopover.holdsMaster(split)) split._updateMasterPosition("popover");
  split.$().removeClass(Object.values(MODE_CLASSES)).addClass(MODE_CLASSES[mode]);

  const isPortraitShowHide = mode === "ShowHideMode" && !Device.orientation.landscape;
  // ShowHideMode and PopoverMode match neither branch in landscape, which leaves the button as the
  // steps above left it.
  if (mode === "StretchCompressMode") hideButton(split);
  else if (mode === "HideMode" || isPortraitShowHide || split._portraitPopover()) showButton(split);

  split.$().toggleClass("qelMSplitContainerMasterHidden", mode === "HideMode");
  if (mode === "HideMode") placeOnOldInternetExplorer(split, "", "auto");
}

export function applyOrientation(split: SplitContainer, landscape: boolean): void {
  const mode = split.getMode();
  if (mode === "ShowHideMode") split.fireEvent(landscape ? "beforeMasterOpen" : "beforeMasterClose");

  const hidesMaster = !landscape && mode !== "StretchCompressMode";
  if (hidesMaster) placeOnOldInternetExplorer(split, -overlay.MASTER_WIDTH, "auto");
  if (landscape) {
    placeOnOldInternetExplorer(split, 0, "");
    overlay.clear(split);
  }

  // The open flag changes between the before and after events, so listeners to the latter already
  // see the new state.
  if (mode === "ShowHideMode") {
    split._bMasterisOpen = landscape;
    split.fireEvent(landscape ? "afterMasterOpen" : "afterMasterClose");
  } else if (mode === "PopoverMode") {
    // The handler is attached before closing so that it runs once the popover has closed. A
    // popover that isn't open has nothing to wait for, hence the direct call.
    if (split._oPopOver?.isOpen()) split._oPopOver.attachAfterClose(split._handlePopClose, split).close();
    else split._handlePopClose();
  }

  if (hidesMaster) showButton(split);
  else hideButton(split);
}

/**
 * Does nothing unless `_isMie9` is set, so callers needn't check. The inline styles stay until a
 * later call replaces them.
 */
function placeOnOldInternetExplorer(split: SplitContainer, left: number | "", width: string): void {
  if (split._isMie9) split._oMasterNav.$().css({ left, width });
}

// The master area as the content of a popover.

import { renderControlsInto } from "../../core/rendering/inPlace";
import { removeNode } from "../../core/rendering/markup";
import { $ } from "../../platform/dom";
import Popover from "../popover/Popover";
import * as masterButton from "./masterButton";
import type SplitContainer from "./SplitContainer";

export function create(split: SplitContainer): Popover {
  return new Popover(`${split.getId()}-Popover`, {
    placement: "Bottom",
    showHeader: false,
    contentWidth: "320px",
    contentHeight: "600px",
    beforeOpen: () => split.fireBeforeMasterOpen(),
    beforeClose: () => split.fireBeforeMasterClose(),
    afterOpen: () => {
      split.fireAfterMasterOpen();
      split._bMasterisOpen = true;
    },
    afterClose: () => {
      split._afterHideMasterAnimation();
      // It may have closed for a mode or an orientation that has no master button.
      if (!masterButton.isWanted(split)) split._removeMasterButton(split.getCurrentDetailPage(), true);
    },
  }).addStyleClass("qelMSplitContainerPopover");
}

export const holdsMaster = (split: SplitContainer): boolean => Boolean(split._oPopOver?.getContent().length);

/** Opens the popover below the master button, or else the page's header, or else at the top. Navigations leave it open. */
export function open(split: SplitContainer): void {
  if (split._oPopOver?.isOpen()) return;
  const header = split._getRealPage(split.getCurrentDetailPage())?._getAnyHeader();
  const opener = [split._oShowMasterBtn, header].find((control) => control?.$().is(":visible"));
  split._oPopOver?.openBy(opener ?? topAnchor(split), true);
}

/** Returns an empty node in the container's top corner, which it adds at the first call after a rendering. */
function topAnchor(split: SplitContainer): HTMLElement | null {
  if (!split.getDomRef("anchor")) {
    split.$().append($("<div>", { id: `${split.getId()}-anchor`, class: "qelMSplitContainerAnchor" }));
  }
  return split.getDomRef("anchor");
}

export function close(split: SplitContainer): void {
  if (!split._oPopOver?.isOpen()) return;
  split._bMasterClosing = true;
  split._oPopOver.close();
}

/** Makes the popover the master container's parent, without any rendering. */
export function adoptMaster(split: SplitContainer): void {
  if (holdsMaster(split)) return;
  split.setAggregation("_navMaster", null, true);
  split._oPopOver?.addAggregation("content", split._oMasterNav, true);
}

/** Takes the master container back from the popover. */
export function releaseMaster(split: SplitContainer): void {
  split._oPopOver?.removeAggregation("content", split._oMasterNav);
  split.setAggregation("_navMaster", split._oMasterNav, true);
}

export function moveIn(split: SplitContainer): void {
  removeNode(split._oMasterNav.getDomRef());
  adoptMaster(split);
  split._bMasterisOpen = false;
}

export function moveOut(split: SplitContainer): void {
  if (!split._oPopOver?.isOpen()) return placeBesideDetail(split);
  split._oPopOver.attachEventOnce("afterClose", () => {
    split._bMasterisOpen = false;
    placeBesideDetail(split);
  });
  split._oPopOver.close();
}

function placeBesideDetail(split: SplitContainer): void {
  releaseMaster(split);
  const root = split.getDomRef();
  if (!root) return;
  removeNode(split._oMasterNav.getDomRef());
  const master = split._oMasterNav.addStyleClass("qelMSplitContainerMaster");
  renderControlsInto(root, [master], split._oDetailNav.$().index());
}

// The two rows that a growing list shows below its items: the trigger, and the one that stands for loading.

import HTML from "../../../core/html/HTML";
import { encodeHTML } from "../../../kit/encoders";
import type { ControlEvent } from "../../../kit/events";
import { delayedCall } from "../../../kit/timers";
import { ListMode, ListType } from "../../enums";
import CustomListItem from "../items/CustomListItem";
import type ListBase from "../ListBase";

/** Called once a row's markup is in the page, with the element that is to hold the busy indicator. */
type OnShown = (busyContainer: HTMLElement) => void;

const ACTION_ROW = {
  /** Makes the row render as a plain list row, also below a table. */
  _renderInList: true,
  getMode: () => ListMode.None,
  // The list takes what it is told for news of an item.
  informList() {},
  // Tab is left to the browser: an item's handling leads to the list's exit, and from there back to this row.
  onqeltabnext() {},
  onqeltabprevious() {},
};

const busyContainer = (id: string) => `<div class="qelMGrowingListBusyIndicator" id="${id}-busyIndicator"></div>`;

function createRow(list: ListBase, id: string, markup: string, onShown: OnShown): CustomListItem {
  const row = Object.assign(new CustomListItem(id), ACTION_ROW);
  const html = new HTML({ preferDOM: false }).setContent(markup).attachAfterRendering(() => {
    const container = row.getDomRef("busyIndicator");
    if (container) onShown(container);
  });
  return row.addContent(html).setParent(list, null, true);
}

export function createLoadingRow(list: ListBase, onShown: OnShown): CustomListItem {
  const id = list.getId("loading");
  return createRow(list, id, `<div class="qelMSLIDiv qelMGrowingListLoading">${busyContainer(id)}</div>`, onShown);
}

export function createTrigger(list: ListBase, title: string, onShown: OnShown, onPress: () => void): CustomListItem {
  const id = list.getId("trigger");
  const markup =
    `<div class="qelMGrowingListTrigger">${busyContainer(id)}` +
    `<div class="qelMSLITitleDiv qelMGrowingListTitel"><h1 class="qelMSLITitle">${encodeHTML(title)}</h1></div>` +
    `<div class="qelMGrowingListDescription"><div class="qelMSLIDescription" id="${id}-itemInfo"></div></div></div>`;

  const trigger = createRow(list, id, markup, onShown).setProperty("type", ListType.Active, true);
  trigger.addDelegate({ onAfterRendering: () => trigger.$().attr("tabindex", 0) });
  listenForPresses(trigger, onPress);
  return trigger;
}

/** Calls `onPress` for a tap, Space or Enter. Ignores the `press` that the row fires a moment after the same Enter. */
function listenForPresses(trigger: CustomListItem, onPress: () => void): void {
  let pendingEnters = 0;

  function onKey(event: ControlEvent): void {
    event.preventDefault();
    onPress();
  }

  trigger.attachPress(() => pendingEnters === 0 && onPress());
  trigger.addDelegate({
    onqelspace: onKey,
    onqelenter(event: ControlEvent) {
      pendingEnters++;
      delayedCall(0, trigger, () => pendingEnters--);
      onKey(event);
    },
  });
}

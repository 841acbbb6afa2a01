/*
 * Turns key presses into scroll calls on the delegate, measuring pages and ends from the
 * container. Alt with a page key works wherever the focus is, while the Ctrl combinations stop
 * short at text fields. A key that does scroll is also marked and loses its default action; a page
 * key for a disabled direction is left untouched.
 */
import { KeyCodes } from "../../../kit/keyCodes";
import type { DomEvent } from "../../../platform/dom";
import type ScrollEnablement from "../ScrollEnablement";

const TEXT_FIELD = "textarea, input:not([type=checkbox], [type=radio], [type=button], [type=submit], [type=file])";

/** Scrolls by a page for Ctrl with an arrow and Alt with a page key, and to an end for Ctrl with Home or End. */
export function scrollByKey(delegate: ScrollEnablement, container: HTMLElement, event: DomEvent): void {
  const { _bHorizontal: horizontal, _bVertical: vertical } = delegate;

  // An axis that is left out, or given as undefined, keeps its present position.
  const scrollTo = ({ x = delegate._scrollX, y = delegate._scrollY }) => {
    event.preventDefault();
    event.setMarked();
    delegate._scrollTo(x, y);
  };
  const pageAcross = (pages: number) => {
    if (horizontal) scrollTo({ x: delegate._scrollX + pages * container.clientWidth });
  };
  const pageDown = (pages: number) => {
    // With a coefficient of 0.9, a view of 200 px goes from 300 to 480, so 20 px stay in sight.
    if (vertical) scrollTo({ y: delegate._scrollY + pages * container.clientHeight * delegate._scrollCoef });
  };

  if (event.altKey && event.keyCode === KeyCodes.PAGE_UP) pageAcross(-1);
  if (event.altKey && event.keyCode === KeyCodes.PAGE_DOWN) pageAcross(1);
  // In a text field, these keys move the caret.
  if (!event.ctrlKey || event.target.matches(TEXT_FIELD)) return;

  switch (event.keyCode) {
    case KeyCodes.ARROW_UP:
      return pageDown(-1);
    case KeyCodes.ARROW_DOWN:
      return pageDown(1);
    case KeyCodes.ARROW_LEFT:
      return pageAcross(-1);
    case KeyCodes.ARROW_RIGHT:
      return pageAcross(1);
    case KeyCodes.HOME:
      // With both directions on, the second call relies on the first having updated `_scrollX`.
      if (horizontal) scrollTo({ x: 0 });
      if (vertical) scrollTo({ y: 0 });
      return;
    case KeyCodes.END:
      return scrollTo({
        x: horizontal ? container.scrollWidth - container.clientWidth : undefined,
        y: vertical ? container.scrollHeight - container.clientHeight : undefined,
      });
  }
}

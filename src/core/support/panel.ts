/*
 * Wraps an area that is already on the page in a collapsible section, and keeps the open state in
 * the header button's aria-expanded.
 */
import { onClick, tag } from "./markup";

/** Puts a frame around a plugin's area, with a header that opens and closes it. */
export function frameArea(area: HTMLElement, title: string, open: boolean): void {
  const handle = tag("button", { type: "button", class: "qelUiSupportPnlHdrHdl", "aria-controls": area.id }, title);
  const content = tag("div", { class: "qelUiSupportPnlCntnt qelUiSupportPnlCntntPad" });

  function setOpen(isOpen: boolean): void {
    handle.ariaExpanded = String(isOpen);
    handle.classList.toggle("qelUiSupportPnlHdrHdlClosed", !isOpen);
    content.classList.toggle("qelUiSupportHidden", !isOpen);
  }

  setOpen(open);
  // ariaExpanded is a text, and "false" would count as true, hence the comparison.
  onClick(handle, () => setOpen(handle.ariaExpanded === "false"));
  // The section must be inserted while the area is still outside it. If the area were moved first,
  // the section would have to go inside itself, which the DOM refuses.
  area.before(
    tag("section", { class: "qelUiSupportPnl" }, tag("h2", { class: "qelUiSupportPnlHdr" }, handle), content),
  );
  area.classList.add("qelUiSupportPlugin");
  content.append(area);
}

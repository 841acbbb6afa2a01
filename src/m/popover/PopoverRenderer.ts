/*
 * Writes a popover's markup in one pass: a root with the dialog role, and in it, between two
 * sentinels, the header, subheader, content, footer and arrow. Classes and styles collect on the
 * writer and go into whichever tag is still open, so a helper that adds them has to run before
 * that tag gets its closing bracket. The ids ending in -cont, -scroll and -arrow have to stay as
 * they are, since the code that sizes the popover and points its arrow finds the elements by them.
 */
import { isA, type Optional } from "../../base/classes";
import type Control from "../../core/Control";
import { idOf } from "../../core/popup/content";
import { writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type { BarContext, IBar } from "../bar/BarInPageEnabler";
import library from "../library";
import { freeContentClass } from "../shared/freeContent";
import { renderSentinel } from "../shared/popups";
import type Popover from "./Popover";

const isBar = (control: Control): control is IBar => isA(control, "qel.m.IBar");

const PopoverRenderer = {
  render(rm: RenderWriter, popover: Popover): void {
    const header = popover._getAnyHeader();

    rm.write("<div").writeControlData(popover);
    keepPlace(rm, popover);
    // A subheader alone also counts as a top bar.
    addRootClasses(rm, popover, Boolean(header ?? popover.getSubHeader()));
    // The header names the dialog if there is one. Otherwise the opener does, unless a tooltip is
    // set, in which case labelledby stays undefined.
    rm.writeClasses().writeAccessibilityState(popover, {
      role: "dialog",
      labelledby: header?.getId() ?? openerAsLabel(popover),
    });
    writeTooltip(rm, popover);
    // With -1 a script can focus the root, but the Tab key does not stop at it.
    rm.write(' tabindex="-1">');

    renderSentinel(rm, popover, "firstfe");
    renderBar(rm, header, "header", "qelMPopoverHeader");
    renderBar(rm, popover.getSubHeader(), "subheader", "qelMPopoverSubHeader");
    renderContent(rm, popover);
    renderBar(rm, popover.getFooter(), "footer", "qelMPopoverFooter");
    rm.write(`<span id="${popover.getId()}-arrow" class="qelMPopoverArr"></span>`);
    renderSentinel(rm, popover, "lastfe");
    rm.write("</div>");
  },
};

/** An open popover stays in view while it is rendered, so that its content can take the focus. */
function keepPlace(rm: RenderWriter, popover: Popover): void {
  // Before the first rendering there is no element, so the empty object leaves visibility
  // undefined and no styles are written.
  const { left, top, visibility } = popover.getDomRef()?.style ?? {};
  if (visibility !== "visible") return;
  rm.addStyle("left", left).addStyle("top", top).addStyle("visibility", visibility).writeStyles();
}

/** A popover with neither a header nor a tooltip goes by the name of its opener. */
function openerAsLabel(popover: Popover): string | undefined {
  return popover.getTooltip_AsString() ? undefined : idOf(popover._oOpenBy);
}

function addRootClasses(rm: RenderWriter, popover: Popover, hasTopBar: boolean): void {
  const footer = popover.getFooter();
  // Overrides both scrolling settings of the popover, so that the two classes for disabled
  // scrolling are set together.
  const leavesScrolling = popover._forceDisableScrolling;
  rm.addClass("qelMPopover").addClass("qelMPopup-CTX").addClass("qelMPopoverOpaque");
  rm.addClass(hasTopBar ? "qelMPopoverWithBar" : "qelMPopoverWithoutBar");
  rm.addClass(footer ? "qelMPopoverWithFooter" : "qelMPopoverWithoutFooter");
  rm.addClass(footer && !isBar(footer) && "qelMPopoverSpecialFooter");
  rm.addClass(popover._hasSingleNavContent() && "qelMPopoverNav");
  rm.addClass(popover._hasSinglePageContent() && "qelMPopoverPage");
  rm.addClass((leavesScrolling || !popover.getVerticalScrolling()) && "qelMPopoverVerScrollDisabled");
  rm.addClass((leavesScrolling || !popover.getHorizontalScrolling()) && "qelMPopoverHorScrollDisabled");
  rm.addClass(library._bSizeCompact && "qelUiSizeCompact");
}

function renderBar(rm: RenderWriter, control: Optional<Control>, context: BarContext, wrapper: string): void {
  if (!control) return;
  // Has to come before renderControl, as the control's markup is already written after that.
  if (isBar(control)) control.applyTagAndContextClassFor(context);
  rm.write(`<div class="${wrapper}">`);
  rm.renderControl(control);
  rm.write("</div>");
}

function renderContent(rm: RenderWriter, popover: Popover): void {
  const id = popover.getId();
  // The outer element carries the configured size and the inner one the scrolling content. Each
  // tag stays open until its styles or classes have been flushed.
  rm.write(`<div id="${id}-cont" class="qelMPopoverCont"`);
  rm.addStyle("width", popover.getContentWidth() || null).addStyle("height", popover.getContentHeight() || null);
  rm.writeStyles().write(`><div id="${id}-scroll"`);
  rm.addClass("qelMPopoverScroll").addClass(freeContentClass(popover.getContent())).writeClasses().write(">");
  for (const control of popover.getContent()) rm.renderControl(control);
  rm.write("</div></div>");
}

export default PopoverRenderer;

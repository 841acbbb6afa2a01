// The button that opens a hidden master area. It lives in the header of the current detail page.

import { isA, type Optional } from "../../base/classes";
import type Control from "../../core/Control";
import IconPool from "../../core/icon/IconPool";
import { isHidden } from "../../kit/dom";
import Button from "../button/Button";
import type MessagePage from "../messagePage/MessagePage";
import type Page from "../page/Page";
import { ANIMATION_END, whenEnded } from "../shared/endEvents";
import { libraryText } from "../shared/texts";
import type SplitContainer from "./SplitContainer";

export type RealPage = Page | MessagePage;
export type Callback = (page: Control) => void;

type Header = Control & { getContentLeft?(): Control[]; getContent?(): Control[] };

export interface HeaderAggregation {
  aAggregationContent: Control[];
  sAggregationName?: "contentLeft" | "content";
}

const HIDDEN = "qelMSplitContainerMasterBtnHidden";
const FADING_IN = "qelMSplitContainerMasterBtnShow";
const FADING_OUT = "qelMSplitContainerMasterBtnHide";
const FADE_TIMEOUT_MS = 400;

export function create(split: SplitContainer): Button {
  return new Button(`${split.getId()}-MasterBtn`, {
    icon: IconPool.getIconURI("menu2"),
    type: "Default",
    press: () => split._onMasterButtonTap(),
  })
    .setText(split.getMasterButtonText())
    .setTooltip(libraryText("SPLITCONTAINER_NAVBUTTON_TEXT"))
    .addStyleClass("qelMSplitContainerMasterBtn");
}

/** Whether the mode and the orientation take the master area from the detail area's side. */
export const isWanted = (split: SplitContainer): boolean =>
  split._portraitHide() || split._portraitPopover() || split._hideMode();

/** Looks through views with a single control, and through navigation containers. */
export function findRealPage(control: Optional<Control>): RealPage | undefined {
  if (isA(control, "qel.m.Page") || isA(control, "qel.m.MessagePage")) return control;
  if (isA(control, "qel.m.NavContainer")) return findRealPage(control.getCurrentPage());
  const content = isA(control, "qel.ui.core.mvc.View") ? control.getContent() : [];
  return content.length === 1 ? findRealPage(content[0]) : undefined;
}

/** Where the button belongs in a toolbar or a bar. */
export function findHeaderAggregation(page: RealPage | undefined): HeaderAggregation {
  const header: Header | undefined = page?._getAnyHeader();
  if (header?.getContent) return { aAggregationContent: header.getContent(), sAggregationName: "content" };
  if (header?.getContentLeft) return { aAggregationContent: header.getContentLeft(), sAggregationName: "contentLeft" };
  return { aAggregationContent: [] };
}

/** For a detail page that comes into view. It may still hold the button from a time when it was wanted. */
export function sync(split: SplitContainer, suppressRerendering = false): void {
  const button = split._oShowMasterBtn;
  if (split._needShowMasterButton()) split._setMasterButton(split.getCurrentDetailPage(), suppressRerendering);
  else if (!isWanted(split) && button?.getParent()) button.addStyleClass(HIDDEN);
}

export function show(
  split: SplitContainer,
  entry: Optional<Control>,
  suppressRerendering?: boolean,
  callback?: Callback,
): void {
  const page = split._getRealPage(entry);
  if (!entry || !page) return;

  const { aAggregationContent: content, sAggregationName: name } = findHeaderAggregation(page);
  split._bDetailNavButton = content.some((control) => leadsBack(control, split));
  if (split._bDetailNavButton) return;

  split._fnCancelButtonFade?.();
  const button = split._createShowMasterButton().removeStyleClass(HIDDEN);
  if (content.includes(button)) {
    if (split._isMie9) button.$().fadeIn();
    button.$().parent().removeClass(FADING_OUT).addClass(FADING_IN);
  } else if (name) {
    page._getAnyHeader().insertAggregation(name, button, 0, suppressRerendering);
  }
  callback?.(entry);
  split.fireMasterButton({ show: true });
}

function leadsBack(control: Control, split: SplitContainer): boolean {
  if (!(control instanceof Button)) return false;
  return control.getType() === "Back" || (control.getType() === "Up" && control !== split._oShowMasterBtn);
}

export function hide(
  split: SplitContainer,
  entry: Optional<Control>,
  noAnimation?: boolean,
  callback?: Callback,
): void {
  const button = split._oShowMasterBtn;
  if (!entry || !button) return;
  const node = button.getDomRef();
  const wasHidden = node !== null && isHidden(node);
  const finish = () => {
    button.addStyleClass(HIDDEN);
    callback?.(entry);
  };

  if (wasHidden || noAnimation) finish();
  else if (findHeaderAggregation(split._getRealPage(entry)).aAggregationContent.includes(button)) {
    return node ? fadeOut(split, button, finish) : finish();
  }
  if (!wasHidden) split.fireMasterButton({ show: false });
}

function fadeOut(split: SplitContainer, button: Button, finish: () => void): void {
  split._fnCancelButtonFade?.();
  const holder = button.$().parent().removeClass(FADING_IN).addClass(FADING_OUT);
  if (split._isMie9) {
    button.$().fadeOut();
    finish();
  } else {
    split._fnCancelButtonFade = whenEnded(holder, ANIMATION_END, FADE_TIMEOUT_MS, finish);
  }
}

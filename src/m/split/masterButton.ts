// The button that opens a hidden master area. It lives in the header of the current detail page.

import { isA, type Optional } from "../../base/classes";
import { madeByParent } from "../../base/managed/children";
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

const fadeCancellers = new WeakMap<SplitContainer, () => void>();
/** For each container, what stops following its current detail page. */
const unfollowers = new WeakMap<SplitContainer, () => void>();

export function create(split: SplitContainer): Button {
  const button = new Button(`${split.getId()}-MasterBtn`, {
    icon: IconPool.getIconURI("menu2"),
    type: "Default",
    press: () => split._onMasterButtonTap(),
  });
  // It is the only way to the master area, so a disabled toolbar around it must not disable it.
  button.getEnabled = () => button.getProperty("enabled");
  return madeByParent(button)
    .setText(split.getMasterButtonText())
    .setTooltip(libraryText("SPLITCONTAINER_NAVBUTTON_TEXT"))
    .addStyleClass("qelMSplitContainerMasterBtn");
}

/** Tells whether the mode and the orientation hide the master area, so that a button is needed to open it. */
export const isWanted = (split: SplitContainer): boolean =>
  split._portraitHide() || split._portraitPopover() || split._hideMode();

/** Finds the page that a control stands for, looking through navigation containers and views with a single control. */
export function findRealPage(control: Optional<Control>): RealPage | undefined {
  if (isA(control, "qel.m.Page") || isA(control, "qel.m.MessagePage")) return control;
  if (isA(control, "qel.m.NavContainer")) return findRealPage(control.getCurrentPage());
  const content = isA(control, "qel.ui.core.mvc.View") ? control.getContent() : [];
  return content.length === 1 ? findRealPage(content[0]) : undefined;
}

/** Returns the aggregation of the page's header that takes the button, and its content. */
export function findHeaderAggregation(page: RealPage | undefined): HeaderAggregation {
  const header: Header | undefined = page?._getAnyHeader();
  if (header?.getContent) return { aAggregationContent: header.getContent(), sAggregationName: "content" };
  if (header?.getContentLeft) return { aAggregationContent: header.getContentLeft(), sAggregationName: "contentLeft" };
  return { aAggregationContent: [] };
}

/** Shows or hides the button for a detail page that comes into view, which may still hold it from an earlier time. */
export function sync(split: SplitContainer, suppressRerendering = false): void {
  const button = split._oShowMasterBtn;
  if (split._needShowMasterButton()) split._setMasterButton(split.getCurrentDetailPage(), suppressRerendering);
  else if (!isWanted(split) && button?.getParent()) button.addStyleClass(HIDDEN);
  follow(split);
}

/** Keeps the button right when the page gets another header, gains or loses its way back, or gives way to another. */
function follow(split: SplitContainer): void {
  unfollow(split);
  const entry = split.getCurrentDetailPage();
  const page = split._getRealPage(entry);
  // A button that changes its type or visibility renders without its header.
  const buttons = findHeaderAggregation(page).aAggregationContent.filter((control) => control instanceof Button);
  const followed = [entry, page, page?._getAnyHeader(), ...buttons];
  const update = () => (isMisplaced(split) ? sync(split) : follow(split));
  const delegate = { onBeforeRendering: update, onAfterHide: update };

  for (const control of followed) control?.addDelegate(delegate);
  unfollowers.set(split, () => followed.forEach((control) => control?.removeDelegate(delegate)));
}

export function unfollow(split: SplitContainer): void {
  unfollowers.get(split)?.();
}

/** Tells whether the current header wrongly has both the master button and a back button, or neither. */
function isMisplaced(split: SplitContainer): boolean {
  const content = findHeaderAggregation(split._getRealPage(split.getCurrentDetailPage())).aAggregationContent;
  const hasButton = content.some((control) => control === split._oShowMasterBtn);
  return hasButton === content.some((control) => leadsBack(control, split));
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
  if (split._bDetailNavButton) {
    const former = content.find((control) => control === split._oShowMasterBtn);
    if (former && name) page._getAnyHeader().removeAggregation(name, former, suppressRerendering);
    return;
  }

  cancelFade(split);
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
  if (!(control instanceof Button) || !control.getVisible()) return false;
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
  cancelFade(split);
  const holder = button.$().parent().removeClass(FADING_IN).addClass(FADING_OUT);
  if (split._isMie9) {
    button.$().fadeOut();
    finish();
  } else {
    fadeCancellers.set(split, whenEnded(holder, ANIMATION_END, FADE_TIMEOUT_MS, finish));
  }
}

/** Stops waiting for the button to fade out. */
export function cancelFade(split: SplitContainer): void {
  fadeCancellers.get(split)?.();
}

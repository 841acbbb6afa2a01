/*
 * Defines named events such as `qelenter` as conditions on browser events. Small checks on keys
 * are combined with checks on modifiers, and the table pairs each name with a browser event type
 * and the resulting check. The exported record adds the name to each entry. The conditions
 * overlap, so one browser event can satisfy several entries. Except for the delayed double click,
 * which keeps a time on the clicked element, the checks store nothing.
 */
import { $, type DomEvent } from "../platform/dom";
import { findCore } from "./core";
import { KeyCodes } from "./keyCodes";

type Check = (event: DomEvent) => boolean;

/** A named reading of a browser event, such as "Enter without a modifier". */
export interface PseudoEvent {
  sName: string;
  /** The browser events from which it can arise. */
  aTypes: string[];
  /**
   * Should run once per browser event, since the check for the delayed double click also records
   * the click.
   */
  fnCheck: Check;
}

const LAST_CLICK = "qeldelayeddoubleclick_lastClickTimestamp";
/**
 * Milliseconds between two clicks, both limits included. Clicks at 1000 and 1500 match with a
 * pause of 500, while 1000 and 1200 are too close.
 */
const DELAYED_DOUBLE_CLICK = { min: 300, max: 1300 };

export function hasModifier(event: DomEvent): boolean {
  return Boolean(event.shiftKey || event.altKey || event.ctrlKey || event.metaKey);
}

function key(...codes: number[]): Check {
  // `which` is consulted when `keyCode` is 0 or absent.
  return (event) => codes.includes(event.keyCode || event.which);
}

function either(first: Check, second: Check): Check {
  return (event) => first(event) || second(event);
}

/**
 * Unlike `withOnly`, this also takes the meta key into account.
 */
function plain(isKey: Check): Check {
  return (event) => isKey(event) && !hasModifier(event);
}

function modified(isKey: Check): Check {
  return (event) => isKey(event) && hasModifier(event);
}

function withOnly(modifier: "ctrlKey" | "altKey" | "shiftKey", isKey: Check): Check {
  const modifiers = ["ctrlKey", "altKey", "shiftKey"] as const;
  // Each of the three must be in the expected state, not just the wanted one pressed:
  // Ctrl+Shift+Home fails for `ctrlKey`, because `shiftKey` is true where false is required. The
  // meta key has no influence.
  return (event) => isKey(event) && modifiers.every((each) => Boolean(event[each]) === (each === modifier));
}

function isDelayedDoubleClick({ target, timeStamp }: DomEvent): boolean {
  // Without an earlier click the pause is Infinity, which exceeds the maximum, so a first click
  // never matches.
  const pause = timeStamp - Number($.data(target, LAST_CLICK) ?? -Infinity);
  // Stored whether or not the click matches, so the next pause counts from this click. Clicks at
  // 0, 500 and 1000 on one element match twice.
  $.data(target, LAST_CLICK, timeStamp);
  return pause >= DELAYED_DOUBLE_CLICK.min && pause <= DELAYED_DOUBLE_CLICK.max;
}

/**
 * Asked at each event rather than once on loading, so the current configuration decides. Without a
 * core the direction counts as left to right.
 */
const isRtl = () => findCore()?.getConfiguration().getRTL();

const up = key(KeyCodes.ARROW_UP);
const down = key(KeyCodes.ARROW_DOWN);
const left = key(KeyCodes.ARROW_LEFT);
const right = key(KeyCodes.ARROW_RIGHT);
const home = key(KeyCodes.HOME);
const end = key(KeyCodes.END);
/**
 * Backward and forward follow the reading direction, whereas `left` and `right` mean the physical
 * keys. In a right-to-left layout the right arrow therefore gives `qelright` together with
 * `qeldecrease` and `qelprevious`.
 */
const backward: Check = (event) => (isRtl() ? right(event) : left(event));
const forward: Check = (event) => (isRtl() ? left(event) : right(event));

const keydown = (fnCheck: Check) => ({ aTypes: ["keydown"], fnCheck });
const character = (text: string) => ({
  aTypes: ["keypress"],
  // In a keypress event `which` holds the code of the character, not of the key, so the text
  // matches wherever the keyboard layout puts it.
  fnCheck: (event: DomEvent) => String.fromCharCode(event.which) === text,
});

/**
 * One key press can match several entries. A plain arrow down gives `qeldown`, `qeldecrease` and
 * `qelnext`, in that order, and Ctrl+Home gives `qelhomemodifiers` before `qeltop`. Moving an
 * entry changes this order.
 */
const table = {
  qeldown: keydown(plain(down)),
  qeldownmodifiers: keydown(modified(down)),
  qelshow: keydown(either(plain(key(KeyCodes.F4)), withOnly("altKey", down))),
  qelup: keydown(plain(up)),
  qelupmodifiers: keydown(modified(up)),
  qelhide: keydown(withOnly("altKey", up)),
  qelleft: keydown(plain(left)),
  qelleftmodifiers: keydown(modified(left)),
  qelright: keydown(plain(right)),
  qelrightmodifiers: keydown(modified(right)),
  qelhome: keydown(plain(home)),
  qelhomemodifiers: keydown(modified(home)),
  qeltop: keydown(withOnly("ctrlKey", home)),
  qelend: keydown(plain(end)),
  qelendmodifiers: keydown(modified(end)),
  qelbottom: keydown(withOnly("ctrlKey", end)),
  qelpageup: keydown(plain(key(KeyCodes.PAGE_UP))),
  qelpageupmodifiers: keydown(modified(key(KeyCodes.PAGE_UP))),
  qelpagedown: keydown(plain(key(KeyCodes.PAGE_DOWN))),
  qelpagedownmodifiers: keydown(modified(key(KeyCodes.PAGE_DOWN))),
  qelselect: keydown(plain(key(KeyCodes.ENTER, KeyCodes.SPACE))),
  qelselectmodifiers: keydown(modified(key(KeyCodes.ENTER, KeyCodes.SPACE))),
  qelspace: keydown(plain(key(KeyCodes.SPACE))),
  qelspacemodifiers: keydown(modified(key(KeyCodes.SPACE))),
  qelenter: keydown(plain(key(KeyCodes.ENTER))),
  qelentermodifiers: keydown(modified(key(KeyCodes.ENTER))),
  qelbackspace: keydown(plain(key(KeyCodes.BACKSPACE))),
  qelbackspacemodifiers: keydown(modified(key(KeyCodes.BACKSPACE))),
  qeldelete: keydown(plain(key(KeyCodes.DELETE))),
  qeldeletemodifiers: keydown(modified(key(KeyCodes.DELETE))),
  qelexpand: keydown(plain(key(KeyCodes.NUMPAD_PLUS))),
  qelexpandmodifiers: keydown(modified(key(KeyCodes.NUMPAD_PLUS))),
  qelcollapse: keydown(plain(key(KeyCodes.NUMPAD_MINUS))),
  qelcollapsemodifiers: keydown(modified(key(KeyCodes.NUMPAD_MINUS))),
  qelcollapseall: keydown(plain(key(KeyCodes.NUMPAD_ASTERISK))),
  qelescape: keydown(plain(key(KeyCodes.ESCAPE))),
  qeltabnext: keydown(plain(key(KeyCodes.TAB))),
  qeltabprevious: keydown(withOnly("shiftKey", key(KeyCodes.TAB))),
  qelskipforward: keydown(plain(key(KeyCodes.F6))),
  qelskipback: keydown(withOnly("shiftKey", key(KeyCodes.F6))),
  qeldecrease: keydown(plain(either(backward, down))),
  qelminus: character("-"),
  qeldecreasemodifiers: keydown(modified(either(backward, down))),
  qelincrease: keydown(plain(either(forward, up))),
  qelplus: character("+"),
  qelincreasemodifiers: keydown(modified(either(forward, up))),
  qelprevious: keydown(plain(either(backward, up))),
  qelpreviousmodifiers: keydown(modified(either(backward, up))),
  qelnext: keydown(plain(either(forward, down))),
  qelnextmodifiers: keydown(modified(either(forward, down))),
  qeldelayeddoubleclick: { aTypes: ["click"], fnCheck: isDelayedDoubleClick },
};

/**
 * Derived from the table, so a new entry there extends the type as well. An explicit index type on
 * the table would widen this to any string.
 */
export type PseudoEventName = keyof typeof table;

/** The pseudo events by name. Those of one browser event are dispatched in the order of this table. */
export const PseudoEvents = Object.fromEntries(
  Object.entries(table).map(([sName, entry]) => [sName, { sName, ...entry }]),
) as Record<PseudoEventName, PseudoEvent>;

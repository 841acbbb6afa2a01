// What a person does, who knows a record by its name on the screen and a control by its looks.

import type { Point } from "../support/commands";
import { settle } from "../sweeps/clock";
import { type Hands, nodeAt } from "./hands";

/** Something that takes a moment, after which the world may have changed. */
export interface Act {
  words: string;
  /** Returns false if what it needs is not to be seen. */
  run(): boolean | void | Promise<boolean | void>;
}

export const DEVICES = ["mouse", "finger", "keys"] as const;

export interface Habits {
  /** With "keys", the focus is moved as a screen reader moves it, and presses are those of the space bar. */
  device: (typeof DEVICES)[number];
  language: string;
  hands: Hands;
}

/** Lists what it finds in a part of the page. */
type Find = (around: HTMLElement) => HTMLElement[];

const isSeen = (node: HTMLElement) => node.checkVisibility({ visibilityProperty: true });

export const bySelector =
  (selector: string): Find =>
  (around) =>
    [...around.querySelectorAll<HTMLElement>(selector)].filter(isSeen);

export const byText =
  (text: string): Find =>
  (around) =>
    withText(text, around);

function withText(text: string, root: ParentNode = document): HTMLElement[] {
  const found: HTMLElement[] = [];
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  while (walker.nextNode()) {
    const node = walker.currentNode.parentElement;
    if (walker.currentNode.nodeValue?.trim() === text && node && isSeen(node)) found.push(node);
  }
  return found;
}

/** Finds what belongs to a name: the closest match after it, as people read. */
function findNear(name: string, find: Find): HTMLElement | undefined {
  for (const label of withText(name)) {
    for (let around: HTMLElement | null = label; around; around = around.parentElement) {
      const match = find(around).find(
        (node) => !(label.compareDocumentPosition(node) & Node.DOCUMENT_POSITION_PRECEDING),
      );
      if (match) return match;
    }
  }
  return undefined;
}

/** Returns a place in the node, `x` of the way from its left edge, at which a press reaches it. Scrolls there if need be. */
function placeIn(node: HTMLElement, x: number): Point | undefined {
  for (const place of ["nearest", "center"] as const) {
    node.scrollIntoView({ block: place, inline: place, behavior: "instant" });
    const { left, top, width, height } = node.getBoundingClientRect();
    const point = { x: left + width * x, y: top + height / 2 };
    if (takerOf(node)?.contains(nodeAt(point))) return point;
  }
  return undefined;
}

/** Returns what gets the presses on a node. Some leave them to what is around, as a button's text does. */
const takerOf = (node: HTMLElement | null): HTMLElement | null =>
  node && getComputedStyle(node).pointerEvents === "none" ? takerOf(node.parentElement) : node;

/** Somebody who is at work on the record of this name. */
export class Person {
  private point: Point = { x: 0, y: 0 };

  constructor(
    readonly name: string,
    readonly habits: Habits,
  ) {}

  find(find: Find): HTMLElement | undefined {
    return findNear(this.name, find);
  }

  /** Presses something, `x` of the way from its left edge, and releases it. */
  press(find: () => HTMLElement | null | undefined, what: string, x = 0.5, key = " "): Act[] {
    const { device, hands } = this.habits;
    if (device === "keys") return [this.focus(find, what), this.key(key)];
    const down = async () => {
      const node = find();
      const point = node && placeIn(node, x);
      // Something may cover it.
      if (!point) return false;
      await hands[device].down((this.point = point));
    };
    const up = () => hands[device].up(this.point);
    return [
      { words: `presses ${what} (${device})`, run: down },
      { words: "releases it", run: up },
    ];
  }

  focus(find: () => HTMLElement | null | undefined, what: string): Act {
    const run = () => {
      const node = find();
      const goal = node?.closest<HTMLElement>("[tabindex], button, input, textarea") ?? node;
      if (!goal) return false;
      goal.focus();
    };
    return { words: `moves the focus to ${what}`, run };
  }

  /** Presses the record's field. */
  pressField(selector: string, x?: number): Act[] {
    return this.press(() => this.findField(selector), `the field of ${this.name}`, x);
  }

  /** Brings the focus into the record's field. */
  enterField(selector: string): Act[] {
    if (this.habits.device !== "keys") return this.pressField(selector);
    return [this.focus(() => this.findField(selector), `the field of ${this.name}`)];
  }

  /** Presses something of the record that has this text. */
  pressText(text: string): Act[] {
    return this.press(() => this.find(byText(text)), `${text} of ${this.name}`);
  }

  /** The same person with a pointer, for what keys do not reach. */
  withPointer(): Person {
    const device = this.habits.device === "finger" ? "finger" : "mouse";
    return new Person(this.name, { ...this.habits, device });
  }

  /** Presses a text that stands alone, be it in a popup or in the page. */
  pressAlone(text: string): Act[] {
    const find = () => {
      const found = withText(text);
      return found.findLast((node) => node.closest("#qel-ui-static")) ?? found.at(-1);
    };
    return this.withPointer().press(find, text);
  }

  /** Whether the list of choices of some field covers a text. */
  isUnderList(text: string): boolean {
    return withText(text).some((node) => {
      const { left, top, width, height } = node.getBoundingClientRect();
      return !!nodeAt({ x: left + width / 2, y: top + height / 2 }).closest("[role=listbox], table, [role=toolbar]");
    });
  }

  /** Presses a text that may be there or not. */
  pressIfSeen(text: string): Act {
    const [down, up] = this.pressAlone(text);
    const run = async () => {
      if ((await down.run()) !== false) await up.run();
    };
    return { words: `presses ${text}, if it is there`, run };
  }

  /** Has a growing list show more, unless the record is there already. */
  showMore(): Act {
    const { words, run } = this.pressIfSeen(this.habits.language === "de" ? "Weitere" : "More");
    return { words, run: () => (this.row() ? undefined : run()) };
  }

  /** Presses an entry of an open list: a row that says nothing else. */
  pressChoice(text: string): Act[] {
    const find = () => withText(text).findLast((node) => node.closest("li")?.textContent?.trim() === text);
    return this.withPointer().press(find, text);
  }

  /** The list row or table row that shows the record. */
  row(): HTMLElement | undefined {
    return this.find(byText(this.name))?.closest<HTMLElement>("li, tr") ?? undefined;
  }

  findField(selector: string): HTMLElement | undefined {
    return this.find(bySelector(selector));
  }

  /** Presses a part of the record's row. */
  pressInRow(selector: string, what: string, key: string): Act[] {
    const find = () => (this.habits.device === "keys" ? this.row() : this.row()?.querySelector<HTMLElement>(selector));
    return this.press(find, what, 0.5, key);
  }

  /** Drags a part of the record's field as far to the right as the page goes. */
  drag(selector: string): Act[] {
    const person = this.withPointer();
    const pointer = this.habits.hands[this.habits.device === "finger" ? "finger" : "mouse"];
    const end = innerWidth - 1;
    const move = (share: number): Act => ({
      words: `drags it ${share === 1 ? "to the right end" : "on"}`,
      run: () => pointer.move({ x: person.point.x + (end - person.point.x) * share, y: person.point.y }),
    });
    const up = () => pointer.up({ x: end, y: person.point.y });
    const press = person.pressField(selector)[0];
    // The whole way has to be in view.
    const begin = () => {
      this.findField(selector)?.offsetParent?.scrollIntoView({
        block: "nearest",
        inline: "center",
        behavior: "instant",
      });
      return press.run();
    };
    return [{ ...press, run: begin }, move(0.1), move(0.5), move(1), { words: "releases it", run: up }];
  }

  /** Strokes a finger to the right over the record's name. */
  swipe(): Act[] {
    const { finger } = this.habits.hands;
    const hand = new Person(this.name, { ...this.habits, device: "finger" });
    const [down] = hand.press(() => hand.find(byText(this.name)), this.name);
    const at = (distance: number): Point => ({ x: hand.point.x + distance, y: hand.point.y });
    const move = (distance: number): Act => ({ words: "strokes to the right", run: () => finger.move(at(distance)) });
    return [down, move(30), move(90), { words: "releases it", run: () => finger.up(at(90)) }];
  }

  key(key: string, modifiers: KeyboardEventInit = {}): Act {
    const words = `presses ${modifiers.ctrlKey ? "Ctrl+" : ""}${key === " " ? "Space" : key}`;
    return { words, run: () => this.habits.hands.pressKey(key, modifiers) };
  }

  /** Presses a key until the screen looks as wanted, or fails. */
  keyUntil(keys: string[], isDone: () => boolean, what: string): Act {
    const run = async () => {
      for (const key of keys) {
        for (let count = 0; count < 12 && !isDone(); count++) await this.habits.hands.pressKey(key);
      }
      return isDone();
    };
    return { words: `presses ${keys.join(" or ")} until ${what}`, run };
  }

  /** Turns the pages of a carousel until the record's page is there. */
  turnPages(): Act {
    const run = async () => {
      for (let count = 0; count < 12; count++) {
        // Pages of a new width move into their place when that is painted.
        await settle();
        const name = this.find(byText(this.name))?.getBoundingClientRect();
        const frame = document.querySelector("[role=list]:has([data-slide])")?.getBoundingClientRect();
        if (name && frame && name.left >= frame.left && name.right <= frame.right) return;
        document.querySelector<HTMLElement>("[data-slide=next]")?.click();
      }
      return false;
    };
    return { words: `turns the pages to ${this.name}`, run };
  }

  /** Replaces the text of the focused field, letter by letter. */
  type(text: string): Act[] {
    const letters = Array.from(text).map((letter) => ({ ...this.key(letter), words: `types ${letter}` }));
    return [this.key("a", { ctrlKey: true }), ...letters];
  }
}

// What a person does, who knows a record by its name on the screen and a control by its looks.

import type { Point } from "../support/commands";
import { mouse, pressKey } from "./hands";

/** Something that takes a moment, after which the world may have changed. */
export interface Act {
  words: string;
  /** Returns false if what it needs is not to be seen. */
  run(): boolean | void;
}

const isSeen = (node: HTMLElement) => node.checkVisibility({ visibilityProperty: true });

function withText(text: string, root: ParentNode = document): HTMLElement[] {
  const found: HTMLElement[] = [];
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  while (walker.nextNode()) {
    const node = walker.currentNode.parentElement;
    if (walker.currentNode.nodeValue?.trim() === text && node && isSeen(node)) found.push(node);
  }
  return found;
}

type Find = (around: HTMLElement) => HTMLElement | undefined;

const bySelector =
  (selector: string): Find =>
  (around) =>
    [...around.querySelectorAll<HTMLElement>(selector)].find(isSeen);

/** Finds what stands with a name: the closest match around it. */
function findNear(name: string, find: Find): HTMLElement | undefined {
  for (const label of withText(name)) {
    for (let around: HTMLElement | null = label; around; around = around.parentElement) {
      const match = find(around);
      if (match) return match;
    }
  }
  return undefined;
}

function middleOf(node: HTMLElement): Point {
  node.scrollIntoView({ block: "nearest", inline: "nearest", behavior: "instant" });
  const { left, top, width, height } = node.getBoundingClientRect();
  return { x: left + width / 2, y: top + height / 2 };
}

/** At work on one record. */
export class Person {
  private point: Point = { x: 0, y: 0 };

  constructor(
    readonly record: string,
    readonly language: string,
  ) {}

  /** Clicks the record's field. */
  click(selector: string): Act[] {
    return this.press(() => findNear(this.record, bySelector(selector)), `the field of ${this.record}`);
  }

  clickButton(text: string): Act[] {
    return this.press(() => findNear(this.record, (around) => withText(text, around)[0]), `${text} of ${this.record}`);
  }

  clickOption(text: string): Act[] {
    return this.press(() => withText(text).findLast((node) => node.closest("[role=option], [role=listbox] *")), text);
  }

  /** Clicks a text that stands alone. */
  clickText(text: string): Act[] {
    return this.press(() => withText(text)[0], text);
  }

  private press(find: () => HTMLElement | undefined, what: string): Act[] {
    const down = () => {
      const node = find();
      if (!node) return false;
      mouse.down((this.point = middleOf(node)));
    };
    return [
      { words: `presses the mouse on ${what}`, run: down },
      { words: "releases it", run: () => mouse.up(this.point) },
    ];
  }

  key(key: string, modifiers: KeyboardEventInit = {}): Act {
    const words = `presses ${modifiers.ctrlKey ? "Ctrl+" : ""}${modifiers.altKey ? "Alt+" : ""}${key}`;
    return { words, run: () => pressKey(key, modifiers) };
  }

  /** Replaces the text of the focused field, letter by letter. */
  type(text: string): Act[] {
    return [
      this.key("a", { ctrlKey: true }),
      ...Array.from(text).map((letter) => ({ ...this.key(letter), words: `types ${letter}` })),
    ];
  }
}

import { onTestFinished, vi } from "vitest";
import type Control from "../../src/core/Control";
import { getCore } from "../../src/kit/core";
import { log } from "../../src/kit/log";
import { $, type ElementSet } from "../../src/platform/dom";

/** Renders whatever is pending, now. */
export const flush = (): void => getCore().applyChanges();

/** Destroys the object when the test ends. */
export function owned<Owned extends { destroy(): unknown }>(object: Owned): Owned {
  onTestFinished(() => void object.destroy());
  return object;
}

/** Renders a control into a box of its own, styled by `css`; both go when the test ends. */
export function render<Shown extends Control>(control: Shown, css = ""): Shown {
  const box = document.createElement("div");
  box.style.cssText = css;
  document.body.append(box);
  onTestFinished(() => box.remove());
  owned(control).placeAt(box);
  flush();
  return control;
}

/** The text that a user sees in a node, with each run of white space as one blank. */
export const visibleText = (node: HTMLElement | null): string => node!.innerText.replace(/\s+/g, " ").trim();

/** Puts plain markup into a box of its own, which goes when the test ends. */
export function showMarkup(html: string): ElementSet {
  const box = $(`<div>${html}</div>`).appendTo(document.body);
  onTestFinished(() => void box.remove());
  return box;
}

/** Catches what is logged at a level; the returned list holds the messages and grows. */
export function logged(level: "fatal" | "error" | "warning" | "info" | "debug"): string[] {
  const messages: string[] = [];
  vi.spyOn(log, level).mockImplementation((message) => {
    messages.push(String(message));
    return log;
  });
  return messages;
}

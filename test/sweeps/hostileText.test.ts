/*
 * Feeds hostile strings to the text setters of shown controls and their aggregated descendants,
 * then searches the page for elements, attributes or script URLs that grew out of them. The search
 * runs straight after the setters, which may have written to the DOM themselves, and again after
 * an invalidation and a flush, when the values have gone through a rendering. Each string gets a
 * newly shown subject, so the values left by one cannot mask the effect of the next.
 */
import { describe, expect, it } from "vitest";
import type ManagedObject from "../../src/base/ManagedObject";
import { flush, logged } from "../support/stage";
import { SHOWS_MARKUP } from "./exceptions";
import { BARE_CONTROLS, SCENES, show } from "./subjects";

/**
 * The first closes either kind of quote, a textarea and a tag, and leaves two braces open. The
 * second adds an attribute from within a quoted one. The third has a leading space and a tab,
 * which browsers drop when they parse a URL.
 */
const TEXTS = [`"'></textarea><injected x="{a {`, `x" injected="1' injected='1`, " JaVa\tScript:void(0)"];
const URL_ATTRIBUTES = ["href", "action", "formaction"];

function injections(): string[] {
  const followsScript = (node: Element) =>
    [...URL_ATTRIBUTES, ...(node.localName === "iframe" ? ["src"] : [])].some((name) =>
      /^\s*JaVa\s*Script:/.test(node.getAttribute(name) ?? ""),
    );
  return [...document.body.querySelectorAll("*")]
    .filter((node) => node.matches("injected, [injected]") || followsScript(node))
    .map((node) => node.outerHTML.slice(0, 200));
}

/** The setters that may be handed free text: those of text and URI properties, and the tooltip's. */
function textSetters(object: ManagedObject): string[] {
  const metadata = object.getMetadata();
  return Object.entries(metadata.getAllProperties())
    .filter(([, { type }]) => ["string", "any", "qel.ui.core.URI"].includes(type))
    .filter(([name]) => !(`${metadata.getName()}.${name}` in SHOWS_MARKUP))
    .map(([name]) => `set${name[0].toUpperCase()}${name.slice(1)}`)
    .concat("setTooltip" in object ? ["setTooltip"] : []);
}

/** A setter may refuse the text, but must not trip over its braces. */
function offer(object: ManagedObject, setter: string, text: string): void {
  try {
    (object as unknown as Record<string, (value: string) => void>)[setter](text);
  } catch (error) {
    // Any other error counts as a refusal. A setter that the object lacks would surface here too,
    // as a TypeError.
    if (error instanceof TypeError || error instanceof SyntaxError) throw error;
  }
}

function withPublicDescendants(object: ManagedObject): ManagedObject[] {
  // An aggregation may hold an array, a single child or nothing, which the fallback and flatMap
  // even out. Children that are plain strings are dropped, since the recursion needs their
  // metadata.
  const children = Object.keys(object.getMetadata().getAllAggregations())
    .filter((name) => name !== "customData")
    .flatMap((name) => object.getAggregation(name) ?? [])
    .filter((child): child is ManagedObject => typeof child === "object");
  return [object, ...children.flatMap(withPublicDescendants)];
}

/** Some scenes hold hundreds of controls. */
const TIMEOUT_MS = 90_000;

describe("shows hostile text as text, when it is set and after a rendering", () => {
  for (const subject of [...BARE_CONTROLS, ...SCENES]) {
    it(
      subject.name,
      async () => {
        logged("error");
        logged("warning");
        for (const text of TEXTS) {
          const { controls, remove } = await show(subject);
          for (const object of controls.flatMap(withPublicDescendants)) {
            for (const setter of textSetters(object)) offer(object, setter, text);
          }
          expect(injections()).toEqual([]);
          for (const control of controls) control.invalidate();
          flush();
          expect(injections()).toEqual([]);
          remove();
        }
      },
      TIMEOUT_MS,
    );
  }
});

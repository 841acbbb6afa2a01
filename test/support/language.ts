import { onTestFinished } from "vitest";
import { getCore } from "../../src/kit/core";

/** Switches the language until the test ends. */
export function inLanguage(tag: string): void {
  const configuration = getCore().getConfiguration();
  const before = configuration.getLanguage();
  configuration.setLanguage(tag);
  onTestFinished(() => void configuration.setLanguage(before));
}

/*
 * Draws a screen for each seed from 0 to 149, plays them on four workers and notes the first fault
 * of each. The seed in a message leads back to its screen.
 */
import { afterAll, expect, it } from "vitest";
import { openSite } from "../support/site";
import { nameOf } from "./causes";
import { drawScreen } from "./draw";
import { describe } from "./part";
import { playAll } from "./run";

/** How many screens the suite plays. */
const SCREENS = 150;

/** What is still wrong in some of them. */
const FAILING: number[] = [];

const site = await openSite();
afterAll(() => site.close());

it("ordinary screens can be read and used", { timeout: 600_000 }, async () => {
  const seeds = [...Array(SCREENS).keys()].filter((seed) => !FAILING.includes(seed));
  const faults: string[] = [];
  await playAll(site, seeds.map(drawScreen), 4, ({ screen, faults: [first] }) => {
    if (first) faults.push(`${screen.seed}: ${nameOf(first)}\n${describe(screen)}`);
  });
  // Compares the whole list, so a failure shows all faulty screens at once.
  expect(faults).toEqual([]);
});

/*
 * Puts each subject through two identical lives and compares what is held after the second with a
 * snapshot taken between them.
 */
import { describe, expect, it } from "vitest";
import { flush } from "../support/stage";
import { watchForLeaks } from "./leaks";
import { BARE_CONTROLS, SCENES, show, type Subject } from "./subjects";

async function liveAndGo(subject: Subject): Promise<void> {
  const { controls, remove } = await show(subject);
  for (const control of controls) {
    control.invalidate();
    flush();
    control.clone().destroy();
  }
  remove();
}

describe("is rendered, rendered again, cloned and destroyed without leaving anything behind", () => {
  for (const subject of [...BARE_CONTROLS, ...SCENES]) {
    it(subject.name, async () => {
      // The first life makes whatever all instances share.
      await liveAndGo(subject);
      const leaks = watchForLeaks();
      await liveAndGo(subject);
      // Polled, because a timer of up to 500 ms is listed only until it fires; a longer one stays
      // listed even afterwards.
      await expect.poll(leaks).toEqual([]);
    });
  }
});

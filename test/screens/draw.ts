/*
 * Turns a number into a complete screen description: a window size, a direction, a place and the
 * parts in it. The number seeds one pen, which is handed on to the chosen place, so all choices
 * come from a single sequence and their order matters. Whether a screen is rare depends on the
 * number itself and not on the pen, which decides the table the place is taken from.
 */
import type { Screen } from "./part.ts";
import { Pen } from "./pen.ts";
import { PLACE_NAMES, PLACES } from "./places.ts";
import { RARE_PLACES } from "./rare.ts";

/**
 * Sizes are kept together with their device, so a draw can't combine a phone with a desktop's
 * window. With twelve entries in one list, phones come up more often than tablets.
 */
const VIEWS: Pick<Screen, "device" | "width" | "height">[] = [
  ...[
    [320, 568],
    [360, 640],
    [390, 664],
    [414, 736],
    [640, 360],
  ].map(([width, height]) => ({
    device: "phone" as const,
    width,
    height,
  })),
  ...[
    [600, 960],
    [768, 1024],
    [1024, 768],
  ].map(([width, height]) => ({ device: "tablet" as const, width, height })),
  ...[
    [800, 600],
    [1024, 640],
    [1280, 720],
    [1366, 768],
  ].map(([width, height]) => ({
    device: "desktop" as const,
    width,
    height,
  })),
];

/** Every so many screens there is a rare one. */
const RARE_EVERY = 10;

/** Draws an ordinary screen, the same for the same number. */
export function drawScreen(seed: number): Screen {
  const pen = new Pen(`screen ${seed}`);
  const view = pen.pick(VIEWS);
  const rtl = pen.chance(0.2);
  // With 10 this holds for the seeds 9, 19, 29 and so on, so any ten consecutive seeds from 0 up
  // contain exactly one rare screen.
  const isRare = seed % RARE_EVERY === RARE_EVERY - 1;
  const place = pen.pick(isRare ? Object.keys(RARE_PLACES) : PLACE_NAMES);
  // The name has to be looked up in the same table it was picked from. The place draws last, after
  // view and direction.
  return { seed, ...view, rtl, place, ...(isRare ? RARE_PLACES : PLACES)[place](pen) };
}

import { log } from "../../kit/log";

/** What an area asks for. */
export interface SizeRequest {
  size: string;
  minSize: number;
}

/** The sizes of the areas in pixels. An area whose size value is illegal has none. */
export type Sizes = (number | undefined)[];

const SPACE_WARNING =
  "[Splitter] The set sizes and minimal sizes of the splitter contents are bigger than the available space in the UI.";

type Kind = "pixels" | "percent" | "autoWithMinimum" | "auto";

function kindOf({ size, minSize }: SizeRequest): Kind | undefined {
  if (size === "auto") return minSize === 0 ? "auto" : "autoWithMinimum";
  if (size.includes("px") && !Number.isNaN(parseInt(size, 10))) return "pixels";
  if (size.includes("%") && !Number.isNaN(parseFloat(size))) return "percent";
  log.error(`Illegal size value: ${size}`);
  return undefined;
}

/**
 * Computes the areas' sizes: pixels first, then percentages, then "auto", each from the space that the earlier kinds
 * have left.
 */
export function distributeSpace(requests: SizeRequest[], available: number): Sizes {
  const kinds = requests.map(kindOf);
  const count = (kind: Kind) => kinds.filter((candidate) => candidate === kind).length;
  const sizes: Sizes = requests.map(() => undefined);
  let space = available;
  let isOverfull = false;

  function serve(kind: Kind, sizeOf: (request: SizeRequest, space: number) => number): void {
    const offered = space;
    requests.forEach((request, index) => {
      if (kinds[index] === kind) space -= sizes[index] = sizeOf(request, offered);
    });
    isOverfull ||= space < 0;
    space = Math.max(space, 0);
  }

  const [autosWithMinimum, plainAutos] = [count("autoWithMinimum"), count("auto")];
  serve("pixels", ({ size }) => parseInt(size, 10));
  serve("percent", ({ size }, rest) => Math.floor((parseFloat(size) / 100) * rest));
  serve("autoWithMinimum", ({ minSize }, rest) =>
    Math.max(minSize, Math.floor(rest / (autosWithMinimum + plainAutos))),
  );
  serve("auto", (_, rest) => Math.floor(rest / plainAutos));

  if (isOverfull) log.info(SPACE_WARNING);
  return sizes;
}

/** Returns the sizes of two neighbours once the bar between them has moved. At most one of the minimums is enforced. */
export function limitToMinimums(first: number, second: number, firstMin: number, secondMin: number): [number, number] {
  const total = first + second;
  if (first < firstMin) return [firstMin, Math.max(total - firstMin, 0)];
  if (second < secondMin) return [Math.max(total - secondMin, 0), secondMin];
  return [first, second];
}

export function haveSameSizes(some: Sizes, others: Sizes): boolean {
  return some.length === others.length && some.every((size, index) => size === others[index]);
}

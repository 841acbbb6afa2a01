/** Well below the 50 ms from which on people notice that a page does not answer. */
const SLICE_MS = 25;

/** Continues in a new task. Unlike a timer's, it is not put off in a hidden page. */
function nextTask(): Promise<void> {
  return new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => (port1.close(), resolve());
    port2.postMessage(null);
  });
}

/**
 * Cuts long work into slices, between which the page can react and paint:
 *
 * ```ts
 * const slices = new Slices();
 * for (const row of rows) {
 *   write(row);
 *   if (slices.isOver()) await slices.next();
 * }
 * ```
 */
export class Slices {
  private _fEnd = performance.now() + SLICE_MS;

  isOver(): boolean {
    return performance.now() >= this._fEnd;
  }

  async next(): Promise<void> {
    await nextTask();
    this._fEnd = performance.now() + SLICE_MS;
  }
}

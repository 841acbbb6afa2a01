/*
 * Tests the object pool with a class whose `depth` shows whether `init` or `reset` ran last.
 */
import { expect, it } from "vitest";
import ObjectPool from "./ObjectPool";

class Layer {
  depth?: number;

  init(depth: number): void {
    this.depth = depth;
  }

  reset(): void {
    this.depth = undefined;
  }
}

it("lends a returned object out again, to one borrower at a time", () => {
  const pool = new ObjectPool(Layer);
  const layer = pool.borrowObject(1);
  pool.returnObject(layer);
  // If this second return pooled the layer twice, the third borrow would get it too.
  pool.returnObject(layer);
  expect(layer.depth).toBeUndefined();

  expect(pool.borrowObject(2)).toBe(layer);
  expect(pool.borrowObject(3)).not.toBe(layer);
  expect(layer.depth).toBe(2);
});

/*
 * Checks that both deprecated functions still give their results and that each call is logged,
 * even one that throws.
 */
import { expect, it } from "vitest";
import { logged, owned } from "../../../test/support/stage";
import Component from "../../core/component/Component";
import ManagedObject from "../ManagedObject";
import Box from "./fixtures/Box";

it("the deprecated owner functions still work, and each use logs an error", () => {
  const errors = logged("error");
  const owner = owned(new (Component.extend("test.owner.Component", { metadata: {} }))());
  let made: Box | undefined;
  ManagedObject.runWithOwner(() => (made = new Box()), owner);

  expect([made, new Box(), undefined].map(ManagedObject.getOwnerIdFor)).toEqual([owner.getId(), undefined, undefined]);
  expect(() => ManagedObject.runWithOwner(() => {}, {})).toThrow("with a non-suitable owner");
  // The throwing call is logged too, as the report comes before the owner is checked: two runs and
  // three lookups make five entries.
  expect(errors.map((text) => /^\[Deprecated].*ManagedObject\.(\w+)/.exec(text)?.[1]).join(" ")).toBe(
    "runWithOwner getOwnerIdFor getOwnerIdFor getOwnerIdFor runWithOwner",
  );
});

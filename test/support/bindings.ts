import type Binding from "../../src/model/Binding";
import type Context from "../../src/model/Context";

/** Listens to a binding; the returned list holds the reasons of its "change" events and grows. */
export function changesOf(binding: Binding): (string | undefined)[] {
  const reasons: (string | undefined)[] = [];
  binding.attachChange((event) => reasons.push(event.getParameter("reason")));
  return reasons;
}

export function pathsOf(contexts: readonly Context[]): string[] {
  return contexts.map((context) => context.getPath());
}

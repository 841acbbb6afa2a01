/*
 * Clones an input whose suggestions live partly outside it, in a popup and a table. The popup is
 * taken out of the dependents while the input is cloned, and then the children that the table
 * holds are cloned across, with their bindings if wanted.
 */
import type { CloneOptions, LocalIds } from "../../../base/ManagedObject";
import { cloneForwardedChildren } from "../../../base/managed/forwardedClone";
import { copyBinding } from "../../../base/managed/forwarding";
import type Input from "../Input";
import { NAMES_IN_TABLE } from "./forwarding";

/** Runs `cloneInput`. The clone makes a popup of its own, and gets the columns and rows that the table holds. */
export function cloneWithSuggestions<Source extends Input>(
  source: Source,
  cloneInput: () => Source,
  localIds?: LocalIds,
  options?: CloneOptions,
): Source {
  const clone = withoutPopup(source, cloneInput);
  if (!source._oSuggestionTable) return clone;

  const names = [...NAMES_IN_TABLE.keys()];
  cloneForwardedChildren(source, clone, names, localIds, options);
  // Bindings are copied by default; only options with a falsy `cloneBindings` prevent it.
  if (!options || options.cloneBindings) for (const name of names) copyBinding(source, clone, name);
  return clone;
}

function withoutPopup<Result>(input: Input, run: () => Result): Result {
  if (!input._oSuggestionPopup) return run();
  const dependents = input.getDependents();
  // Swapping the array leaves the popup itself untouched. The `finally` below puts the full array
  // back even if cloning throws, or the source would lose track of its popup.
  input.mAggregations.dependents = dependents.filter((dependent) => dependent !== input._oSuggestionPopup);
  try {
    return run();
  } finally {
    input.mAggregations.dependents = dependents;
  }
}

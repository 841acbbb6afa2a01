let depth = 0;

/**
 * Nothing that `change` stores in any property reaches a model. A setter runs this way when its binding is made, moves
 * to another record or repeats its value: nobody has edited anything then, and the bindings of the other properties may
 * still be on the former record.
 */
export function sparingModels(change: () => void): void {
  depth++;
  try {
    change();
  } finally {
    depth--;
  }
}

export const areModelsSpared = (): boolean => depth > 0;

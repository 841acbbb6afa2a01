let areSpared = false;

function runWith<Result>(spared: boolean, work: () => Result): Result {
  const wereSpared = areSpared;
  areSpared = spared;
  try {
    return work();
  } finally {
    areSpared = wereSpared;
  }
}

/**
 * Runs `change` so that nothing it stores in any property reaches a model. A setter runs this way when its binding is
 * made, moves to another record or repeats its value: nobody has edited anything then, and the bindings of the other
 * properties may still be on the former record.
 */
export const sparingModels = (change: () => void): void => runWith(true, change);

let arriving: object | undefined;

/**
 * Runs a setter that gets the value of another record. What it sets in the object's other properties is written as well,
 * once those are on that record too.
 */
export function sparingFormerRecord(object: object, change: () => void): void {
  const former = arriving;
  arriving = object;
  try {
    sparingModels(change);
  } finally {
    arriving = former;
  }
}

export const isArriving = (object: object): boolean => arriving === object;

/** Calls the application's code, such as a listener. What that sets is meant, and is written even amid `sparingModels`. */
export const callApplication = <Result>(call: () => Result): Result => runWith(false, call);

export const areModelsSpared = (): boolean => areSpared;

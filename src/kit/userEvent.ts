/** Returns whether the running code answers what the user has just done, as opposed to a timer or the network. */
export const isAnsweringUser = (): boolean => window.event instanceof UIEvent;

let isStillAnswering = false;

/** Returns whether the running code is an answer to the user, be it at once or in a callback of `stillAnswering`. */
export const isAnswer = (): boolean => isStillAnswering || isAnsweringUser();

/** Returns a callback that is an answer to the user if the running code is one, although it is called later. */
export function stillAnswering(callback: () => void): () => void {
  if (!isAnswer()) return callback;
  return () => {
    const former = isStillAnswering;
    isStillAnswering = true;
    try {
      callback();
    } finally {
      isStillAnswering = former;
    }
  };
}

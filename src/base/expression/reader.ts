let reader: unknown;

/** For whom a text is being read: an object whose setting it is, or whatever names the place in a definition. */
export const currentReader = (): unknown => reader;

/** Runs `read`, whose messages then say where the text stands that cannot be read. */
export function readFor<Result>(owner: unknown, read: () => Result): Result {
  const outer = reader;
  reader = owner;
  try {
    return read();
  } finally {
    reader = outer;
  }
}

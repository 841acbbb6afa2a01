let counter = 0;

/** Returns an id that is unique for the life of the page. */
export function uid(): string {
  return `id-${Date.now()}-${counter++}`;
}

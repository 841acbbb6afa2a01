let counter = 0;

/** An id that is unique for the life of the page. */
export function uid(): string {
  return `id-${Date.now()}-${counter++}`;
}

/** Called whenever markup has been put into the page, also in the middle of a rendering pass. */
export const afterRenderings = new Set<() => void>();

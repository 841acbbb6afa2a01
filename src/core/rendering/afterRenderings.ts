/** Called whenever markup has been put into the page or taken out of it, also in the middle of a rendering pass. */
export const afterRenderings = new Set<() => void>();

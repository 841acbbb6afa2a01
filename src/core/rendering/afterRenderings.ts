/** Called whenever markup has been put into the page or taken out of it, and at the end of each rendering pass. */
export const afterRenderings = new Set<() => void>();

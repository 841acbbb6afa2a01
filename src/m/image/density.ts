/** Returns the density of picture variants that suits the screen: 1, 1.5 or 2. */
export function screenDensity(): number {
  const ratio = window.devicePixelRatio;
  if (ratio > 1.5) return 2;
  return ratio > 1 ? 1.5 : 1;
}

/**
 * Returns the address of a density's variant: "logo@2.png?v=1" for "logo.png?v=1". A source without a file extension
 * stays as it is.
 */
export function variantOf(src: string, density: number): string {
  if (density === 1 || /^(?:data|blob):/i.test(src)) return src;
  const [location] = src.split(/[?#]/, 1);
  const path = location.replace(/^[^/]*\/\/[^/]*/, "");
  if (!/\.\w+$/.test(path)) return src;
  const dot = location.lastIndexOf(".");
  return `${src.slice(0, dot)}@${density}${src.slice(dot)}`;
}

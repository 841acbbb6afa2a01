import type SplitContainer from "./SplitContainer";

export type Styles = Record<string, string>;

const negative = (size: string) => (/^[\d.]/.test(size) ? `-${size}` : `calc(-1 * ${size})`);

/** Returns the styles that place the two areas. A hidden pane waits just outside the edge that it slides in from. */
export function areaStyles(container: SplitContainer): { pane: Styles; canvas: Styles } {
  const size = container.getSecondaryContentSize();
  const shown = container.getShowSecondaryContent();
  const vertical = container.getOrientation() === "Vertical";
  const startEdge = container.bRtl ? "right" : "left";
  const edge = vertical ? "top" : startEdge;
  return {
    pane: { [vertical ? "height" : "width"]: size, [edge]: shown ? "0" : negative(size) },
    canvas: { [edge]: shown && container._moveContent ? size : "0" },
  };
}

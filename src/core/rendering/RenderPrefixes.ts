/** Id prefixes of the nodes that stand in for a control's own node. */
const RenderPrefixes = {
  /** The hidden placeholder of an invisible control. */
  Invisible: "qel-ui-invisible-",
  /** The hidden node that keeps the place of preserved content. */
  Dummy: "qel-ui-dummy-",
} as const;

export default RenderPrefixes;

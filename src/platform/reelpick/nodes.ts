/**
 * Creates a detached element whose content is parsed as markup, not text.
 */
export function createNode(className: string, markup = "", tag = "div"): HTMLElement {
  return Object.assign(document.createElement(tag), { className, innerHTML: markup });
}

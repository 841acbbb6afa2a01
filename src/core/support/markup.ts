type Attributes = Record<string, string | boolean | undefined>;

/** Texts and numbers become text nodes; whatever else is not a node is left out. */
export type Content = Node | string | number | false | null | undefined | readonly Content[];

function toNodes(content: Content): (Node | string)[] {
  if (content instanceof Node) return [content];
  if (typeof content === "string" || typeof content === "number") return [String(content)];
  return content ? content.flatMap(toNodes) : [];
}

/** Replaces what a node holds. The diagnostics page parses no markup, so no text of the inspected page can become any. */
export function fill(node: Element | null | undefined, ...content: Content[]): void {
  node?.replaceChildren(...toNodes(content));
}

export function tag<Name extends keyof HTMLElementTagNameMap>(
  name: Name,
  attributes: Attributes = {},
  ...content: Content[]
): HTMLElementTagNameMap[Name] {
  const node = document.createElement(name);
  for (const [key, value] of Object.entries(attributes)) {
    if (value !== undefined && value !== false) node.setAttribute(key, value === true ? "" : value);
  }
  fill(node, content);
  return node;
}

/** Adds a click handler and returns the node. A link does not navigate. */
export function onClick<Target extends HTMLElement>(node: Target, act: (node: Target) => void): Target {
  node.addEventListener("click", (event) => {
    if (node instanceof HTMLAnchorElement) event.preventDefault();
    act(node);
  });
  return node;
}

export function onChange<Field extends HTMLElement>(field: Field, act: (field: Field) => void): Field {
  field.addEventListener("change", () => act(field));
  return field;
}

export const button = (id: string, text: string) =>
  tag("button", { id, type: "button", class: "qelUiSupportBtn" }, text);

export const link = (id: string | undefined, text: string) =>
  tag("a", { id, href: "#", class: "qelUiSupportLink" }, text);

export const label = (text: string, fieldId?: string) =>
  tag("label", { class: "qelUiSupportLabel", for: fieldId }, text);

export const toolbar = (...content: Content[]) => tag("div", { class: "qelUiSupportToolbar" }, content);

export const option = (text: string, value: string, chosen: string) =>
  tag("option", { value, selected: value === chosen }, text);

const cells = (name: "td" | "th", contents: Content[]) => contents.map((content) => tag(name, {}, content));

export const row = (contents: Content[]) => tag("tr", {}, cells("td", contents));

export const tableHead = (titles: string[]) => tag("thead", {}, tag("tr", { align: "left" }, cells("th", titles)));

/** Makes a table without a head. */
export const table = (rows: Content, className?: string) => tag("table", { class: className }, tag("tbody", {}, rows));

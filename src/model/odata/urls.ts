import { type Encodable, encodeURL } from "../../kit/encoders";
import { isObject } from "../../kit/objects";
import type { BindingParameters } from "../Binding";

export function withoutQuery(url: string): string {
  return url.split("?", 1)[0];
}

/** Appends query options to a URL. They are encoded already, and each may hold several parameters. */
export function withQuery(url: string, options: readonly string[]): string {
  return options.length > 0 ? `${url}?${options.join("&")}` : url;
}

/** Lists the query options of a link that the service gave, except those that the model adds to every request. */
export function optionsOfLink(link: string, modelOptions: readonly string[]): string[] {
  const nameOf = (option: string) => option.split("=", 1)[0];
  const added = modelOptions.flatMap((query) => query.split("&")).map(nameOf);
  const options = link.slice(withoutQuery(link).length + 1).split("&");
  return options.filter((option) => !added.includes(nameOf(option)));
}

/** Splits a service URL into its root, without a trailing slash, and its query. */
export function splitServiceUrl(url: string): { root: string; options: string[] } {
  const root = withoutQuery(url);
  const query = url.slice(root.length + 1);
  return { root: root.replace(/\/$/, ""), options: query ? [query] : [] };
}

/**
 * Writes the query for a binding's `expand`, `select` and `custom`. A custom option that begins with "$" is refused.
 */
export function writeBindingQuery(parameters: BindingParameters | undefined, refuse: (name: string) => void): string {
  const options: string[] = [];
  const add = (name: string, value: unknown) => options.push(`${name}=${encodeURL(value as Encodable)}`);

  for (const [parameter, value] of Object.entries(parameters ?? {})) {
    if ((parameter === "expand" || parameter === "select") && value != null) add(`$${parameter}`, value);
    if (parameter !== "custom" || !isObject(value)) continue;
    for (const [name, customValue] of Object.entries(value)) {
      if (name.startsWith("$")) refuse(name);
      else add(name, customValue);
    }
  }
  return options.join("&");
}

/** Returns the option that asks for a format such as "json". */
export function writeFormat(format: string | undefined): string | undefined {
  return format && `$format=${encodeURIComponent(format)}`;
}

/** Leaves out the options that a binding does not have. */
export function presentOptions(options: readonly (string | false | undefined)[]): string[] {
  return options.flatMap((option) => option || []);
}

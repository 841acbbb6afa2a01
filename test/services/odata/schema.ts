export interface Shape {
  name: string;
  /** The Edm type of each property, or the name of a complex type. */
  properties: Record<string, string>;
  navigations: string[];
}

/** Reads a file of this folder, on the server or inside a page. */
export async function readDocument(name: string): Promise<string> {
  if ("document" in globalThis) return (await fetch(`/files/test/services/odata/${name}`)).text();
  const { readFile } = await import("node:fs/promises");
  return readFile(new URL(name, import.meta.url), "utf8");
}

export const METADATA = await readDocument("metadata.xml");

const matches = (text: string, pattern: RegExp) => Array.from(text.matchAll(pattern), (match) => match.slice(1));

/** The entity types and complex types of a metadata document, by qualified name. */
export function readShapes(metadata: string, namespace: string): Record<string, Shape> {
  const shapes = matches(metadata, /<(EntityType|ComplexType) Name="(\w+)"(.*?)<\/\1>/gs).map(([, name, content]) => {
    const properties = Object.fromEntries(matches(content, /<Property Name="(\w+)" Type="([\w.]+)"/g));
    const navigations = matches(content, /<NavigationProperty Name="(\w+)"/g).flat();
    return { name: `${namespace}.${name}`, properties, navigations };
  });
  return Object.fromEntries(shapes.map((shape) => [shape.name, shape]));
}

export const SHAPES = readShapes(METADATA, "my.shop");

export const SETS: Record<string, Shape> = Object.fromEntries(
  matches(METADATA, /<EntitySet Name="(\w+)" EntityType="([\w.]+)"/g).map(([name, type]) => [name, SHAPES[type]]),
);

/** "Category" for the set "Categories". A navigation property to one entity has that name, and one to many the set's. */
export const singularOf = (set: string) => SETS[set].name.replace("my.shop.", "");

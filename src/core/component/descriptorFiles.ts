import { loadResource } from "../../kit/loadResource";
import { log } from "../../kit/log";
import { getResourceName } from "../../kit/modulePaths";
import { isPlainObject } from "../../kit/objects";
import type { ComponentDeclaration, Descriptor } from "./descriptor";
import { deepMerge } from "./plainData";

/** Turns a class name such as "my.app.Component" into the component name "my.app". */
export const toComponentName = (className: string) => className.replace(/\.\w+$/, "");

/** Loads "component.json" for a class that declares the text `source` in place of its metadata block. */
export function loadDeclaration(source: string, className: string): ComponentDeclaration {
  if (source === "component.json") {
    log.warning(
      `Usage of declaration "metadata: 'component.json'" is deprecated (component ${className}). ` +
        `Use "metadata: 'json'" instead.`,
    );
  } else if (source !== "json") {
    throw new Error(
      `Invalid metadata declaration for component ${className}: "${source}"! ` +
        `Use "metadata: 'json'" to load metadata from component.json.`,
    );
  }
  return loadFile("metadata", "component.json", className);
}

/** Returns a copy of the descriptor that a class declares under `manifest`, or loads it if that is "json". */
export function readManifest(manifest: unknown, className: string): Partial<Descriptor> {
  if (manifest === "json") return loadFile("manifest", "manifest.json", className);
  if (isPlainObject(manifest)) return deepMerge(manifest);
  throw new Error(`Invalid manifest declaration for component ${className}: use "json" or the descriptor itself.`);
}

/** Loads a JSON file of the component. One that cannot be read is logged, and counts as empty. */
function loadFile(subject: "metadata" | "manifest", fileName: string, className: string): Record<string, unknown> {
  const resource = getResourceName(toComponentName(className), `/${fileName}`);
  log.info(`The ${subject} of the component ${className} is loaded from file ${resource}.`);
  try {
    const content = loadResource(resource, { dataType: "json" });
    if (!isPlainObject(content)) throw new TypeError("The file does not hold an object");
    return deepMerge(content);
  } catch (error) {
    log.error(
      `Failed to load component ${subject} from "${resource}" (component ${className})! Reason: ${String(error)}`,
    );
    return {};
  }
}

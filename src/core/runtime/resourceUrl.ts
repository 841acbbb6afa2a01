import { getModulePath } from "../../kit/modulePaths";

/** Returns the URL of a file of a library. Files below "themes/" follow the root that is set for their theme. */
export function resourceUrl(libraryName: string, path: string): string {
  const themed = /^themes\/([^/]+)\/(.*)$/s.exec(path);
  if (themed) return getModulePath(`${libraryName}.themes.${themed[1]}`, "/") + themed[2];
  return getModulePath(libraryName, "/") + path;
}

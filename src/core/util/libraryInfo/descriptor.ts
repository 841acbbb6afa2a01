// Reads the XML of a library's descriptor.

export interface ComponentInfo {
  defaultComponent: string;
  /** `modules` holds dotted names, joined by commas. */
  specialCases?: { component: string; modules: string }[];
}

export interface ThirdPartyEntry {
  displayName: string;
  homepage: string;
  /** `url` leads to the conditions, and `file` to the text that comes with the library. */
  license: { url: string; type: string; file: string };
}

/** Returns the URL that an element of `appData` names. With `resolve="lib"` it is relative to the library's folder. */
export function readUrl(
  descriptor: Document | undefined,
  name: string,
  attribute: string,
  libraryUrl: string,
): string | undefined {
  const element = descriptor?.querySelector(`appData ${name}`);
  const url = element?.getAttribute(attribute);
  if (!element || !url) return undefined;
  return element.getAttribute("resolve") === "lib" ? libraryUrl + url : url;
}

export function readComponents(descriptor: Document): ComponentInfo {
  const components = [...descriptor.querySelectorAll("ownership > component")];
  const defaultComponent = components.findLast((component) => component.childElementCount === 0)?.textContent ?? "";
  const specialCases = components.flatMap((component) => {
    const name = component.querySelector("name");
    const paths = Array.from(component.querySelectorAll("module"), (module) => module.textContent).filter(Boolean);
    return name && paths.length > 0 ? { component: name.textContent, modules: paths.join().replaceAll("/", ".") } : [];
  });
  return specialCases.length > 0 ? { defaultComponent, specialCases } : { defaultComponent };
}

export function readNotices(descriptor: Document, libraryUrl: string): ThirdPartyEntry[] {
  return Array.from(descriptor.querySelectorAll("appData > thirdparty > lib"), (lib) => {
    const ofLicense = (attribute: string) => lib.querySelector("license")?.getAttribute(attribute) ?? "";
    return {
      displayName: lib.getAttribute("displayName") ?? "",
      homepage: lib.getAttribute("homepage") ?? "",
      license: { url: ofLicense("url"), type: ofLicense("type"), file: libraryUrl + ofLicense("file") },
    };
  });
}

import { declareClass, published } from "../../../base/classes";
import BaseObject from "../../../base/Object";
import { ajax, sendRequest } from "../../../kit/http";
import { log } from "../../../kit/log";
import { getModulePath } from "../../../kit/modulePaths";
import { Version } from "../../../kit/version";
import { type ComponentInfo, readComponents, readNotices, readUrl, type ThirdPartyEntry } from "./descriptor";

export interface LibraryMetadata {
  name: string;
  /** The library's folder, with its closing slash. */
  url: string;
  /** The descriptor, if the library has one. */
  data?: Document;
}

export interface LibraryRecord {
  name: string;
  version?: string;
  documentation?: string;
  componentInfo?: ComponentInfo;
}

export interface DocuIndex {
  docu?: object;
  library: string;
  libraryUrl: string;
}

function fetchJson(
  url: string,
  success: (answer: object) => void,
  fail: (status: string, error: string) => void,
): void {
  sendRequest({ url, dataType: "json", success, error: (_request, status, error) => fail(status, error) });
}

/**
 * Returns the release that a version belongs to. A snapshot with an odd minor number belongs to the next minor release.
 */
function releaseOf(text: string): { major: number; minor: number; patch: number; text: string } {
  const version = Version(text);
  const [major, minor, patch] = [version.getMajor(), version.getMinor(), version.getPatch()];
  if (version.getSuffix() !== "-SNAPSHOT") return { major, minor, patch, text };
  return releaseOf((minor % 2 === 1 ? [major, minor + 1, 0] : [major, minor, patch]).join("."));
}

/** Tells documentation tools what the file `.library` in a library's folder declares. Each callback is called once. */
@published
export default class LibraryInfo extends declareClass(BaseObject, "qel.ui.core.util.LibraryInfo") {
  _loadLibraryMetadata(name: string, callback: (metadata: LibraryMetadata) => void): void {
    const url = getModulePath(name, "/");
    ajax<Document>({ url: `${url}.library`, dataType: "xml" }).then(
      (data) => callback({ name, url, data }),
      (error) => {
        log.warning(`failed to load the descriptor of library ${name}`, String(error));
        callback({ name, url });
      },
    );
  }

  /** @internal */
  _getLibraryInfo(name: string, callback: (library: LibraryRecord) => void): void {
    this._loadLibraryMetadata(name, ({ data }) => {
      const textOf = (element: string) => data?.querySelector(`:root > ${element}`)?.textContent;
      const componentInfo = data && this._getLibraryComponentInfo(data);
      callback({ name, version: textOf("version"), documentation: textOf("documentation"), componentInfo });
    });
  }

  /** Passes the list of open-source software that the library contains to the callback. */
  _getThirdPartyInfo(name: string, callback: (notices: { libs: ThirdPartyEntry[] }) => void): void {
    this._loadLibraryMetadata(name, ({ data, url }) => callback({ libs: data ? readNotices(data, url) : [] }));
  }

  _getDocuIndex(name: string, callback: (index: DocuIndex) => void): void {
    this._loadLibraryMetadata(name, ({ data, url: libraryUrl }) => {
      const deliver = (index: object = { docu: {} }) => callback({ ...index, library: name, libraryUrl });
      const url = readUrl(data, "documentation", "indexUrl", libraryUrl);
      if (!url) return deliver();

      fetchJson(url, deliver, (status, error) => {
        log.error(`failed to load library docu from '${url}': ${status}, ${error}`);
        deliver();
      });
    });
  }

  /** Passes a version's release notes to the callback. If there are none, it gets an empty record and no version. */
  _getReleaseNotes(name: string, version: string, callback: (notes: object, version?: string) => void): void {
    this._loadLibraryMetadata(name, ({ data, url: libraryUrl }) => {
      const failure = `failed to load release notes for library ${name}`;
      const template = readUrl(data, "releasenotes", "url", libraryUrl);
      if (!template) {
        if (data) log.warning(failure);
        return callback({});
      }

      const { major, minor, patch, text } = releaseOf(version);
      const url = template.replace("{major}", `${major}`).replace("{minor}", `${minor}`).replace("{patch}", `${patch}`);
      fetchJson(
        url,
        (notes) => callback(notes, text),
        (status, error) => {
          log[status === "parsererror" ? "error" : "warning"](`${failure}: ${error}`);
          callback({});
        },
      );
    });
  }

  _getLibraryComponentInfo(descriptor: Document): ComponentInfo {
    return readComponents(descriptor);
  }

  /**
   * Returns the component that owns a module, according to the first library whose name the module's name begins with.
   */
  _getActualComponent(libraries: Record<string, ComponentInfo | undefined>, moduleName?: string): string | undefined {
    if (!moduleName) return undefined;
    const info = Object.entries(libraries).find(([library]) => library && moduleName.startsWith(library))?.[1];
    const special = info?.specialCases?.findLast(({ modules }) => modules.split(",").includes(moduleName));
    return special?.component ?? info?.defaultComponent;
  }

  _getDefaultComponent(library?: Partial<LibraryRecord>): string | undefined {
    return library?.componentInfo?.defaultComponent;
  }
}

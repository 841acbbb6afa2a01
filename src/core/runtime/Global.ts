import { loadResource } from "../../kit/loadResource";
import { registerModulePath } from "../../kit/modulePaths";
import { getObject } from "../../kit/objects";
import { lazyRequire, namespace } from "./lazyStubs";
import { resourceUrl } from "./resourceUrl";
import { BUILD_INFO, VERSION } from "./version";

export interface LibraryVersion {
  name: string;
  version: string;
}

export interface VersionInfo {
  version: string;
  buildTimestamp: string;
  scmRevision: string;
  libraries: LibraryVersion[];
}

interface OpenAjaxHub {
  registerLibrary(prefix: string, namespaceUri: string, version: string, extraData: object): void;
}

/** Returns the version file of the resource root, or one library's entry in it. Throws when the file cannot be read. */
function getVersionInfo(): VersionInfo;
function getVersionInfo(libraryName: string): LibraryVersion | undefined;
function getVersionInfo(libraryName?: string): VersionInfo | LibraryVersion | undefined {
  const info = (Global.versioninfo ||= loadResource<VersionInfo>("qel-ui-version.json"));
  return libraryName === undefined ? info : info?.libraries.find(({ name }) => name === libraryName);
}

/** Looks the modules of a namespace up beside the page instead of below the resource root. */
function localResources(dottedName: string): void {
  registerModulePath(dottedName, `./${dottedName.replaceAll(".", "/")}`);
}

const members = {
  version: VERSION,
  buildinfo: BUILD_INFO,
  getVersionInfo,
  namespace,
  lazyRequire,
  resource: resourceUrl,
  localResources,
};

getObject<OpenAjaxHub>("OpenAjax.hub")?.registerLibrary("qel", "urn:qel", "0.1", {});

/** The global `qel.ui`, as applications see it. */
const Global: typeof members & { versioninfo?: VersionInfo | null; [member: string]: unknown } = Object.assign(
  namespace("qel.ui"),
  members,
);

export default Global;

/*
 * Turns source paths into the names that the loader knows modules by, and decides which of them
 * are public. describeModule does this from the path alone: the table of exceptions comes first,
 * then the namespace that the folders give, then the file's own name. Listing modules and
 * resolving relative imports both end there, so an import gets the same name as the module it
 * points to. Paths start at the project's root and use forward slashes, since the tables are
 * matched as text.
 */
import path from "node:path";
import { shippedFiles } from "./files.ts";

export interface SourceModule {
  /** From the project's root: "src/m/button/Button.ts". */
  file: string;
  /** What the loader calls it: "qel/m/Button". */
  name: string;
  isPublic: boolean;
}

/** The libraries' source folders and the namespace of each. */
export const LIBRARIES: Record<string, string> = {
  "src/core": "qel/ui/core",
  "src/layout": "qel/ui/layout",
  "src/m": "qel/m",
  "src/suite": "qel/ui/suite",
  "src/unified": "qel/ui/unified",
};

/**
 * namespaceOf stops climbing at these. The last three stay out of LIBRARIES because the build
 * makes a descriptor, themes and a version entry for each folder listed there.
 */
const TOP_FOLDERS: Record<string, string> = {
  ...LIBRARIES,
  "src/base": "qel/ui/base",
  "src/kit": "qel/ui",
  "src/model": "qel/ui/model",
};

/** Folders that are namespaces of their own name. Every other folder only groups. */
const NAMESPACES = new Set([
  "src/core/delegate",
  "src/core/format",
  "src/core/message",
  "src/core/mvc",
  "src/core/plugin",
  "src/core/routing",
  "src/core/search",
  "src/core/support",
  "src/core/support/plugins",
  "src/core/support/trace",
  "src/core/theming",
  "src/core/tmpl",
  "src/core/util",
  "src/core/util/serializer",
  "src/core/util/serializer/delegate",
  "src/core/ws",
  "src/layout/form",
  "src/m/routing",
  "src/model/analytics",
  "src/model/json",
  "src/model/message",
  "src/model/odata",
  "src/model/odata/type",
  "src/model/odata/v2",
  "src/model/resource",
  "src/model/type",
  "src/model/xml",
  "src/unified/calendar",
]);

/** Public modules whose names follow no rule. */
const EXCEPTIONS: Record<string, string> = {
  "src/core/runtime/Global.ts": "qel/ui/Global",
  "src/m/shared/Ios7.ts": "qel/m/ios7",
  "src/model/UnicodeNormalizer.ts": "qel/ui/core/util/UnicodeNormalizer",
  "src/model/analytics/QueryModel.ts": "qel/ui/model/analytics/queryModel",
  "src/model/message/Message.ts": "qel/ui/core/message/Message",
  "src/model/message/MessageParser.ts": "qel/ui/core/message/MessageParser",
  "src/model/message/MessageProcessor.ts": "qel/ui/core/message/MessageProcessor",
  "src/platform/reelpick/DateWheels.ts": "qel/ui/thirdparty/reelpick/js/reelpick-datetime",
  "src/platform/reelpick/Reelpick.ts": "qel/ui/thirdparty/reelpick/js/reelpick-core",
  "src/platform/reelpick/Wheel.ts": "qel/ui/thirdparty/reelpick/js/reelpick-scroller",
  "src/suite/quickView/standIns/Label.ts": "qel/ui/brallow/Label",
  "src/suite/quickView/standIns/Link.ts": "qel/ui/brallow/Link",
  "src/suite/quickView/standIns/MatrixLayout.ts": "qel/ui/brallow/layout/MatrixLayout",
  "src/suite/quickView/standIns/MatrixLayoutCell.ts": "qel/ui/brallow/layout/MatrixLayoutCell",
  "src/suite/quickView/standIns/MatrixLayoutRow.ts": "qel/ui/brallow/layout/MatrixLayoutRow",
  "src/suite/quickView/standIns/QuickView.ts": "qel/ui/vq7/QuickView",
  "src/suite/quickView/standIns/TextView.ts": "qel/ui/brallow/TextView",
};

/** These folders hold plain scripts of the page, not modules. */
const PAGE_SCRIPTS = /^src\/(app|phone)\//;

function namespaceOf(folder: string): string | undefined {
  // Ends the climb for folders outside the top ones, such as src/platform. Without it dirname
  // would reach "." and return that for ever.
  if (folder === "src") return undefined;
  if (folder in TOP_FOLDERS) return TOP_FOLDERS[folder];
  // The outer folders come first, so names grow from the top: "src/core/util/serializer" gives
  // "qel/ui/core", then "qel/ui/core/util", then "qel/ui/core/util/serializer". "src/m/button"
  // only groups and stays "qel/m".
  const outer = namespaceOf(path.posix.dirname(folder));
  return NAMESPACES.has(folder) ? `${outer}/${path.posix.basename(folder)}` : outer;
}

export function describeModule(file: string): SourceModule {
  if (file in EXCEPTIONS) return { file, name: EXCEPTIONS[file], isPublic: true };
  const base = path.posix.basename(file, ".ts");
  const namespace = namespaceOf(path.posix.dirname(file));
  // A capital or the exact name `library` makes a module public, if it has a namespace. Grouping
  // folders vanish from public names, so base names must be unique within a namespace. Internal
  // names keep the whole path: "src/m/button/helper.ts" becomes "qel/internal/m/button/helper".
  return namespace && /^([A-Z]|library$)/.test(base)
    ? { file, name: `${namespace}/${base}`, isPublic: true }
    : { file, name: file.replace(/^src/, "qel/internal").replace(/\.ts$/, ""), isPublic: false };
}

export function isModuleFile(file: string): boolean {
  return /^src\/.*(?<!\.d)\.ts$/.test(file) && !PAGE_SCRIPTS.test(file);
}

export function listModules(): SourceModule[] {
  return shippedFiles("src").filter(isModuleFile).map(describeModule);
}

/** The module name behind an import in `file`. */
export function resolveImport(file: string, specifier: string): string {
  if (!specifier.startsWith(".")) return packageModuleName(specifier);
  // The specifier comes without an extension: "../list/List" in "src/m/button/Button.ts" becomes
  // "src/m/list/List.ts" and so "qel/m/List". Whether the file exists is not checked.
  return describeModule(`${path.posix.join(path.posix.dirname(file), specifier)}.ts`).name;
}

export const PACKAGE_PREFIX = "qel/packages/";

export const packageModuleName = (specifier: string) => PACKAGE_PREFIX + specifier;

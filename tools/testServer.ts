import type { IncomingMessage, ServerResponse } from "node:http";
import path from "node:path";
import type { Duplex } from "node:stream";
import { pathToFileURL } from "node:url";
import { transform } from "@swc/core";
import sirv from "sirv";
import { tsImport } from "tsx/esm/api";
import type { Plugin } from "vite";
import { LANGUAGE } from "./compile.ts";
import { inRoot, isTestFile, readText, ROOT, walk, WWW } from "./files.ts";
import { describeModule, isModuleFile } from "./modules.ts";

/** What a file in test/services/ exports; it answers below /services/<its name>. */
export interface TestService {
  handle?(request: IncomingMessage, response: ServerResponse): void | Promise<void>;
  upgrade?(request: IncomingMessage, socket: Duplex, head: Buffer): void;
}

const NAMED_EXPORT = /^export (?:async )?(?:abstract )?(?:const|let|function\*?|class) ([\w$]+)|^export \{([^}]*)\}/gm;

function exportedNames(source: string): string[] {
  const names = [...source.matchAll(NAMED_EXPORT)].flatMap(([, name, list]) => name ?? list.split(","));
  const values = names.map((name) => name.trim()).filter((name) => name && !name.startsWith("type "));
  return [...new Set(values.map((name) => name.split(" as ").at(-1)!))].sort();
}

/** An ES module that hands on what the framework's loader holds for a source file. */
function loaderProxy(file: string): string {
  const { name, isPublic } = describeModule(file);
  const value = `(await new Promise((done, fail) => qel.ui.require(["${name}"], (...values) => done(values), fail)))[0]`;
  if (isPublic) return `export default ${value};`;
  // A minified module's exports have other names, but the same order.
  return `export const [${exportedNames(readText(file)).join(", ")}] = Object.values(${value});`;
}

function serveFolder(folder: string) {
  const serve = sirv(folder, { dev: true, dotfiles: true });
  return (request: IncomingMessage, response: ServerResponse) => serve(request, response);
}

/**
 * What tests and gallery pages run on. An import of a source file gives the built module, so they are typed and yet
 * exercise what ships. Serves the build at /www/, the project's files untouched at /files/, and the test services.
 */
export function builtFramework(): Plugin {
  const fileOf = (id: string) => path.relative(ROOT, id.split("?")[0]).replaceAll(path.sep, "/");
  const isBuilt = (file: string) => isModuleFile(file) && !isTestFile(file);

  return {
    name: "built-framework",
    enforce: "pre",
    config: () => ({
      oxc: false,
      cacheDir: inRoot(".cache/vite"),
      optimizeDeps: { noDiscovery: true, include: ["axe-core", "fast-check"] },
      server: { watch: null },
    }),
    load: (id) => (isBuilt(fileOf(id)) ? loaderProxy(fileOf(id)) : undefined),
    transform(code, id) {
      const file = fileOf(id);
      return file.endsWith(".ts") && !isBuilt(file) ? transform(code, { ...LANGUAGE, filename: id }) : undefined;
    },
    async configureServer({ middlewares, httpServer }) {
      middlewares.use("/www", serveFolder(WWW));
      middlewares.use("/files", serveFolder(ROOT));
      for (const file of walk("test/services").filter((name) => /^test\/services\/\w+\.ts$/.test(name))) {
        const mount = `/services/${path.basename(file, ".ts")}`;
        const service = (await tsImport(pathToFileURL(inRoot(file)).href, import.meta.url)) as TestService;
        middlewares.use(mount, (request, response, next) => {
          const answer = Promise.resolve(service.handle ? service.handle(request, response) : next());
          // An error covers the page of every running test. A request that was given up needs no answer.
          answer.catch((error) => !request.socket.destroyed && next(error));
        });
        httpServer?.on("upgrade", (request: IncomingMessage, socket: Duplex, head: Buffer) => {
          if (request.url?.startsWith(mount)) service.upgrade?.(request, socket, head);
        });
      }
    },
  };
}

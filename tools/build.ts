// Turns src/ into www/. With --readable the scripts are not minified.
import { rmSync } from "node:fs";
import path from "node:path";
import { buildApp } from "./app.ts";
import { buildScripts } from "./bundles.ts";
import { compileAll } from "./compile.ts";
import { WWW, writeAll } from "./files.ts";
import { buildIconFont } from "./icons.ts";
import { writeLibraryClasses } from "./libraryClasses.ts";
import { buildLocaleData } from "./localeData.ts";
import { listModules } from "./modules.ts";
import { buildDescriptors, buildNotices } from "./notices.ts";
import { buildResources } from "./resources.ts";
import { buildLooseSheets, buildThemes } from "./styles.ts";

/**
 * The flag reaches the framework's modules and the page's scripts; wrapped npm packages are
 * minified either way.
 */
const minify = !process.argv.includes("--readable");
writeLibraryClasses();
const sources = listModules();
const modules = await compileAll(sources, minify);
/**
 * Takes the same compiled modules as buildScripts, so the everyday area in front of the page's
 * script matches the one in the resources.
 */
const app = await buildApp(modules, minify);

/**
 * On a shared path the later builder wins. An error up to here ends the run before the old www/ is
 * removed.
 */
const resources = {
  ...buildScripts(sources, modules),
  ...buildThemes(),
  ...buildLooseSheets(),
  ...buildIconFont(),
  ...buildResources(),
  ...buildDescriptors(),
  ...buildLocaleData(),
};

// With `force`, a first build without a www/ folder passes too.
rmSync(WWW, { recursive: true, force: true });
writeAll(WWW, { ...app, ...buildNotices() });
writeAll(path.join(WWW, "resources"), resources);
// The count includes wrapped packages, and the time runs from the start of the process.
console.log(`Built ${modules.size} modules into www/ in ${process.uptime().toFixed(1)} s`);

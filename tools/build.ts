// Turns src/ into www/. With --readable the scripts are not minified.
import { rmSync } from "node:fs";
import path from "node:path";
import { buildApp } from "./app";
import { buildScripts } from "./bundles";
import { compileAll } from "./compile";
import { WWW, writeAll } from "./files";
import { buildIconFont } from "./icons";
import { buildLocaleData } from "./localeData";
import { listModules } from "./modules";
import { buildDescriptors, buildNotices } from "./notices";
import { buildResources } from "./resources";
import { buildLooseSheets, buildThemes } from "./styles";

const minify = !process.argv.includes("--readable");
const modules = await compileAll(listModules(), minify);
const app = await buildApp(minify);

const resources = {
  ...buildScripts(modules),
  ...buildThemes(),
  ...buildLooseSheets(),
  ...buildIconFont(),
  ...buildResources(),
  ...buildDescriptors(),
  ...buildLocaleData(),
};

rmSync(WWW, { recursive: true, force: true });
writeAll(WWW, { ...app, ...buildNotices() });
writeAll(path.join(WWW, "resources"), resources);
console.log(`Built ${modules.size} modules into www/ in ${process.uptime().toFixed(1)} s`);

// Installs the packages when they are missing or differ from the lock file. Plain JavaScript: nothing else is there yet.
import { execSync } from "node:child_process";
import { existsSync, readFileSync } from "node:fs";

const packagesIn = (file) => (existsSync(file) ? JSON.parse(readFileSync(file, "utf8")).packages : {});
const installed = packagesIn("node_modules/.package-lock.json");
const complete = Object.entries(packagesIn("package-lock.json")).every(
  ([name, { version, optional }]) => !name || optional || installed[name]?.version === version,
);

if (!complete) execSync("npm ci --include=dev --no-audit --no-fund", { stdio: "inherit" });

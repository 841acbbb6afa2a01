// The table in NOTICES.md is the one list of the work of others that ships. All else is made from it.
import { existsSync, readdirSync } from "node:fs";
import { VERSION } from "../src/core/runtime/version.ts";
import { encodeHTML } from "../src/kit/encoders.ts";
import { inRoot, type Output, readText } from "./files.ts";
import { LIBRARIES } from "./modules.ts";

interface Notice {
  title: string;
  homepage: string;
  packageName: string;
  /** Its SPDX identifier. */
  license: string;
}

const TABLE_ROW = /^\| \[(.+?)\]\((.+?)\) \(`(.+?)`.*?\| ([\w.-]+)/gm;

function listNotices(): Notice[] {
  return Array.from(readText("NOTICES.md").matchAll(TABLE_ROW), ([, title, homepage, packageName, license]) => ({
    title,
    homepage,
    packageName,
    license,
  }));
}

/** Reads a licence from its package, or from `tools/licenses/` if the code reaches us inside another package. */
function licenseText({ packageName }: Notice): string {
  const kept = `tools/licenses/${packageName}.txt`;
  if (existsSync(inRoot(kept))) return readText(kept);
  const folder = `node_modules/${packageName}`;
  return readText(`${folder}/${readdirSync(inRoot(folder)).find((name) => /^LICENSE(\.txt)?$/.test(name))}`);
}

const licenseFile = ({ packageName }: Notice) => `licenses/${packageName.replace("@", "").replace("/", "-")}.txt`;

function libElement(notice: Notice): string {
  const { title, homepage, license } = notice;
  return `
      <lib displayName="${encodeHTML(title)}" homepage="${encodeHTML(homepage)}">
        <license type="${license}" url="https://spdx.org/licenses/${license}.html" file="${licenseFile(notice)}"/>
      </lib>`;
}

function descriptor(library: string, notices: Notice[]): string {
  return `<?xml version="1.0" encoding="UTF-8"?>
<library>
  <name>${library}</name>
  <version>${VERSION}</version>
  <appData>
    <thirdparty>${notices.map(libElement).join("")}
    </thirdparty>
  </appData>
</library>
`;
}

/** Each library's `.library` file. The core library's lists the notices, whose licences lie beside it. */
export function buildDescriptors(): Output {
  const output: Output = {};
  for (const namespace of Object.values(LIBRARIES)) {
    const notices = namespace === "qel/ui/core" ? listNotices() : [];
    output[`${namespace}/.library`] = descriptor(namespace.replaceAll("/", "."), notices);
    for (const notice of notices) output[`${namespace}/${licenseFile(notice)}`] = licenseText(notice);
  }
  return output;
}

/** The notices file with the full licences. */
export function buildNotices(): Output {
  const sections = listNotices().map((notice) => `## ${notice.title}\n\n~~~\n${licenseText(notice).trimEnd()}\n~~~\n`);
  return { "NOTICES.md": [readText("NOTICES.md"), ...sections].join("\n") };
}

/*
 * Turns the collected data into the page of technical information, a toolbar over a table with a
 * titled row for each subject. Nearly everything comes from the arguments; just the framework
 * version of the diagnostics window is read here. The controls get ids but no handlers, which
 * `TechInfo` attaches once the page is in place, finding them by the part of the id after the
 * hyphen.
 */
import { isEmptyObject, isPlainObject } from "../../../../kit/objects";
import Global from "../../../runtime/Global";
import { button, type Content, label, link, option, row, table, tag, toolbar } from "../../markup";
import { type TechnicalData, versionFileUrl } from "./technicalData";

const ID = "qelUiSupportTechInfo";
const TRACE_LEVELS = ["low", "medium", "high"];

const buildNote = (time: string, change: string) => ` (built at ${time}, last change ${change})`;

function infoRow(title: string, ...value: Content[]): HTMLElement {
  return tag(
    "tr",
    {},
    tag("td", { align: "right", valign: "top" }, label(title)),
    tag("td", { class: "qelUiSupportTechInfoBorder" }, value),
  );
}

/** The version of the framework that runs the diagnostics window. */
function ownVersion(): Content {
  // If the version information can't be read, the row says so, and the rest of the page is still
  // drawn.
  try {
    const { version, buildTimestamp, scmRevision } = Global.getVersionInfo();
    const attributes = { href: versionFileUrl(), target: "_blank", title: "Open Version Info" };
    return [tag("a", attributes, version), buildNote(buildTimestamp, scmRevision)];
  } catch {
    return "not available";
  }
}

/**
 * Strings and true are shown as they are, arrays and plain objects as JSON, so a list of 1 and 2
 * reads [1,2]. Anything else, such as false, null or a number, gives an empty text.
 */
function valueText(value: unknown): string {
  if (typeof value === "string" || value === true) return String(value);
  return Array.isArray(value) || isPlainObject(value) ? JSON.stringify(value) : "";
}

function keyValueTable(record: object): HTMLElement {
  return table(Object.entries(record).map(([key, value]) => row([label(key), valueText(value)])));
}

/**
 * Names that contain the path of the diagnostics' own modules are left out.
 */
function moduleNames(modules: string[]): Content {
  return modules.map(
    (name, index) =>
      !name.includes("qel.ui.core.support") && [tag("span", {}, name), index < modules.length - 1 && ", "],
  );
}

/**
 * For true and "Refresh" this would give "ON" and a link with the id
 * "qelUiSupportTechInfo-Refresh"; the suffix must equal the one that `TechInfo` binds.
 */
const flag = (on: boolean, suffix: string) => [on ? "ON" : "OFF", link(`${ID}-${suffix}`, "Toggle")];

function traceControls(chosenLevel: string): Content {
  // The level "medium" is shown as "MEDIUM", while the lower-case form is what `TechInfo` holds
  // and passes in as the chosen level.
  const options = TRACE_LEVELS.map((level) => option(level.toUpperCase(), level, chosenLevel));
  const levels = tag("select", { id: `${ID}-logLevelE2ETrace`, class: "qelUiSupportTxtFld" }, options);
  const output = tag("textarea", { id: `${ID}-outputE2ETrace`, rows: "5", readonly: true });
  return [
    label("Trace Level:", levels.id),
    levels,
    button(`${ID}-startE2ETrace`, "Start"),
    tag("div", {}, label("XML Output:", output.id), output),
  ];
}

export function infoPage(data: TechnicalData, traceLevel: string): Content {
  // The row for the available libraries is drawn just if there are some, as their list may be
  // unobtainable. The other records keep their row even when empty.
  const rows = [
    infoRow("QELVantel Version", ownVersion()),
    infoRow("Core Version", data.version, buildNote(data.build, data.change)),
    infoRow("User Agent", data.useragent, !!data.docmode && `, Document Mode '${data.docmode}'`),
    infoRow("Debug Sources", flag(data.debug, "tggleDbgSrc")),
    infoRow("Application", data.appurl),
    infoRow("Configuration (bootstrap)", keyValueTable(data.bootconfig)),
    infoRow("Configuration (computed)", keyValueTable(data.config)),
    !isEmptyObject(data.libraries) && infoRow("Libraries", keyValueTable(data.libraries)),
    infoRow("Loaded Libraries", keyValueTable(data.loadedLibraries)),
    infoRow("Loaded Modules", moduleNames(data.modules)),
    infoRow("URI Parameters", keyValueTable(data.uriparams)),
    infoRow("E2E Trace", traceControls(traceLevel)),
    infoRow("QEL-statistics for oData calls", flag(data.statistics, "tggleStatistics")),
  ];
  return [toolbar(link(`${ID}-Refresh`, "Refresh")), tag("div", { class: "qelUiSupportTechInfoCntnt" }, table(rows))];
}

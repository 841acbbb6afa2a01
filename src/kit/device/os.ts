/*
 * Works out the operating system from the user agent and, failing that, from the platform string.
 * The mobile patterns must run first: an Android browser can report the platform Linux and would
 * otherwise count as a Linux desktop. Whichever parser answers supplies a name and a version text,
 * which detectOs turns into a number and a flag.
 */
import { flagOf, type Flags } from "./flags";
import { deviceLog, Level } from "./logger";

const OS = {
  WINDOWS: "win",
  MACINTOSH: "mac",
  LINUX: "linux",
  IOS: "iOS",
  ANDROID: "Android",
  BLACKBERRY: "bb",
  WINDOWS_PHONE: "winphone",
} as const;

interface ParsedOs {
  name: (typeof OS)[keyof typeof OS];
  versionStr: string;
}

export interface OsRecord extends Partial<ParsedOs>, Flags<typeof OS> {
  /** Major and minor version as one number, or -1. */
  version: number;
  OS: typeof OS;
}

/**
 * Captures the platform, the text up to the first digit, the version there, and the number after a
 * later closing parenthesis.
 */
const MOBILE_PLATFORM = /\(([a-zA-Z ]+);\s(?:[U]?[;]?)([\D]+)((?:[\d._]*))(?:.*[)][^\d]*)([\d.]*)\s/;

function parseMobile(userAgent: string): ParsedOs | undefined {
  // Windows Phone comes first, because it also claims to be Android and iPhone.
  const windowsPhone = /Windows Phone (?:OS )?([\d.]*)/.exec(userAgent);
  if (windowsPhone) return { name: OS.WINDOWS_PHONE, versionStr: windowsPhone[1] };
  if (userAgent.indexOf("(BB10;") > 0) {
    return { name: OS.BLACKBERRY, versionStr: /\sVersion\/([\d.]+)\s/.exec(userAgent)?.[1] ?? "10" };
  }
  // Firefox leaves out the "Linux;" with which other browsers begin.
  const firefoxOnAndroid = /\(Android ?([\d.]*);/.exec(userAgent);
  if (firefoxOnAndroid) return { name: OS.ANDROID, versionStr: firefoxOnAndroid[1] };

  const match = MOBILE_PLATFORM.exec(userAgent);
  if (!match) return undefined;
  const [platform, , system, version, trailingVersion] = match;
  // Turns "7_1" into "7.1", because parseFloat would stop at the underscore and give 7.
  if (/iPhone|iPad|iPod/.test(platform)) return { name: OS.IOS, versionStr: version.replaceAll("_", ".") };
  if (system.includes("Android")) return { name: OS.ANDROID, versionStr: version };
  if (/PlayBook|BlackBerry/.test(platform)) return { name: OS.BLACKBERRY, versionStr: trailingVersion };
  return undefined;
}

function parseDesktop(userAgent: string, platform: string): ParsedOs | undefined {
  if (platform.includes("Win")) return { name: OS.WINDOWS, versionStr: windowsVersion(userAgent) };
  if (platform.includes("Mac")) return { name: OS.MACINTOSH, versionStr: "" };
  if (platform.includes("Linux")) return { name: OS.LINUX, versionStr: "" };
  return undefined;
}

function windowsVersion(userAgent: string): string {
  // "Windows NT 6.3" gives 3 and so "8". "Windows NT 10.0" does not match and gives NaN, which
  // fails both comparisons and leaves the version empty.
  const minor = Number(/windows NT 6.(\d)/i.exec(userAgent)?.[1]);
  if (minor === 1) return "7";
  return minor > 1 ? "8" : "";
}

export function detectOs({ userAgent, platform }: Pick<Navigator, "userAgent" | "platform"> = navigator): OsRecord {
  const os = parseMobile(userAgent) ?? parseDesktop(userAgent, platform);
  if (!os) deviceLog(Level.INFO, "OS detection returned no result");
  // "4.0.3" becomes 4, as parseFloat stops at the second dot. An empty version text becomes -1,
  // not NaN.
  return { ...os, OS, version: os?.versionStr ? parseFloat(os.versionStr) : -1, ...flagOf(OS, os?.name) };
}

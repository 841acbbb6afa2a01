// What the responsive layout makes of the device and of the page's width.

import Device from "../../kit/Device";

/** How many characters of a title a phone shows. */
export const TITLE_LIMITS = { portrait: 50, landscape: 80 };
/** How many attributes and statuses fit beside the title. */
const STATES_BESIDE_TITLE = 3;

function isDesktopInRange(range: "Phone" | "Desktop"): boolean {
  return Device.system.desktop && document.documentElement.classList.contains(`qelUiMedia-Std-${range}`);
}

export function isPhoneLayout(): boolean {
  return Device.system.phone || isDesktopInRange("Phone");
}

export function hasRoomForIcon(): boolean {
  return !(Device.system.phone && Device.orientation.portrait);
}

export function titleLimit(): number {
  if (!Device.system.phone) return Infinity;
  return Device.orientation.portrait ? TITLE_LIMITS.portrait : TITLE_LIMITS.landscape;
}

/** Cuts a title to at most `limit` code units, the ellipsis included, and never through a character. */
export function cutTitle(title: string, limit: number): string {
  if (title.length <= limit) return title;
  return `${title.slice(0, limit - 1).replace(/\p{Surrogate}$/u, "")}…`;
}

export function statesStandBesideTitle(fullScreen: boolean, count: number): boolean {
  return fullScreen && count >= 1 && count <= STATES_BESIDE_TITLE && isDesktopInRange("Desktop");
}

export function countColumns(fullScreen: boolean, count: number): number {
  if (isPhoneLayout() || statesStandBesideTitle(fullScreen, count)) return 1;
  if (!fullScreen) return 2;
  if (isDesktopInRange("Desktop")) return 4;
  return Device.orientation.landscape ? 3 : 2;
}

/** Shares entries among columns in their order. The first columns get what does not divide evenly. */
export function distribute<Entry>(entries: readonly Entry[], columns: number): Entry[][] {
  const rest = [...entries];
  return Array.from({ length: columns }, (_, column) => rest.splice(0, Math.ceil(rest.length / (columns - column))));
}

export const Level = { FATAL: 0, ERROR: 1, WARNING: 2, INFO: 3, DEBUG: 4, TRACE: 5 } as const;
type Level = (typeof Level)[keyof typeof Level];

const CHANNELS = ["error", "error", "warn", "info", "debug", "trace"] as const;

const framePrefix = window.top === window ? "" : `[${location.pathname.split("/").at(-1)}] `;

function pad(value: number, width = 2): string {
  return String(value).padStart(width, "0").slice(-width);
}

/** Prints a line to the console. The device module is installed before the kit's log and so has its own. */
export function deviceLog(level: Level, message = "", component = "DEVICE") {
  const now = new Date();
  const date = `${pad(now.getFullYear(), 4)}-${pad(now.getMonth() + 1)}-${pad(now.getDate())}`;
  const time = `${pad(now.getHours())}:${pad(now.getMinutes())}:${pad(now.getSeconds())}`;
  if (window.console) {
    const channel = CHANNELS[level] in console ? CHANNELS[level] : "log";
    console[channel](`${date} ${time} ${framePrefix}${message} - ${component}`);
  }
  return { time, date, timestamp: now.getTime(), level, message, component };
}

/** Severities, from the most to the least severe. `NONE` is only a threshold: it silences the log. */
const Level = { NONE: -1, FATAL: 0, ERROR: 1, WARNING: 2, INFO: 3, DEBUG: 4, TRACE: 5 } as const;

export type LogLevel = (typeof Level)[keyof typeof Level];
type Severity = Exclude<LogLevel, typeof Level.NONE>;

export interface LogEntry {
  timestamp: number;
  level: Severity;
  message: string;
  details: string;
  component: string;
}

/** Each argument may be any value (an error, a control); the entry holds its text form. */
type LogMethod = (message: unknown, details?: unknown, component?: unknown) => void;

export interface Logger extends Record<"fatal" | "error" | "warning" | "warn" | "info" | "debug" | "trace", LogMethod> {
  /** Whether entries of that level (by default debug entries) are written. Ask before building a costly text. */
  isLoggable: (level?: LogLevel) => boolean;
  getLevel: (component?: string) => LogLevel;
  /** Sets the threshold of one component. Those without a threshold of their own follow the root log's. */
  setLevel: (level: LogLevel, component?: string) => void;
}

const ROOT = "";
const MAX_ENTRIES = 1000;
const CONSOLE_CHANNELS = ["error", "error", "warn", "info", "debug", "debug"] as const;

const thresholds = new Map<string, LogLevel>();
const entries: LogEntry[] = [];

function thresholdOf(component: string): LogLevel {
  return thresholds.get(component) ?? thresholds.get(ROOT) ?? Level.ERROR;
}

/** Returns a value's text without ever throwing, though the value may lack one or fail to produce it. */
function textOf(value: unknown): string {
  try {
    return String(value ?? "");
  } catch {
    return "[unprintable]";
  }
}

const isError = (value: unknown) => value instanceof Error;

function write(level: Severity, message: unknown, details: unknown, source: unknown): void {
  const component = textOf(source);
  if (level > thresholdOf(component)) return;

  const entry = { timestamp: Date.now(), level, message: textOf(message), details: textOf(details), component };
  if (entries.push(entry) > MAX_ENTRIES) entries.shift();

  // An error goes to the console as it is, for its stack. It shows its own text, so the line leaves that out.
  const errors = [message, details].filter(isError);
  const texts = [message, details, component].filter((value) => !isError(value)).map(textOf);
  console[CONSOLE_CHANNELS[level]]("%s", texts.filter(Boolean).join(" - "), ...errors);
}

function createLogger(ownComponent: string): Logger {
  const writer =
    (level: Severity): LogMethod =>
    (message, details, component) =>
      write(level, message, details, component || ownComponent);

  return {
    fatal: writer(Level.FATAL),
    error: writer(Level.ERROR),
    warning: writer(Level.WARNING),
    warn: writer(Level.WARNING),
    info: writer(Level.INFO),
    debug: writer(Level.DEBUG),
    trace: writer(Level.TRACE),
    isLoggable: (level = Level.DEBUG) => level <= thresholdOf(ownComponent),
    getLevel: (component = ownComponent) => thresholdOf(component),
    setLevel: (level, component = ownComponent) => void thresholds.set(component, level),
  };
}

/** The framework's log. It writes errors and worse to the console until `setLevel` asks for more. */
export const log = {
  ...createLogger(ROOT),
  Level,

  /** Returns a logger for one component. `defaultLevel` applies unless the component has a threshold already. */
  getLogger(component: string, defaultLevel?: LogLevel): Logger {
    if (defaultLevel !== undefined && !thresholds.has(component)) thresholds.set(component, defaultLevel);
    return createLogger(component);
  },

  /** Returns the most recent entries, oldest first. */
  getLogEntries(): LogEntry[] {
    return [...entries];
  },
};

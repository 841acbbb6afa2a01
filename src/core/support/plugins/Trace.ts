/*
 * Carries the application's log to the diagnostics window and shows it there as a table. The same
 * class runs on both sides, and isToolPlugin decides which half is active. The application's half
 * polls the log and sends what is new since the last poll, and it carries out requests to set the
 * level or to finish a trace. The tool's half keeps the entries it receives and draws them again
 * whenever entries arrive, the filter changes or the list is cleared.
 */
import { declareClass, published } from "../../../base/classes";
import type Event from "../../../base/Event";
import { log, type LogEntry, type LogLevel } from "../../../kit/log";
import { clearIntervalCall, intervalCall, type TimerId } from "../../../kit/timers";
import { button, fill, label, onChange, onClick, option, row, tableHead, tag, toolbar } from "../markup";
import Plugin from "../Plugin";
import type Support from "../Support";
import { loadedTraceLib, reportTrace } from "./techInfo/traceAccess";

const ID = "qelUiSupportTrace";
const COLUMNS = ["Time", "Level", "Message", "Details", "Component"];
/**
 * Maps a level's number back to its name, for the drop-down list and for the table's cells.
 */
const LEVEL_NAMES = new Map(Object.entries(log.Level).map(([name, level]) => [level, name]));
const POLL_MS = 500;
const MAX_ENTRIES = 1000;

/** Follows the application's log and sets its level. It can also finish an end-to-end trace. */
@published
export default class Trace extends declareClass(Plugin, "qel.ui.core.support.plugins.Trace") {
  private _iPollTimer?: TimerId;
  private _oLastSent?: LogEntry;
  private _aEntries: LogEntry[] = [];

  constructor(stub: Support) {
    super(ID, "Trace", stub);
    if (this.isToolPlugin()) this._listenFor("Entries", "Level");
    else this._listenFor("SetLevel", "FinishE2ETrace");
  }

  override init(stub: Support): void {
    super.init(stub);
    if (this.isToolPlugin()) return this._render();

    // With no last entry remembered, the first poll sends the whole log, so a window that is
    // opened again gets the earlier entries too.
    this._oLastSent = undefined;
    this._oStub.sendEvent(`${ID}Level`, { level: log.getLevel() });
    this._iPollTimer = intervalCall(POLL_MS, this, this._sendNewEntries);
  }

  override exit(stub: Support): void {
    clearIntervalCall(this._iPollTimer);
    super.exit(stub);
  }

  onqelUiSupportTraceSetLevel(event: Event<{ level: LogLevel }>): void {
    log.setLevel(event.getParameter("level"));
  }

  onqelUiSupportTraceFinishE2ETrace(): void {
    loadedTraceLib()?.stop(reportTrace);
  }

  onqelUiSupportTraceLevel(event: Event<{ level: LogLevel }>): void {
    // Setting the value from code fires no change event, so the level is not sent back to the
    // application.
    this.$("level").val(event.getParameter("level"));
  }

  onqelUiSupportTraceEntries(event: Event<{ entries: LogEntry[] }>): void {
    // The oldest entries go first when the list is full: 990 kept entries and 20 new ones make
    // 1010, and the first 10 are dropped.
    this._show([...this._aEntries, ...event.getParameter("entries")].slice(-MAX_ENTRIES));
  }

  private _sendNewEntries(): void {
    const all = log.getLogEntries();
    // The last sent entry is found by identity. If it is at index 2 of 5 entries, those at 3 and 4
    // are sent. If it is no longer in the log, the index is -1 and the slice starts at 0, so the
    // whole log is sent.
    const entries = all.slice(all.findLastIndex((entry) => entry === this._oLastSent) + 1);
    this._oLastSent = all.at(-1);
    if (entries.length > 0) this._oStub.sendEvent(`${ID}Entries`, { entries });
  }

  /** Keeps the entries and shows those that match the filter, the newest first. */
  private _show(entries: LogEntry[]): void {
    this._aEntries = entries;
    const wanted = String(this.$("filter").val()).toLowerCase();
    // The filter looks at the cells as they are displayed, so a time or a level's name can be
    // searched for as well as the message.
    const lines = entries.map(toCells).filter((cells) => cells.join(" ").toLowerCase().includes(wanted));
    fill(this.$("entries")[0], lines.reverse().map(row));
  }

  private _render(): void {
    const options = Array.from(LEVEL_NAMES, ([level, name]) => option(name, String(level), ""));
    // The levels are numbers but an option's value is text, so the change handler below turns the
    // chosen value back into a number.
    const levels = tag("select", { id: `${ID}-level`, class: "qelUiSupportTxtFld" }, options);
    const filter = tag("input", { id: `${ID}-filter`, type: "search", class: "qelUiSupportTxtFld" });
    // Filtering works on the kept entries and needs no request. The Clear button empties this kept
    // list only. The application's log and its last sent entry stay as they are, so cleared
    // entries do not return with the next poll.
    filter.addEventListener("input", () => this._show(this._aEntries));
    const table = tag("table", { width: "100%" }, tableHead(COLUMNS), tag("tbody", { id: `${ID}-entries` }));

    fill(
      this.$()[0],
      toolbar(
        label("Log Level:", levels.id),
        onChange(levels, () => this._oStub.sendEvent(`${ID}SetLevel`, { level: Number(levels.value) })),
        label("Filter:", filter.id),
        filter,
        onClick(button(`${ID}-clear`, "Clear"), () => this._show([])),
        onClick(button(`${ID}-finish`, "Finish E2E Trace"), () => this._oStub.sendEvent(`${ID}FinishE2ETrace`)),
      ),
      tag("div", { class: "qelUiSupportTraceCntnt" }, table),
    );
  }
}

/**
 * The cells must be in the same order as COLUMNS, which supplies the table's head.
 */
function toCells({ timestamp, level, message, details, component }: LogEntry): string[] {
  return [new Date(timestamp).toLocaleTimeString(), LEVEL_NAMES.get(level)!, message, details, component];
}

/*
 * Shows on the diagnostics page what the application has measured. The measurements belong to the
 * application's instance, which sends the list and the active flag when it starts and again on
 * request. The page's instance keeps no copy: its controls send events, and its handlers write
 * what arrives into the table and the checkbox.
 */
import { declareClass, published } from "../../../base/classes";
import type Event from "../../../base/Event";
import { load } from "../../../kit/load";
import { measure, type Measurement } from "../../../kit/measure";
import type DateFormat from "../../format/DateFormat";
import { button, fill, label, onClick, row, tableHead, tag, toolbar } from "../markup";
import Plugin from "../Plugin";
import type Support from "../Support";

const ID = "qelUiSupportPerf";
/**
 * Start and End have to use the same id, since that is what ties the two calls together.
 */
const OWN_MEASUREMENT = `${ID}-perf`;
const COLUMNS = ["ID", "Info", "Start", "End", "Time", "Duration"];

/** Lists the application's measurements, and switches measuring on and off. */
@published
export default class Performance extends declareClass(Plugin, "qel.ui.core.support.plugins.Performance") {
  private readonly _oDateFormat?: DateFormat;

  constructor(stub: Support) {
    super(ID, "Performance", stub);
    if (this.isToolPlugin()) {
      this._listenFor("SetMeasurements", "SetActive");
      // Only the page formats times, so the application's instance does without a formatter. Three
      // milliseconds past nine o'clock reads "09:00:00 + 003".
      this._oDateFormat = load("qel/ui/core/format/DateFormat").getTimeInstance({ pattern: "HH:mm:ss '+' SSS" });
    } else {
      this._listenFor("Refresh", "Clear", "Start", "End", "Activate");
    }
  }

  override init(stub: Support): void {
    super.init(stub);
    if (this.isToolPlugin()) this._render();
    else this._sendData();
  }

  onqelUiSupportPerfRefresh(): void {
    this._sendData();
  }

  onqelUiSupportPerfClear(): void {
    measure.clear();
    // Answers with an empty list right away. The active flag has not changed and is not sent
    // again.
    this._oStub.sendEvent(`${ID}SetMeasurements`, { measurements: [] });
  }

  onqelUiSupportPerfStart(): void {
    measure.start(OWN_MEASUREMENT, "Measurement by support tool");
  }

  onqelUiSupportPerfEnd(): void {
    measure.end(OWN_MEASUREMENT);
  }

  onqelUiSupportPerfActivate(event: Event<{ active: boolean }>): void {
    const active = event.getParameter("active");
    // Acts only on a real change, so a request for the state that already holds leaves the
    // measuring alone.
    if (measure.getActive() !== active) measure.setActive(active);
  }

  /** Lists the measurements. One that is still running has no end. */
  onqelUiSupportPerfSetMeasurements(event: Event<{ measurements: Measurement[] }>): void {
    const clock = (time: number) => this._oDateFormat?.format(new Date(time));
    // With an end of 0 the fourth item is false, which the markup leaves out. The cell itself
    // remains, so time and duration stay under their headings.
    const toRow = ({ id, info, start, end, time, duration }: Measurement) =>
      row([id, info, clock(start), end > 0 && clock(end), time, duration]);
    fill(this.$("tabBody")[0], event.getParameter("measurements").map(toRow));
  }

  /** Shows in the checkbox whether the application is measuring. */
  onqelUiSupportPerfSetActive(event: Event<{ active: boolean }>): void {
    const active = event.getParameter("active");
    // The attribute is only the default of the box. Once the user has clicked it, the property
    // alone changes what it shows, so both are set.
    this.$("active")
      .attr("checked", active ? "checked" : null)
      .prop("checked", active);
  }

  private _sendData(): void {
    const active = measure.getActive();
    // While measuring is off the list is sent empty, whatever was recorded before, and the page's
    // table is emptied with it.
    this._oStub.sendEvent(`${ID}SetMeasurements`, { measurements: active ? measure.getAllMeasurements() : [] });
    this._oStub.sendEvent(`${ID}SetActive`, { active });
  }

  /**
   * Uses ids made of the plugin's id and a suffix, because the handlers find the table body and
   * the checkbox again through $("tabBody") and $("active").
   */
  private _render(): void {
    const box = tag("input", { id: `${ID}-active`, type: "checkbox", class: "qelUiSupportChB" });
    const table = tag(
      "table",
      { id: `${ID}-tab`, width: "100%" },
      tableHead(COLUMNS),
      tag("tbody", { id: `${ID}-tabBody` }),
    );
    // Replaces the former content, so a repeated start does not double the table. When the box's
    // click handler runs, the browser has already switched it, so box.checked is the state that
    // the user wants.
    fill(
      this.$()[0],
      toolbar(
        onClick(button(`${ID}-refresh`, "Refresh"), () => this._oStub.sendEvent(`${ID}Refresh`)),
        onClick(button(`${ID}-clear`, "Clear"), () => this._oStub.sendEvent(`${ID}Clear`)),
        onClick(box, () => this._oStub.sendEvent(`${ID}Activate`, { active: box.checked })),
        label("Active", box.id),
      ),
      tag("div", { class: "qelUiSupportPerfCntnt" }, table),
    );
  }
}

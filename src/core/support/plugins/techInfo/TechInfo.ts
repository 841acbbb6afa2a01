/*
 * Runs on both sides of the diagnostics: the constructor asks `isToolPlugin` and listens either
 * for data and finished traces or for the commands. The window sends a command, the application
 * carries it out, and for all but the trace start it answers with a complete new set of data, from
 * which the window redraws the page. A trace reports its result later through an event of its own.
 */
import { declareClass, published } from "../../../../base/classes";
import type Event from "../../../../base/Event";
import { debug, statistics } from "../../../../kit/debug";
import { load } from "../../../../kit/load";
import { fill, onClick } from "../../markup";
import Plugin from "../../Plugin";
import Support from "../../Support";
import { infoPage } from "./infoPage";
import { collectTechnicalData, type TechnicalData } from "./technicalData";
import { reportTrace } from "./traceAccess";

const ID = "qelUiSupportTechInfo";

function send(name: string, parameters: object = {}): void {
  Support.getStub().sendEvent(ID + name, parameters);
}

const sendData = () => send("Data", { data: collectTechnicalData() });

/** Shows what the application runs with, switches its debug and statistics flags, and starts an end-to-end trace. */
@published
export default class TechInfo extends declareClass(Plugin, "qel.ui.core.support.plugins.TechInfo") {
  // These two are set in the diagnostics window only.
  e2eLogLevel!: string;
  e2eTraceStarted!: boolean;

  constructor(stub: Support) {
    super(ID, "Technical Information", stub);
    if (this.isToolPlugin()) {
      this._listenFor("Data", "FinishedE2ETrace");
      this.e2eLogLevel = "medium";
      this.e2eTraceStarted = false;
    } else {
      this._listenFor("ToggleDebug", "Refresh", "StartE2ETrace", "ToggleStatistics");
    }
  }

  override init(stub: Support): void {
    super.init(stub);
    // The application sends its data unasked at the start; until it arrives the window shows this
    // text.
    if (this.isToolPlugin()) this.$().text("No Information available");
    else sendData();
  }

  onqelUiSupportTechInfoToggleDebug(): void {
    // Without an argument the function reads the flag, with one it sets it. The data is collected
    // afterwards so that the window receives the new state.
    debug(!debug());
    sendData();
  }

  onqelUiSupportTechInfoRefresh(): void {
    sendData();
  }

  onqelUiSupportTechInfoToggleStatistics(): void {
    statistics(!statistics());
    sendData();
  }

  onqelUiSupportTechInfoStartE2ETrace(event: Event<{ level: string }>): void {
    load("qel/ui/core/support/trace/E2eTraceLib").start(event.getParameter("level"), reportTrace);
  }

  onqelUiSupportTechInfoData(event: Event<{ data: TechnicalData }>): void {
    const data = event.getParameter("data");
    data.modules.sort();
    // The page has to be filled first, as the next two calls look up elements that it creates.
    // Each redraw replaces the controls, so they must be bound again. `e2eLogLevel` carries the
    // level of the last start into the new page.
    fill(this.$()[0], infoPage(data, this.e2eLogLevel));
    this._showTrace(data["e2e-trace"].isStarted, "");
    this._bindControls();
    document.title = `QELVantel Diagnostics - ${data.title}`;
  }

  onqelUiSupportTechInfoFinishedE2ETrace(event: Event<{ trace: string }>): void {
    this._showTrace(false, event.getParameter("trace"));
  }

  private _bindControls(): void {
    onClick(this.$("tggleDbgSrc")[0], () => send("ToggleDebug"));
    onClick(this.$("Refresh")[0], () => send("Refresh"));
    onClick(this.$("tggleStatistics")[0], () => send("ToggleStatistics"));
    onClick(this.$("startE2ETrace")[0], () => this._startTrace());
    onClick(this.$("outputE2ETrace")[0] as HTMLTextAreaElement, (output) => {
      output.focus();
      output.select();
    });
  }

  private _startTrace(): void {
    // A click during a running trace does nothing. The flag is set before the event is sent, so a
    // second click can't start another.
    if (this.e2eTraceStarted) return;
    this.e2eLogLevel = String(this.$("logLevelE2ETrace").val());
    this._showTrace(true, "");
    send("StartE2ETrace", { level: this.e2eLogLevel });
  }

  private _showTrace(running: boolean, output: string): void {
    this.e2eTraceStarted = running;
    this.$("startE2ETrace")
      .toggleClass("active", running)
      .text(running ? "Running..." : "Start");
    this.$("outputE2ETrace").val(output);
  }
}

import { declareClass, type EnumValue, published } from "../../base/classes";
import EventProvider from "../../base/EventProvider";
import { load } from "../../kit/load";
import { log } from "../../kit/log";
import { frameArea } from "./panel";
import type Plugin from "./Plugin";
import { pack, unpack } from "./transport";
import { connectToOpener, openTool, relay, SETUP, TEARDOWN, type ToolChannel } from "./windows";

const StubType = { APPLICATION: "APPLICATION", IFRAME: "IFRAME", TOOL: "TOOL" } as const;

export type StubType = EnumValue<typeof StubType>;

const SHARED_PLUGINS = ["TechInfo", "Trace", "ControlTree", "Performance", "MessageTest"] as const;
const APPLICATION_PLUGINS = [...SHARED_PLUGINS, "Selector", "Breakpoint"] as const;
const TOOL_PLUGINS = [...SHARED_PLUGINS, "Debugging"] as const;
const OPEN_PANELS = new Set(["qelUiSupportTechInfo", "qelUiSupportControlTree"]);

let stub: Support | undefined;

/**
 * Exchanges events between an application and its diagnostics window, each of which has one such stub. Shift+Alt+Ctrl+S
 * opens that window, and so does `Support.getStub().openSupportTool()`.
 */
@published
export default class Support extends declareClass(EventProvider, "qel.ui.core.support.Support") {
  static readonly StubType = StubType;

  private readonly _sType: StubType;
  private _oChannel?: ToolChannel;
  private _aPlugins?: Plugin[];

  private readonly _fnClose = () => this.closeSupportTool();
  private readonly _fnReceive = (text: string) => {
    const { eventId, parameters } = unpack(text);
    this.fireEvent(eventId, parameters);
  };

  /** Creates a stub. Applications call `getStub` instead. */
  constructor(type: StubType) {
    super();
    this._sType = type;
    this.attachEvent(SETUP, this._startSupportMode, this);
    this.attachEvent(TEARDOWN, this._fnClose);
  }

  /** Returns the stub of this window. The first call decides its type. */
  static getStub(type: StubType = StubType.APPLICATION): Support {
    if (stub) return stub;
    stub = new Support(type);
    if (type === StubType.TOOL) stub._setUpTool();
    else if (type === StubType.IFRAME) relay();
    return stub;
  }

  getType(): StubType {
    return this._sType;
  }

  /** Fires the event on the stub of the other window, if there is one. Only plain data gets there. */
  sendEvent(eventId: string, parameters?: object): void {
    this._oChannel?.send(pack(eventId, parameters));
  }

  /** Opens the diagnostics window, or brings it to the front. Browsers allow that only in answer to the user. */
  openSupportTool(): void {
    if (this._sType !== StubType.APPLICATION) return;
    if (this._oChannel) return this._oChannel.focus?.();

    this._oChannel = openTool(this._fnReceive);
    if (this._oChannel) window.addEventListener("pagehide", this._fnClose);
    else log.error("The diagnostics window could not be opened. Allow pop-ups for this page.");
  }

  closeSupportTool(): void {
    if (this._sType !== StubType.APPLICATION) return;
    this._endSupportMode();
    window.removeEventListener("pagehide", this._fnClose);
    this._oChannel?.close();
    this._oChannel = undefined;
  }

  /**
   * Builds the diagnostics page and connects it. It announces itself first, so that the application's plugins are
   * listening when their counterparts start asking.
   * @internal
   */
  protected _setUpTool(): void {
    for (const plugin of this._getPlugins()) {
      frameArea(plugin.$()[0], plugin.getTitle(), OPEN_PANELS.has(plugin.getId()));
    }
    this._oChannel = connectToOpener(this._fnReceive);
    this.sendEvent(SETUP);
    this._startSupportMode();
  }

  private _getPlugins(): Plugin[] {
    const names = this._sType === StubType.TOOL ? TOOL_PLUGINS : APPLICATION_PLUGINS;
    return (this._aPlugins ??= names.map((name) => new (load(`qel/ui/core/support/plugins/${name}`))(this)));
  }

  /**
   * Starts the plugins. It ends them first, since a diagnostics window that is reloaded starts the mode a second time.
   */
  private _startSupportMode(): void {
    this._endSupportMode();
    for (const plugin of this._getPlugins()) plugin.init(this);
  }

  private _endSupportMode(): void {
    for (const plugin of this._aPlugins ?? []) if (plugin.isActive()) plugin.exit(this);
  }
}

import { declareClass, type Optional, published } from "../../base/classes";
import type { EventHandler } from "../../base/EventProvider";
import BaseObject from "../../base/Object";
import { byId } from "../../kit/dom";
import { uid } from "../../kit/uid";
import { $, type ElementSet } from "../../platform/dom";
import Support from "./Support";

/**
 * A diagnostics tool, living in the application, in the diagnostics window, or once in each. An event's id is the
 * plugin's id followed by a name, and its handler is the method named "on" followed by that id.
 */
@published
export default abstract class Plugin extends declareClass(BaseObject, "qel.ui.core.support.Plugin", {
  abstract: true,
}) {
  protected readonly _id: string;
  protected readonly _title: string;
  protected readonly _oStub: Support;
  protected readonly _bIsToolPlugin: boolean;
  protected _bActive = false;
  /** The events that the plugin listens for in its window. */
  protected _aEventIds: string[] = [];

  constructor(id: Optional<string>, title: Optional<string>, stub: Support) {
    super();
    this._id = id || uid();
    this._title = title || "";
    this._oStub = stub;
    this._bIsToolPlugin = stub.getType() === Support.StubType.TOOL;
  }

  /** Starts listening for the plugin's events. Runs whenever the diagnostics window opens. */
  init(stub: Support): void {
    for (const [eventId, handler] of this._getHandlers()) stub.attachEvent(eventId, handler, this);
    this._bActive = true;
  }

  exit(stub: Support): void {
    for (const [eventId, handler] of this._getHandlers()) stub.detachEvent(eventId, handler, this);
    this._bActive = false;
  }

  getId(): string {
    return this._id;
  }

  getTitle(): string {
    return this._title;
  }

  /** Tells whether the plugin runs in the diagnostics window rather than in the application. */
  isToolPlugin(): boolean {
    return this._bIsToolPlugin;
  }

  isActive(): boolean {
    return this._bActive;
  }

  /** Returns the plugin's area on the diagnostics page, which it creates if need be; with a suffix, a node in it. */
  $(suffix?: string): ElementSet {
    if (suffix) return byId(`${this._id}-${suffix}`);

    const area = byId(this._id);
    if (area.length > 0) return area;
    const created = $(document.createElement("div")).attr("id", this._id);
    $(".qelUiSupportCntnt").append(created);
    return created;
  }

  /**
   * Sets the events to listen for, given without the id of the plugin.
   * @internal
   */
  protected _listenFor(...names: string[]): void {
    this._aEventIds = names.map((name) => this._id + name);
  }

  private _getHandlers(): [eventId: string, handler: EventHandler][] {
    return this._aEventIds.flatMap((eventId) => {
      const handler: EventHandler | undefined = Reflect.get<object, string>(this, `on${eventId}`);
      return typeof handler === "function" ? [[eventId, handler]] : [];
    });
  }
}

import { declareClass, published } from "./classes";
import type EventProvider from "./EventProvider";
import BaseObject from "./Object";

/** The parameters of an event that nobody declared. */
export type EventParameters = Record<string, unknown>;

/** What a handler receives when an event provider fires. */
@published
export default class Event<out Parameters = EventParameters, out Source = EventProvider> extends declareClass(
  BaseObject,
  "qel.ui.base.Event",
) {
  sId: string;
  oSource: Source;
  mParameters: Parameters;
  bPreventDefault = false;
  bCancelBubble = false;

  constructor(id: string, source: Source, parameters: Parameters) {
    super();
    this.sId = id;
    this.oSource = source;
    this.mParameters = parameters;
  }

  getId(): string {
    return this.sId;
  }

  /** Returns the provider that fired the event, also while it bubbles. */
  getSource(): Source {
    return this.oSource;
  }

  getParameters(): Parameters {
    return this.mParameters;
  }

  getParameter<Name extends keyof Parameters>(name: Name): Parameters[Name] {
    return this.mParameters[name];
  }

  /** Asks the source not to go on with its default action. Only an event fired as preventable heeds it. */
  preventDefault(): void {
    this.bPreventDefault = true;
  }

  /** Ends the bubbling once the listeners of the current provider have run. */
  cancelBubble(): void {
    this.bCancelBubble = true;
  }
}

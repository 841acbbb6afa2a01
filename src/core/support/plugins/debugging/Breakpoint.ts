import { declareClass, published } from "../../../../base/classes";
import type Event from "../../../../base/Event";
import Plugin from "../../Plugin";
import type Support from "../../Support";
import { listClasses, listMethods, type MethodRecord, removeBreakpoints, setBreakpoint } from "./breakpoints";

/** `callback` is the id of the event that carries the answer. */
type Request<More = unknown> = Event<{ className: string; callback: string } & More>;

/** The application's side of the debugging page. Its breakpoints go when the diagnostics window closes. */
@published
export default class Breakpoint extends declareClass(Plugin, "qel.ui.core.support.plugins.Breakpoint") {
  constructor(stub: Support) {
    super("qelUiSupportBreakpoint", "", stub);
    if (this.isToolPlugin()) throw new Error();
    this._listenFor("RequestClasses", "RequestClassMethods", "Change", "RemoveAll");
  }

  override exit(stub: Support): void {
    removeBreakpoints();
    super.exit(stub);
  }

  onqelUiSupportBreakpointRequestClasses(event: Event<{ callback: string }>): void {
    this._oStub.sendEvent(event.getParameter("callback"), { classes: listClasses() });
  }

  onqelUiSupportBreakpointRequestClassMethods(event: Request): void {
    const { className, callback } = event.getParameters();
    this._oStub.sendEvent(callback, { className, methods: listMethods(className) });
  }

  /** Sets or removes a breakpoint, and answers with the methods of the class. */
  onqelUiSupportBreakpointChange(event: Request<{ method: MethodRecord }>): void {
    setBreakpoint(event.getParameter("className"), event.getParameter("method"));
    this.onqelUiSupportBreakpointRequestClassMethods(event);
  }

  onqelUiSupportBreakpointRemoveAll(event: Event<{ className: string }>): void {
    removeBreakpoints(event.getParameter("className"));
  }
}

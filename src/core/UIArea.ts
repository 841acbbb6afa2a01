import { declareClass, isA, published } from "../base/classes";
import ManagedObject from "../base/ManagedObject";
import { getCore } from "../kit/core";
import type { ControlEvent } from "../kit/events";
import { log } from "../kit/log";
import { measure } from "../kit/measure";
import { getUriParameters } from "../kit/uriParameters";
import type Control from "./Control";
import { dispatchToControls, listenAt } from "./control/eventDispatch";
import type Core from "./Core";
import { areaSizes, noteFilledArea } from "./rendering/filledNodes";
import { noteScrollPositions } from "./rendering/keptScroll";
import { discardOutput, findOldNode } from "./rendering/markup";
import { AREA_ATTRIBUTE, STATIC_AREA_ID } from "./rendering/preserveArea";

const debugRendering = getUriParameters().get("qel-ui-xx-debugRendering") === "true";
const renderLog = log.getLogger("qel.ui.Rendering", debugRendering ? log.Level.DEBUG : log.Level.ERROR);

/**
 * Holds the root controls of one DOM node: renders them, collects what has to be rendered again, and hands them the
 * events of the page. It leaves alone whatever else the node contains. Only the core creates UI areas.
 */
@published
export default class UIArea extends declareClass(ManagedObject, "qel.ui.core.UIArea", {
  library: "qel.ui.core",
  aggregations: {
    content: { type: "qel.ui.core.Control", multiple: true, singularName: "content" },
  },
}) {
  /** Tells, with the URL parameter qel-ui-xx-debugRendering=true, who asked for each rendering. */
  static _oRenderLog = renderLog;

  /** Renders a control again at once, where it stands. Nothing happens if it has no place in the page. */
  static rerenderControl(control: Control): void {
    const container = findOldNode(control)?.parentElement;
    if (container) getCore().createRenderManager().render(control, container);
  }

  declare private oCore: Core;
  declare private oRootNode: HTMLElement;
  declare private _fnStopListening?: () => void;
  /** Whether the area as a whole was invalidated. */
  declare private _bInvalidated: boolean;
  /** Root controls that wait for their first rendering here. */
  declare private _oNewcomers: Set<Control>;
  /** Rendered controls that have changed. */
  declare private _oInvalidatedControls: Set<Control>;
  /** The root controls whose DOM this area has put into its node. */
  declare private _oShown: Set<Control>;

  constructor(core: Core, rootNode: HTMLElement) {
    super();
    this.oCore = core;
    this._bInvalidated = false;
    this._oNewcomers = new Set();
    this._oInvalidatedControls = new Set();
    this._oShown = new Set();
    this.setRootNode(rootNode);
  }

  getRootNode(): HTMLElement {
    return this.oRootNode;
  }

  /** Moves the area to a node that has replaced the former one. */
  setRootNode(node: HTMLElement): void {
    if (node === this.oRootNode) return;
    this._leaveRootNode();
    this.oRootNode = node;
    this.sId = node.id;
    node.setAttribute(AREA_ATTRIBUTE, node.id);
    areaSizes.observe(node);
    this._fnStopListening = listenAt(node, (event) => this._handleEvent(event));
    if (this.getContent().length > 0) this.invalidate();
  }

  private _leaveRootNode(): void {
    if (!this._fnStopListening) return;
    this._fnStopListening();
    this.oRootNode.removeAttribute(AREA_ATTRIBUTE);
    areaSizes.unobserve(this.oRootNode);
  }

  override exit(): void {
    this._leaveRootNode();
  }

  getUIArea(): this {
    return this;
  }

  /** Returns whether the root node is in the page. */
  isActive(): boolean {
    return this.oRootNode.isConnected;
  }

  /** Returns the core, to which events go on that bubble up the control tree. */
  override getEventingParent(): Core {
    return this.oCore;
  }

  override addContent(control: Control, suppressInvalidate?: boolean): this {
    return this.addAggregation("content", control, suppressInvalidate);
  }

  override removeContent(control: Control | string | number, suppressInvalidate?: boolean): Control | null {
    return this.removeAggregation<Control>("content", control, suppressInvalidate);
  }

  _handleEvent(event: ControlEvent): void {
    if (this.oCore.isLocked()) return;
    this.oCore.fireControlEvent({ browserEvent: event, uiArea: this });
    dispatchToControls(event);
  }

  /** Asks for the whole content to be rendered in the next pass, unless the `origin` that asks for it gets rendered before. */
  override invalidate(origin?: ManagedObject): void {
    if (isA(origin, "qel.ui.core.Control")) this._oNewcomers.add(origin);
    else this._bInvalidated = true;
    this._requestPass(origin ?? this);
  }

  /** Asks for one rendered control to be rendered again in the next pass. */
  addInvalidatedControl(control: Control): void {
    this._oInvalidatedControls.add(control);
    this._requestPass(control);
  }

  _isInvalidated(control: Control): boolean {
    return this._oInvalidatedControls.has(control);
  }

  private _requestPass(cause: ManagedObject): void {
    if (renderLog.isLoggable()) renderLog.debug(`${cause.toString()} was invalidated`, new Error().stack);
    this.oCore.addInvalidatedUIArea(this);
  }

  /** Takes a control off the lists of pending renderings, however it came to be rendered. */
  _onControlRendered(control: Control): void {
    this._oNewcomers.delete(control);
    this._oInvalidatedControls.delete(control);
  }

  /** Renders what is pending and tells whether there was anything. An area outside the page waits for a later pass. */
  rerender(): boolean {
    const isPending = this._bInvalidated || this._oNewcomers.size + this._oInvalidatedControls.size > 0;
    if (!isPending || !this.isActive()) return false;

    const measurement = `${this.getId()}---rerender`;
    measure.start(measurement, `Rerendering of UI area ${this.getId()}`);
    this._sortOutInvalidatedControls();
    const changed = outermostFirst(this._oInvalidatedControls);
    const rendersAll = this._bInvalidated || this._oNewcomers.size > 0;
    noteScrollPositions([...changed, ...(rendersAll ? this._oShown : [])].map(findOldNode));
    if (rendersAll) this._renderContent();
    for (const control of changed) {
      // A control that was rendered along with an ancestor has left the set. One that an ancestor's rendering has
      // destroyed may have left its id to another node.
      if (this._oInvalidatedControls.delete(control) && !control.bIsDestroyed) UIArea.rerenderControl(control);
    }
    if (rendersAll) noteFilledArea(this.oRootNode);
    measure.end(measurement);
    return true;
  }

  /** Leaves the controls that have moved to their new area. One whose parent no longer shows it needs that parent rendered. */
  private _sortOutInvalidatedControls(): void {
    for (const control of this._oInvalidatedControls) {
      const area = control.getUIArea();
      if (area === this && findOldNode(control)) continue;

      this._oInvalidatedControls.delete(control);
      if (area !== this) {
        area?.addInvalidatedControl(control);
        continue;
      }
      control.bOutput = false;
      if (control.getVisible()) control.getParent()?.invalidate(control);
    }
  }

  private _renderContent(): void {
    // The static area holds open popups, which must not be disturbed when something else comes or goes.
    const isStatic = this.getId() === STATIC_AREA_ID;
    const controls = this.getContent().filter((control) => !isStatic || this._oNewcomers.has(control));
    this._bInvalidated = false;
    this._oNewcomers.clear();

    const rm = this.oCore.createRenderManager();
    for (const control of controls) {
      this._oShown.add(control);
      rm.renderControl(control);
    }
    discardOutput(this._takeDeparted());
    rm.flush(this.oRootNode, true, true);
  }

  /** Forgets the controls that are no longer content, and returns those whose nodes still stand here. */
  private _takeDeparted(): Control[] {
    const departed = [...this._oShown].filter((control) => control.getParent() !== this);
    for (const control of departed) this._oShown.delete(control);
    return departed.filter(
      (control) => !control.bIsDestroyed && findOldNode(control)?.parentElement === this.oRootNode,
    );
  }
}

function outermostFirst(controls: Iterable<Control>): Control[] {
  return Array.from(controls, (control) => ({ control, depth: depthOf(control) }))
    .sort((a, b) => a.depth - b.depth)
    .map(({ control }) => control);
}

function depthOf(object: ManagedObject): number {
  const parent = object.getParent();
  return parent ? depthOf(parent) + 1 : 0;
}

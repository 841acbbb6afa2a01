import { declareClass, isA, type Optional, published } from "../../base/classes";
import Interface from "../../base/Interface";
import BaseObject from "../../base/Object";
import { act } from "../../kit/act";
import { getCore } from "../../kit/core";
import { domById, focus } from "../../kit/dom";
import { encodeHTML } from "../../kit/encoders";
import { load } from "../../kit/load";
import { log } from "../../kit/log";
import { measure } from "../../kit/measure";
import type Control from "../Control";
import { bindBrowserEvents, unbindBrowserEvents } from "../control/browserEvents";
import type CustomData from "../CustomData";
import type Element from "../Element";
import { notify } from "../element/delegates";
import type FocusHandler from "../FocusHandler";
import type Configuration from "../runtime/Configuration";
import { type AccessibilityProperties, collectAccessibilityState } from "./accessibilityState";
import { afterRenderings } from "./afterRenderings";
import { FILLS_PARENT, noteFilledNodes } from "./filledNodes";
import { holdingFocus, isHoldingFocus, restoreFocus } from "./keptFocus";
import { keepingField } from "./keptField";
import { expectScrollLoss, noteScrollPositions, restoreScrollPositions, scrollNewNodes } from "./keptScroll";
import * as markup from "./markup";
import * as preserveArea from "./preserveArea";
import type { ControlRenderer } from "./Renderer";
import RenderPrefixes from "./RenderPrefixes";

export type { AccessibilityProperties, AccessibilityState } from "./accessibilityState";

/** A value that can be written as text. Null and undefined write nothing. */
type Text = string | number | boolean | null | undefined;

/** The classes and styles collected for the tag that is being written. */
class StyleRecord {
  aClasses?: string[] = undefined;
  aStyle?: string[] = undefined;
  /** Those of the control being rendered, until they have been written. */
  aCustomStyleClasses?: string[] = undefined;
}

const WRITER_METHODS = [
  "renderControl",
  "write",
  "writeEscaped",
  "translate",
  "writeAcceleratorKey",
  "writeControlData",
  "writeElementData",
  "writeAttribute",
  "writeAttributeEscaped",
  "addClass",
  "writeClasses",
  "addStyle",
  "writeStyles",
  "writeAccessibilityState",
  "writeIcon",
  "getConfiguration",
  "getHTML",
  "cleanupControlWithoutRendering",
] as const;

const PUBLIC_METHODS = [...WRITER_METHODS, "render", "flush", "destroy"] as const;

/** What the core hands out of a render manager. */
export type RenderFacade = Pick<RenderManager, (typeof PUBLIC_METHODS)[number]>;

/** The part of the render manager that renderers get: they can write, but not put anything into the page. */
export type RenderWriter = Pick<RenderManager, (typeof WRITER_METHODS)[number]>;

/** The render manager whose renderer is running, or has run last. */
let current: RenderManager;

/** Every renderer gets this one writer, because the browser drops the code compiled for an object together with it. */
const writer = createWriter();

function createWriter(): RenderWriter {
  const methods: Record<string, (...args: unknown[]) => unknown> = {};
  for (const name of WRITER_METHODS) {
    methods[name] = (...args) => {
      const result = (current[name] as (typeof methods)[string])(...args);
      return result === current ? writer : result;
    };
  }
  return methods as unknown as RenderWriter;
}

function runFor(manager: RenderManager, render: () => void): void {
  const outer = current ?? manager;
  current = manager;
  try {
    render();
  } finally {
    current = outer;
  }
}

const InvisibleRenderer: ControlRenderer = {
  render(rm, control) {
    const id = RenderPrefixes.Invisible + control.getId();
    rm.write(`<span id="${id}" class="qelUiHiddenPlaceholder" data-qel-ui="${id}"`);
    rm.write(' style="display: none;" aria-hidden="true"></span>');
  },
};

/**
 * Turns controls into HTML text and puts that text into the page, running the rendering hooks and keeping the focus
 * and the scroll positions. Get one from the core's `createRenderManager`.
 */
@published
export default class RenderManager extends declareClass(BaseObject, "qel.ui.core.RenderManager", {
  publicMethods: PUBLIC_METHODS,
}) {
  static preserveContent = preserveArea.preserveContent;
  static findPreservedContent = preserveArea.findPreservedContent;
  static markPreservableContent = preserveArea.markPreservableContent;
  static isPreservedContent = preserveArea.isPreservedContent;
  static getPreserveAreaRef = preserveArea.getPreserveAreaRef;
  static markInlineTemplate = markup.markInlineTemplate;
  static isInlineTemplate = markup.isInlineTemplate;

  static getRenderer(control: Control): ControlRenderer | undefined {
    return control.getMetadata().getRenderer();
  }

  /** Makes the browser lay a node out again. */
  static forceRepaint(nodeOrId: Optional<HTMLElement | string>): void {
    const node = typeof nodeOrId === "string" ? domById(nodeOrId) : nodeOrId;
    if (!node) return;
    log.debug(`forcing a repaint for ${node.id || node.toString()}`);

    const { activeElement } = document;
    const { display } = node.style;
    node.style.display = "none";
    node.getBoundingClientRect();
    node.style.display = display;
    if (document.activeElement !== activeElement) focus(activeElement as HTMLElement | null);
  }

  /** Given by the core. Without it a flush cannot restore the focus, and warns of that. */
  oFocusHandler?: FocusHandler;
  private readonly _oFacade = new Interface(this, PUBLIC_METHODS);
  private _sMarkup = "";
  /** How many texts were written, empty ones too. */
  private _iTexts = 0;
  /** In the order in which their rendering finished: children before their parents. */
  private aRenderedControls: Control[] = [];
  /** The ids of the controls whose renderers are running, the innermost first. */
  private readonly aRenderStack: string[] = [];
  /** One record for what is written outside any control, and one for each running renderer. */
  private aStyleStack: StyleRecord[] = [new StyleRecord()];
  /** True while a rendering hook runs. */
  private _bLocked = false;

  override getInterface(): Interface {
    return this._oFacade;
  }

  /** Writes markup as it is. */
  write(...pieces: Text[]): this {
    for (const piece of pieces) this._append(piece ?? "");
    return this;
  }

  private _append(text: Text): void {
    this._sMarkup += text;
    this._iTexts++;
  }

  /** Writes a text so that it shows literally. With `lineBreaks`, each line feed becomes a `<br>`. */
  writeEscaped(text: Text, lineBreaks?: boolean): this {
    const encoded = encodeHTML(text);
    this._append(lineBreaks ? encoded.replaceAll("&#xa;", "<br>") : encoded);
    return this;
  }

  /** Writes the value as it is; outside text needs `writeAttributeEscaped`. */
  writeAttribute(name: string, value: Text): this {
    this._append(` ${name}="${value ?? ""}"`);
    return this;
  }

  writeAttributeEscaped(name: string, value: Text): this {
    return this.writeAttribute(name, encodeHTML(value));
  }

  /** Collects a class for the next `writeClasses`. An empty name is ignored. */
  addClass(name: Optional<string | false>): this {
    if (name) (this._topRecord().aClasses ??= []).push(name);
    return this;
  }

  /**
   * Writes the collected classes. The first call for a control adds its custom style classes; pass an element to add
   * that one's instead, or false to drop them.
   */
  writeClasses(owner?: Element | false): this {
    const record = this._topRecord();
    const added = record.aClasses ?? [];
    const custom = owner === false ? undefined : (owner ?? record).aCustomStyleClasses;
    const classes = custom ? added.concat(custom) : added;
    record.aClasses = undefined;
    if (!owner) record.aCustomStyleClasses = undefined;
    if (classes.length === 0 && owner !== false) return this;

    const names = classes.length > 1 ? classes.sort().filter((name, i) => name !== classes[i + 1]) : classes;
    this._append(` class="${escapeQuotes(names.join(" "))}" `);
    return this;
  }

  /** Collects a declaration for the next `writeStyles`. Null and undefined are ignored. */
  addStyle(name: string, value: Optional<string | number>): this {
    if (value != null) (this._topRecord().aStyle ??= []).push(`${name}:${value}`);
    return this;
  }

  /** Writes the collected declarations as the `style` attribute, if there are any. */
  writeStyles(): this {
    const record = this._topRecord();
    if (!record.aStyle) return this;
    this._append(` style="${escapeQuotes(record.aStyle.join(";"))}" `);
    record.aStyle = undefined;
    return this;
  }

  private _topRecord(): StyleRecord {
    return this.aStyleStack[this.aStyleStack.length - 1];
  }

  /** Writes the attributes that tie the open tag to its control. Belongs on the root of every control. */
  writeControlData(control: Control): this {
    return this.writeElementData(control);
  }

  /** Writes the id of an element, and those of its custom data that are meant for the DOM. */
  writeElementData(element: Element): this {
    const id = element.getId();
    if (id) this._append(` id="${id}" data-qel-ui="${id}"`);
    for (const entry of element._peekAggregation<CustomData>("customData")) {
      const attribute = entry._checkWriteToDom(element);
      if (attribute) this.writeAttributeEscaped(attribute.key, attribute.value);
    }
    return this;
  }

  /** Writes `role` and the ARIA states: those that follow from the element's settings, overlaid with `properties`. */
  writeAccessibilityState(element: Optional<Element>, properties?: AccessibilityProperties | null): this;
  writeAccessibilityState(properties: AccessibilityProperties): this;
  writeAccessibilityState(
    subject: Optional<Element | AccessibilityProperties>,
    properties?: AccessibilityProperties | null,
  ): this {
    if (!this.getConfiguration().getAccessibility()) return this;

    const state = isA(subject, "qel.ui.core.Element")
      ? collectAccessibilityState(subject, properties)
      : collectAccessibilityState(null, properties ?? subject);
    for (const name in state) {
      const value = state[name];
      if ((value ?? "") !== "") this.writeAttributeEscaped(name === "role" ? name : `aria-${name}`, value);
    }
    return this;
  }

  /** Writes a whole element: a glyph of the icon font for an icon URI, an image for any other. */
  writeIcon(uri: string, classes?: string | string[] | null, attributes?: Record<string, Text> | null): this {
    const IconPool = load("qel/ui/core/IconPool");
    const names = [classes ?? []].flat();
    if (!IconPool.isIconURI(uri)) {
      const image = { role: "presentation", alt: "", src: uri, ...attributes };
      return this._openTag("img", names)._writeAttributes(image).write("/>");
    }

    const icon = IconPool.getIconInfo(uri);
    if (!icon) {
      log.error(`An unregistered icon: ${uri} is used in qel.ui.core.RenderManager's writeIcon method.`);
      return this;
    }
    names.push("qelUiIcon");
    if (!icon.suppressMirroring) names.push("qelUiIconMirrorInRTL");
    const glyph = { ...attributes, "data-qel-ui-icon-content": icon.content, role: "img", "aria-label": icon.name };
    this._openTag("span", names).write(`style="font-family: ${escapeQuotes(icon.fontFamily)};" `);
    return this._writeAttributes(glyph).write("></span>");
  }

  private _openTag(name: string, classes: string[]): this {
    return this.write(`<${name} `, classes.length > 0 ? `class="${escapeQuotes(classes.join(" "))}" ` : "");
  }

  private _writeAttributes(attributes: Record<string, Text>): this {
    for (const [name, value] of Object.entries(attributes)) this.writeAttributeEscaped(name, value);
    return this;
  }

  /** Does nothing; kept for renderers that call it. */
  translate(_key: string): void {}

  /** Does nothing; kept for renderers that call it. */
  writeAcceleratorKey(): this {
    return this;
  }

  getConfiguration(): Configuration {
    return getCore().getConfiguration();
  }

  /** Runs a control's before-rendering hooks and its renderer. The markup stays in the buffer until it is flushed. */
  renderControl(control: Optional<Control>): void {
    if (!control) return;

    const { aRenderStack: ids, aStyleStack: records } = this;
    const endMeasurement = measure.getActive() && measureRendering(control, ids.at(0));
    ids.unshift(control.getId());
    records.push(new StyleRecord());
    try {
      if (ids.length > 1) this._runRenderer(control);
      else holdingFocus(() => this._runRenderer(control));
    } finally {
      ids.shift();
      records.pop();
      if (endMeasurement) endMeasurement();
    }
  }

  private _runRenderer(control: Control): void {
    const textsBefore = this._iTexts;
    this._runBeforeRendering(control);
    unbindBrowserEvents(control);
    this._topRecord().aCustomStyleClasses = control.aCustomStyleClasses;

    const hidden = !control.getVisible() && !control.getMetadata().rendersInvisibleState();
    const renderer = hidden ? InvisibleRenderer : RenderManager.getRenderer(control);
    if (typeof renderer?.render !== "function") {
      const name = control.getMetadata().getRendererName();
      throw new Error(
        `${control.toString()} has no renderer${name ? `: the global '${name}' has no function render` : ""}`,
      );
    }
    runFor(this, () => renderer.render(writer, control));

    this.aRenderedControls.push(control);
    control.getUIArea()?._onControlRendered(control);
    control.bOutput = hidden ? "invisible" : this._iTexts > textsBefore;
  }

  private _runBeforeRendering(control: Control): void {
    const wasLocked = this._bLocked;
    this._bLocked = true;
    try {
      notify(control, "BeforeRendering");
    } finally {
      this._bLocked = wasLocked;
    }
  }

  /** Returns a control's markup as text. The control counts as rendered: the next flush runs its after-rendering hooks. */
  getHTML(control: Control): string {
    const outerBuffer = this._sMarkup;
    this._sMarkup = "";
    try {
      this.renderControl(control);
      return this._sMarkup;
    } finally {
      this._sMarkup = outerBuffer;
    }
  }

  /** Lets a child that is left out this time release its old DOM. Its next change renders its parent. */
  cleanupControlWithoutRendering(control: Optional<Control>): void {
    if (!control?.getDomRef()) return;
    this._runBeforeRendering(control);
    control.bOutput = false;
  }

  /** Puts the buffer into `target`, by default in place of its content, and removes the controls' old nodes. */
  flush(target: HTMLElement, doNotPreserve?: boolean, position?: markup.InsertPosition): void {
    if (this._refusedInRenderer("flush")) return;

    const where = position ?? false;
    if (where === false && target.firstChild) noteScrollPositions([target]);
    this._putIntoPage((html, controls) => {
      if (!doNotPreserve && where === false) preserveArea.preserveContent(target);
      markup.insertMarkup(controls, html, target, where);
    });
  }

  /** Renders one control in place of its old node in `target`, or else at the end of `target`. */
  render(control: Control, target: HTMLElement): void {
    if (this._bLocked) {
      log.error("Render must not be called within Before or After Rendering Phase. Call ignored.");
      return;
    }
    if (this._refusedInRenderer("render")) return;

    this._sMarkup = "";
    noteScrollPositions([markup.findOldNode(control)]);
    this.renderControl(control);
    this._putIntoPage((html, controls) => markup.replaceMarkup(control, controls, html, target));
  }

  /** Drops whatever has not been flushed, without running any hooks. The render manager can be used again. */
  override destroy(): void {
    this._sMarkup = "";
    this.aRenderedControls = [];
    this.aStyleStack = [new StyleRecord()];
  }

  private _refusedInRenderer(method: string): boolean {
    const refused = this.aRenderStack.length > 0;
    if (refused) log.info(`Method '${method}' must not be called from inside a renderer. Call ignored.`);
    return refused;
  }

  private _putIntoPage(insert: (html: string, controls: Control[]) => void): void {
    const html = this._sMarkup;
    const controls = this.aRenderedControls;
    this.destroy();

    // A flush from inside a hook fills in what the enclosing rendering has left empty.
    const isNested = isHoldingFocus();
    if (isNested) expectScrollLoss();
    const focused = document.activeElement;
    try {
      holdingFocus(() => {
        const field = keepingField(() => insert(html, controls));
        // The last one holds the others, and may be what has filled its parent until now.
        const concerned = html.includes(FILLS_PARENT) ? controls : controls.slice(-1);
        for (const control of concerned) noteFilledNodes(markup.findOldNode(control));
        scrollNewNodes();
        this._runAfterRendering(controls);
        // It has never lost the focus, but the markup around it has yet to learn of that.
        if (field && field === document.activeElement)
          field.dispatchEvent(new FocusEvent("focusin", { bubbles: true }));
      });
      if (!isNested) this._restoreFocus(focused);
    } finally {
      // A rendering pass does this once, at its end.
      if (!isNested && !getCore()._bRendering) restoreScrollPositions();
    }
    for (const control of controls) bindBrowserEvents(control);
    for (const listener of afterRenderings) listener();
    act.refresh();
  }

  private _runAfterRendering(controls: Control[]): void {
    const wasLocked = this._bLocked;
    this._bLocked = true;
    for (const control of controls) control._qelui_bInAfterRenderingPhase = true;
    try {
      for (const control of controls) {
        if (control.bOutput === true && !control.bIsDestroyed) notifyAfterRendering(control);
      }
    } finally {
      for (const control of controls) control._qelui_bInAfterRenderingPhase = undefined;
      this._bLocked = wasLocked;
    }
  }

  private _restoreFocus(focusedBefore: globalThis.Element | null): void {
    // Before the core's initialisation nothing has had the focus.
    if (!this.oFocusHandler) return;
    try {
      restoreFocus(this.oFocusHandler, focusedBefore);
    } catch (error) {
      log.warning(`Problems while restore focus after rendering: ${String(error)}`);
    }
  }
}

/** Keeps a value inside its attribute. Nothing else is encoded, because some callers have done that already. */
function escapeQuotes(value: string): string {
  return value.includes('"') ? value.replaceAll('"', "&quot;") : value;
}

function notifyAfterRendering(control: Control): void {
  const measurement = measure.getActive() && `${control.getId()}---AfterRendering`;
  if (measurement) measure.start(measurement, `AfterRendering of ${control.getMetadata().getName()}`);
  notify(control, "AfterRendering");
  if (measurement) measure.end(measurement);
}

/** Stops the clock of the enclosing rendering and starts the control's own. The result switches back. */
function measureRendering(control: Control, enclosingId: string | undefined): () => void {
  const own = `${control.getId()}---renderControl`;
  const outer = enclosingId ? `${enclosingId}---renderControl` : `${control.getUIArea()?.getId()}---rerender`;
  measure.pause(outer);
  measure.start(own, `Rendering of ${control.getMetadata().getName()}`);
  return () => {
    measure.end(own);
    measure.resume(outer);
  };
}

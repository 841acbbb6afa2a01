import ManagedObjectMetadata from "../base/ManagedObjectMetadata";
import type { CompleteClassInfo } from "../base/Metadata";
import { findCore } from "../kit/core";
import { requireAsync, requireModule } from "../kit/modules";
import { getObject, setObject } from "../kit/objects";
import Renderer, { type ControlRenderer } from "./rendering/Renderer";

/** A renderer's dotted name, its `render` function, or members that extend the parent class's renderer. "" for none. */
type RendererDeclaration = string | ControlRenderer["render"] | object | null | undefined;

/** The metadata of elements and controls. It finds the renderer of a class. */
export default class ElementMetadata extends ManagedObjectMetadata {
  private _sRendererName?: string;
  private _oRenderer?: ControlRenderer;
  private _sVisibility!: string;
  private _bHasDesignTime!: boolean;
  private _oDesignTime?: object;

  override applySettings(classInfo: CompleteClassInfo): void {
    const { visibility = "public", designTime } = classInfo.metadata;
    this._sVisibility = visibility;
    this._bHasDesignTime = Boolean(designTime);
    if (designTime && typeof designTime === "object") this._oDesignTime = designTime;

    const { renderer, ...withoutRenderer } = classInfo;
    super.applySettings(withoutRenderer);

    this._sRendererName = `${this.getName()}Renderer`;
    if (Object.hasOwn(classInfo, "renderer"))
      this._declareRenderer(renderer as RendererDeclaration, this._sRendererName);
  }

  private _declareRenderer(renderer: RendererDeclaration, defaultName: string): void {
    if (!renderer || typeof renderer === "string") {
      this._sRendererName = renderer || undefined;
      return;
    }
    const parent = this.getParent();
    const base = (parent instanceof ElementMetadata && parent.getRenderer()) || Renderer;
    setObject(defaultName, Renderer.extend(base, typeof renderer === "function" ? { render: renderer } : renderer));
  }

  override afterApplySettings(): void {
    super.afterApplySettings();
    this.register(this);
  }

  register(metadata: ElementMetadata): void {
    findCore()?.registerElementClass(metadata);
  }

  getElementName(): string {
    return this.getName();
  }

  getRendererName(): string | undefined {
    return this._sRendererName;
  }

  /** Returns the renderer of the class. Its module is loaded on first use. */
  getRenderer(): ControlRenderer | undefined {
    const name = this._sRendererName;
    if (name && !this._oRenderer) {
      if (!getObject(name)) requireModule(name);
      this._oRenderer = getObject<ControlRenderer>(name);
    }
    return this._oRenderer;
  }

  /** Returns whether the class declares `visible` anew, and so wants its renderer called for invisible controls too. */
  rendersInvisibleState(): boolean {
    if (Object.hasOwn(this.getProperties(), "visible")) return this.getName() !== "qel.ui.core.Control";
    const parent = this.getParent();
    return parent instanceof ElementMetadata && parent.rendersInvisibleState();
  }

  isHidden(): boolean {
    return this._sVisibility === "hidden";
  }

  /**
   * Loads the design-time data: from the metadata block, or from the module named after the class plus ".designtime".
   */
  loadDesignTime(): Promise<object | undefined> {
    if (this._oDesignTime || !this._bHasDesignTime) return Promise.resolve(this._oDesignTime);
    const path = `${this.getName().replaceAll(".", "/")}.designtime`;
    return new Promise<object>((resolve, reject) => void requireAsync([path], resolve, reject)).then(
      (data) => (this._oDesignTime = data),
    );
  }
}

import { declareClass, published } from "../../base/classes";
import ManagedObject from "../../base/ManagedObject";
import { declare, requireModule } from "../../kit/modules";
import { setObject } from "../../kit/objects";
import type Control from "../Control";
import { undoOnFailure } from "../declarative/building";
import type Controller from "./Controller";
import View, { type ViewSettings } from "./View";

/** The members of a script view. They are copied onto each view and override those of the class. */
export interface JSViewDefinition {
  createContent(this: JSView, controller: Controller | undefined): Control | Control[] | undefined;
  getControllerName?(): string | undefined;
  getAutoPrefixId?(): boolean;
  [member: string]: unknown;
}

const definitions = new Map<string | undefined, JSViewDefinition>();

/** A view whose content is made by code, defined under a name with `qel.ui.jsview(name, definition)`. */
@published
export default class JSView extends declareClass(View, "qel.ui.core.mvc.JSView", { library: "qel.ui.core" }) {
  declare createContent?: JSViewDefinition["createContent"];

  override initViewSettings({ viewName }: ViewSettings): void {
    if (viewName && !definitions.has(viewName)) requireModule({ modName: viewName, type: "view" });
    Object.assign(this, definitions.get(viewName));
    if (!this.createContent) throw new Error(`The script view ${viewName} is not defined, or lacks createContent.`);
  }

  override onControllerConnected(controller: Controller | undefined): void {
    const addContent = () => this.applySettings({ content: this.createContent?.(controller) });
    ManagedObject.runWithPreprocessors(() => undoOnFailure(addContent, this), {
      id: this.getAutoPrefixId() ? (id) => this.createId(id) : undefined,
      settings: this._fnSettingsPreprocessor,
    });
  }

  /** Tells whether the ids given in `createContent` are local to the view. Override it to return true. */
  getAutoPrefixId(): boolean {
    return false;
  }
}

/** `qel.ui.jsview([id,] name [, controller])` creates a view; `qel.ui.jsview(name, definition)` defines one. */
function jsview(...args: [first: string, second?: string | JSViewDefinition, controller?: Controller]) {
  const [first, second, controller] = args;
  if (second && typeof second === "string") {
    return new JSView(first, typeof first === "string" ? { viewName: second, controller } : undefined);
  }
  if (second && typeof second === "object") {
    definitions.set(first, second);
    declare({ modName: first, type: "view" }, false);
    return undefined;
  }
  if (args.length === 1 && typeof first === "string") return new JSView({ viewName: first });
  throw new Error(
    `Wrong arguments ('${first}', '${second}')! Either call qel.ui.jsview([sId,] sViewName) to instantiate a View ` +
      "or qel.ui.jsview(sViewName, oViewImpl) to define a View type.",
  );
}

setObject("qel.ui.jsview", jsview);

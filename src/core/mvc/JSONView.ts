/*
 * Builds a view from a JSON definition, given inline or loaded by name. `initViewSettings` must
 * run first, because it stores the definition that `getControllerName` and `onControllerConnected`
 * read. The content is created once the controller is set, since handler names are resolved
 * against it. While that happens, a settings hook rewrites local ids and handler names in each
 * object's settings.
 */
import { declareClass, published } from "../../base/classes";
import ManagedObject, { type Settings } from "../../base/ManagedObject";
import { SettingKind } from "../../base/metadata/settingInfos";
import { loadResource } from "../../kit/loadResource";
import { getResourceName } from "../../kit/modulePaths";
import { deepCopy, setObject } from "../../kit/objects";
import { buildFor } from "../declarative/building";
import { ViewType } from "../enums";
import { type BundleSettings, keepForClones, offerResourceBundle, requireNameOrContent } from "./definitions";
import { resolveOrWarn } from "./eventHandlers";
import View, { type ViewSettings } from "./View";
import { factoryOf } from "./viewFactory";

export interface JSONViewDefinition extends Omit<BundleSettings, "resourceBundleLocale"> {
  controllerName?: string;
  /** The settings of each control, with its class under `Type`. */
  content?: Settings | Settings[];
}

/** A view whose definition is a JSON document that lists the settings of its controls. */
@published
export default class JSONView extends declareClass(View, "qel.ui.core.mvc.JSONView", { library: "qel.ui.core" }) {
  static readonly _sType = ViewType.JSON;

  declare private _oDefinition: JSONViewDefinition;

  override initViewSettings(settings: ViewSettings): void {
    requireNameOrContent(settings);
    const { viewName, viewContent } = settings;
    if (viewContent) keepForClones(this, { viewContent });
    this._oDefinition = viewName ? this._loadTemplate(viewName) : readDefinition(viewContent);
    // The spread comes first, so a `resourceBundleLocale` in the document is overridden with
    // undefined; the definition can't set the locale.
    offerResourceBundle(this, { ...this._oDefinition, resourceBundleLocale: undefined }, settings);
  }

  _loadTemplate(viewName: string): JSONViewDefinition {
    return loadResource<JSONViewDefinition>(getResourceName(viewName, ".view.json"));
  }

  override getControllerName(): string | undefined {
    return this._oDefinition.controllerName;
  }

  override onControllerConnected(): void {
    // An arrow function keeps `this` as the view, because inside the `settings` hook below `this`
    // is the object whose settings are being processed.
    const resolveNames = (object: ManagedObject, settings: Settings) => this._resolveNames(object, settings);
    buildFor(this, (declared) =>
      ManagedObject.runWithPreprocessors(() => this.applySettings({ content: this._oDefinition.content }), {
        id: (id) => this.createId(id),
        scope: this.oController,
        settings(settings) {
          if (settings.Type) declared.push(this);
          resolveNames(this, settings);
        },
      }),
    );
  }

  /** Turns the local ids of single associations into global ones, and handler names into handlers. */
  private _resolveNames(object: ManagedObject, settings: Settings): void {
    // The metadata decides what a string means: the same text is an id under an association, a
    // handler name under an event, and otherwise stays as it is.
    const known = object.getMetadata().getJSONKeys();
    for (const [name, value] of Object.entries(settings)) {
      if (typeof value !== "string") continue;
      if (known[name]?._iKind === SettingKind.SINGLE_ASSOCIATION) {
        // In a view with the id `main`, `ok` becomes `main--ok`, while an id that already has the
        // prefix is kept.
        settings[name] = this.createId(value);
      } else if (known[name]?._iKind === SettingKind.EVENT) {
        settings[name] = resolveOrWarn(value, this.oController, this.toString());
        // A name that yields no handler is removed, so the object is set up without that listener
        // instead of receiving an empty value.
        if (!settings[name]) delete settings[name];
      }
    }
  }
}

setObject("qel.ui.jsonview", factoryOf(ViewType.JSON));

/** Parses or copies a definition. The view needs one of its own, since creating the content changes it. */
function readDefinition(content: unknown): JSONViewDefinition {
  if (typeof content === "object") return deepCopy(content as JSONViewDefinition);
  if (typeof content !== "string") {
    throw new Error(`viewContent must be a JSON string or object, but is a ${typeof content}`);
  }
  const definition = JSON.parse(content) as JSONViewDefinition | null;
  // Malformed text already throws in `JSON.parse`. This catches valid JSON that holds no
  // definition, such as `null`, `0` or `false`.
  if (!definition) throw new Error(`error when parsing viewContent: ${content}`);
  return definition;
}

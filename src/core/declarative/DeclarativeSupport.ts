import { isA } from "../../base/classes";
import type { default as DataType, Enumeration } from "../../base/DataType";
import type ManagedObject from "../../base/ManagedObject";
import type { PropertyInfo } from "../../base/ManagedObjectMetadata";
import type Control from "../Control";
import type View from "../mvc/View";
import { buildFor, buildRoots } from "./building";
import { createControlMark, findDeclarations } from "./htmlNodes";
import { readDeclaration, toSettingName } from "./htmlReader";
import type { Scope } from "./objectDraft";
import { parseValue, requireType } from "./scalars";

/** The scope outside any view, where ids and the names of handlers are global. */
const PAGE: Scope = { createId: (id) => id };

/**
 * Turns HTML into controls.
 *
 * ```html
 * <div data-qel-ui-type="qel.m.Panel" id="order" class="wide" data-header-text="{/title}" data-custom-data:order-id="7">
 *   <div data-qel-ui-aggregation="headerToolbar">…</div>
 *   <div data-qel-ui-type="qel.m.Button" data-text="Save" data-press="onSave"></div>
 * </div>
 * ```
 *
 * A "data-" attribute is the setting of that name, read as in an XML view. Children go into the default aggregation,
 * unless they or an element around them name another.
 */
const DeclarativeSupport = {
  /** Creates the controls declared below the element: as content of the view, or else in the place of their markup. */
  compile(element: Element, view?: View): void {
    const declarations = findDeclarations(element);
    if (!view) {
      for (const declaration of declarations) placeInPage(declaration);
      return;
    }
    buildFor(view, (declared) => {
      for (const declaration of declarations) {
        const controls = createControls(declaration, view, declared);
        for (const control of controls) view.addContent(control);
        declaration.replaceWith(...controls.map(createControlMark));
      }
    });
  },

  /** Creates the control that one element declares, with the view's ids and handlers. The caller owns it. */
  _createControl(element: Element, view?: View): Control {
    return buildRoots((declared) => createControls(element, view, declared))[0];
  },

  convertAttributeToSettingName(attributeName: string, _viewId?: string): string {
    return toSettingName(attributeName);
  },

  convertValueToType(type: DataType | Enumeration, text: string): unknown {
    return parseValue(type, text);
  },

  getPropertyDataType(property: PropertyInfo): DataType | Enumeration {
    return requireType(property.type, property.name);
  },
};

function createControls(element: Element, view: View | undefined, declared: ManagedObject[]): Control[] {
  const origin = view?.toString() ?? "DeclarativeSupport";
  return readDeclaration(element, { scope: view ?? PAGE, origin, declared }).map((object) => {
    if (isA(object, "qel.ui.core.Control")) return object;
    throw new Error(`${origin}: ${object.toString()} is not a control, so it can only be declared inside one`);
  });
}

function placeInPage(declaration: Element): void {
  const controls = buildRoots((declared) => createControls(declaration, undefined, declared));
  const area = document.createElement(declaration.localName === "span" ? "span" : "div");
  declaration.replaceWith(area);
  for (const control of controls) control.placeAt(area);
}

export default DeclarativeSupport;

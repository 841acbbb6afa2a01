import { declareClass, published } from "../../base/classes";
import { getCore } from "../../kit/core";
import { getModulePath } from "../../kit/modulePaths";
import { setObject } from "../../kit/objects";
import { ViewType } from "../enums";
import "../tmpl/Template";
import type Template from "../tmpl/Template";
import type TemplateControl from "../tmpl/TemplateControl";
import { createTemplate } from "../tmpl/templateFactory";
import View, { type ViewSettings } from "./View";
import { factoryOf } from "./viewFactory";

/** The templates that views have made. Each stays registered under its view's id until another view takes that id. */
const viewTemplates = new WeakSet<Template>();

/**
 * A view whose content is one control, made from a template file. The file may begin with a line such as
 * `<!-- Vantel:Template type=text/x-handlebars-template controller=my.app.Main -->`.
 */
@published
export default class TemplateView extends declareClass(View, "qel.ui.core.mvc.TemplateView", {
  library: "qel.ui.core",
}) {
  static readonly _sType = ViewType.Template;

  static _getViewUrl(viewName: string): string {
    return getModulePath(viewName, ".view.tmpl");
  }

  declare _sControllerName?: string;
  declare _oTemplate: TemplateControl;

  override initViewSettings({ viewName }: ViewSettings): void {
    if (!viewName) throw new Error("No view name is given.");
    this._destroyViewTemplate();

    const template = createTemplate({ id: this.getId(), src: TemplateView._getViewUrl(viewName) });
    viewTemplates.add(template);
    this._sControllerName = template._sControllerName;
    this._oTemplate = template.createControl(undefined, undefined, this);
    this.addContent(this._oTemplate);
  }

  override getControllerName(): string | undefined {
    return this._sControllerName;
  }

  override _abandonConstruction(): void {
    super._abandonConstruction();
    this._destroyViewTemplate();
  }

  private _destroyViewTemplate(): void {
    const template = getCore().getTemplate(this.getId());
    if (template && viewTemplates.has(template)) template.destroy();
  }
}

setObject("qel.ui.templateview", factoryOf(ViewType.Template));

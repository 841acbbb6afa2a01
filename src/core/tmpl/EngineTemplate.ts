import { declareClass, published } from "../../base/classes";
import type { BindingSpec } from "../../base/ManagedObject";
import { CompiledTemplate } from "../../platform/templateEngine";
import type View from "../mvc/View";
import type { RenderWriter } from "../rendering/RenderManager";
import { createTags } from "./engineTags";
import Template, { type TemplateMetadata } from "./Template";
import type { default as TemplateControl, TemplateRenderer } from "./TemplateControl";

/**
 * The default kind of template, in the handlebars language. Plain expressions read the control's `context`, and five
 * tags reach the framework:
 *
 * ```html
 * <section {{controlData class="order"}}>
 *   <h2>{{title}}: {{modelValue "/order/number"}}</h2>
 *   {{#modelList "/order/items"}}
 *     {{element "a" href="{url}" text="{name}"}} {{modelValue "price"}}
 *   {{else}}No items{{/modelList}}
 *   {{control "qel.m.Button" id="save" text="{i18n>save}" press="onSave"}}
 * </section>
 * ```
 *
 * `controlData` makes its element the control's root; without it a div surrounds the output. Inside `modelList`, relative
 * paths into its model start at the entry. A quoted setting is read as in an HTML view; one from the data is a value.
 */
@published
export default class EngineTemplate extends declareClass(Template, "qel.ui.core.tmpl.EngineTemplate", {
  library: "qel.ui.core",
}) {
  declare private _oCompiled?: { text: string; template: CompiledTemplate };

  /** Reads a setting as a binding, unless it begins with "{{" and so is a template. */
  override extractBindingInfo(value: unknown, scope?: object): BindingSpec | string | undefined {
    return typeof value === "string" && value.startsWith("{{") ? undefined : super.extractBindingInfo(value, scope);
  }

  override createMetadata(): TemplateMetadata {
    return { _hasControlData: this._getCompiled().usesTag("controlData") };
  }

  override createRenderer(view?: View): TemplateRenderer {
    const compiled = this._getCompiled();
    function renderTemplate(rm: RenderWriter, control: TemplateControl): void {
      for (const piece of compiled.render(control.getContext() ?? {}, createTags(rm, control, view), new Map())) {
        if (typeof piece === "string") rm.write(piece);
        else piece.write();
      }
    }
    return Object.assign(renderTemplate, { hasControlData: compiled.usesTag("controlData") });
  }

  private _getCompiled(): CompiledTemplate {
    const text = this.getContent();
    if (this._oCompiled?.text !== text) this._oCompiled = { text, template: this._compile(text) };
    return this._oCompiled.template;
  }

  private _compile(text: string): CompiledTemplate {
    try {
      return new CompiledTemplate(text);
    } catch (cause) {
      throw new Error(`The template "${this.getId()}" is malformed. ${String(cause)}`, { cause });
    }
  }
}

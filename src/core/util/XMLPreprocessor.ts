import type { TemplatingSettings } from "./templating/scopes";
import { TemplatingRun } from "./templating/templatingRun";

export type { IContext, TemplatingSettings } from "./templating/scopes";

/**
 * Rewrites the XML of a view once, before the view reads it. An attribute that is bound to the given models gets its
 * value; other bindings stay for the run time. XML fragments are inlined, and the elements of the namespace
 * "urn:qel:template" are carried out:
 *
 * ```xml
 * <template:repeat list="{meta>/fields}" var="field">
 *   <template:with path="field>label" var="label"><Label text="{label>text}"/></template:with>
 *   <template:if test="{field>editable}">
 *     <template:then>…</template:then>
 *     <template:elseif test="{field>visible}">…</template:elseif>
 *     <template:else>…</template:else>
 *   </template:if>
 * </template:repeat>
 * ```
 *
 * Values are written unescaped, so a formatter may return a binding string.
 */
const XMLPreprocessor = {
  /**
   * Changes the tree in place, and throws on a malformed instruction.
   *
   * @param caller begins every message
   */
  process(root: Element, settings: TemplatingSettings | undefined, caller: string): Element {
    new TemplatingRun(settings ?? {}, caller).process(root);
    return root;
  },
};

export default XMLPreprocessor;

import { $ } from "../../platform/dom";
import { PRESERVE_ATTRIBUTE } from "../rendering/preserveArea";
import Renderer from "../rendering/Renderer";
import type { RenderWriter } from "../rendering/RenderManager";
import RenderPrefixes from "../rendering/RenderPrefixes";
import { arrange, type Layout, type ParsedContent, writeLayout } from "./contentLayout";
import { prepareSlots, reclaimMarkup, writeWithSlots } from "./preservedMarkup";
import ViewRenderer from "./ViewRenderer";
import type XMLView from "./XMLView";

const isTag = (entry: ParsedContent[number] | undefined, start = "<"): entry is string =>
  typeof entry === "string" && entry.startsWith(start);

const XMLViewRenderer = Renderer.extend(ViewRenderer, {
  kindClass: "qelUiXMLView",

  render(rm: RenderWriter, view: XMLView): void {
    const hasHtml = view._aParsedContent.some((entry) => isTag(entry));
    view._$oldContent = hasHtml ? reclaimMarkup(view) : $();
    rm.renderControl(view.oAfterRenderingNotifier);

    if (view._$oldContent.length > 0) this.renderControlsOnly(rm, view, view._$oldContent[0]);
    else if (view.isSubView()) this.renderOwnRoot(rm, view);
    else if (hasHtml) this.renderPreservable(rm, view);
    else ViewRenderer.render.call(this, rm, view);
  },

  renderContent(rm: RenderWriter, view: XMLView): void {
    writeLayout(rm, layoutOf(view));
  },

  renderPreservable(rm: RenderWriter, view: XMLView): void {
    this.writePreservableStart(rm, view);
    writeWithSlots(rm, view, layoutOf(view));
    rm.write("</div>");
  },

  writePreservableStart(rm: RenderWriter, view: XMLView): void {
    this.writeRootStart(rm, view);
    rm.writeAttribute(PRESERVE_ATTRIBUTE, view.getId()).write(">");
  },

  /** Writes a sub view. Its HTML element is its root, and so takes the view's id in place of its own. */
  renderOwnRoot(rm: RenderWriter, view: XMLView): void {
    const { opening, attributes, closing } = splitAtRoot(view._aParsedContent);
    rm.write(opening).writeControlData(view).write(" ");
    rm.write(...attributes.filter((attribute) => !attribute.startsWith("id=")));
    writeWithSlots(rm, view, layoutOf(view));
    rm.write(closing);
  },

  /**
   * Writes only the controls, for a view whose HTML is preserved. A `template` element carries the root's new
   * attributes.
   */
  renderControlsOnly(rm: RenderWriter, view: XMLView, oldRoot: HTMLElement): void {
    rm.write("<div")
      .writeAttribute("id", RenderPrefixes.Dummy + view.getId())
      .write(' class="qelUiHidden">');
    if (!view.isSubView()) {
      rm.write("<template>");
      this.writePreservableStart(rm, view);
      rm.write("</div></template>");
    }
    for (const control of view.getContent()) rm.renderControl(control);
    rm.write("</div>");
    // The slots are emptied last, because a control expects its old DOM in `onBeforeRendering`.
    prepareSlots(view, oldRoot, layoutOf(view));
  },
});

/** Returns the markup and the controls inside the view's root element. */
function layoutOf(view: XMLView): Layout {
  const parsed = view._aParsedContent;
  return arrange(view.isSubView() ? splitAtRoot(parsed).inner : parsed, view.getContent());
}

/** Splits a sub view's parsed content into its root's tags and what they enclose. A line break has no closing tag. */
function splitAtRoot(parsed: ParsedContent) {
  const innerStart = parsed.indexOf(">") + 1;
  const [opening, ...attributes] = parsed.slice(0, innerStart).map(String);
  const last = parsed.at(-1);
  const closing = isTag(last, "</") ? last : "";
  return { opening, attributes, inner: parsed.slice(innerStart, closing ? -1 : undefined), closing };
}

export default XMLViewRenderer;

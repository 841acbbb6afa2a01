/*
 * Renders an HTML view by splitting its template markup at the declared controls and arranging the
 * pieces with the view's current content. `view.exit` clears the template, which leaves no markup
 * pieces.
 */
import { splitAtControls } from "../declarative/htmlNodes";
import Renderer from "../rendering/Renderer";
import type { RenderWriter } from "../rendering/RenderManager";
import { arrange, writeLayout } from "./contentLayout";
import type HTMLView from "./HTMLView";
import ViewRenderer from "./ViewRenderer";

export default Renderer.extend(ViewRenderer, {
  kindClass: "qelUiHTMLView",

  renderContent(rm: RenderWriter, view: HTMLView): void {
    const parsed = view._oTemplate ? splitAtControls(view._oTemplate) : [];
    writeLayout(rm, arrange(parsed, view.getContent()));
  },
});

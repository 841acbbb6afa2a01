import { declareClass, published } from "../../base/classes";
import Control from "../Control";
import type { RenderWriter } from "../rendering/RenderManager";

/** Shows nothing. An XML view renders it first, to act after a rendering before any of its controls does. */
@published
export default class XMLAfterRenderingNotifier extends declareClass(
  Control,
  "qel.ui.core.mvc.XMLAfterRenderingNotifier",
  {
    // Writes an empty text, since only a control that has written something is told that it was rendered.
    renderer: (rm: RenderWriter) => void rm.write(""),
  },
) {}

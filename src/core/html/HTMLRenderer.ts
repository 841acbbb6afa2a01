import type { RenderWriter } from "../rendering/RenderManager";
import RenderPrefixes from "../rendering/RenderPrefixes";
import type HTML from "./HTML";

/** Writes a placeholder only, so that broken markup cannot spoil what is rendered around it. */
const HTMLRenderer = {
  render(rm: RenderWriter, html: HTML): void {
    rm.write(`<div id="${RenderPrefixes.Dummy}${html.getId()}" style="display:none"></div>`);
  },
};

export default HTMLRenderer;

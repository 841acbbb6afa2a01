import type { RenderWriter } from "../rendering/RenderManager";
import type InvisibleText from "./InvisibleText";

const InvisibleTextRenderer = {
  render(rm: RenderWriter, control: InvisibleText): void {
    rm.write("<span").writeControlData(control).addClass("qelUiInvisibleText").writeClasses();
    rm.writeAttribute("aria-hidden", true).write(">").writeEscaped(control.getText()).write("</span>");
  },
};

export default InvisibleTextRenderer;

/*
 * Draws a button that reads On or Off from a boolean property, and flips that property when
 * tapped.
 */
import { declareClass, published } from "../../src/base/classes";
import Control from "../../src/core/Control";
import type { RenderWriter } from "../../src/core/rendering/RenderManager";

@published
export default class Lamp extends declareClass(Control, "example.Lamp", {
  properties: { lit: { type: "boolean", defaultValue: false } },
  events: { flick: { parameters: { lit: { type: "boolean" } } } },
  renderer: {
    render(rm: RenderWriter, lamp: Control): void {
      rm.write("<button").writeControlData(lamp).writeClasses().write(">");
      rm.writeEscaped(lamp.getProperty("lit") ? "On" : "Off").write("</button>");
    },
  },
}) {
  ontap(): void {
    // The state is set before the event's argument is read, so going from false to true reports
    // lit as true.
    this.setLit(!this.getLit()).fireFlick({ lit: this.getLit() });
  }
}

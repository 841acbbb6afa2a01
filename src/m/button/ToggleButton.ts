import { declareClass, type Optional, published } from "../../base/classes";
import Button from "./Button";

/** A button that stays pressed until it is pressed again. */
@published
export default class ToggleButton extends declareClass(Button, "qel.m.ToggleButton", {
  library: "qel.m",
  properties: {
    pressed: { type: "boolean", group: "Data", defaultValue: false },
  },
  events: {
    /** The user has flipped `pressed`. */
    press: { parameters: { pressed: { type: "boolean" } } },
  },
}) {
  /** Switches a rendered button in place, so that its colours can fade. */
  override setPressed(pressed: Optional<boolean>): this {
    this.setProperty("pressed", pressed, true);
    this.$().filter("[aria-pressed]").attr("aria-pressed", String(this.getPressed()));
    this.$("inner").toggleClass("qelMToggleBtnPressed", this.getPressed());
    return this;
  }

  protected override _press(): void {
    this.setPressed(!this.getPressed());
    this.firePress({ pressed: this.getPressed() });
  }
}

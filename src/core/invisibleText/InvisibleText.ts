import { declareClass, type Optional, published } from "../../base/classes";
import { getCore } from "../../kit/core";
import { log } from "../../kit/log";
import Control from "../Control";
import { STATIC_AREA_ID } from "../rendering/preserveArea";

/** A text for screen readers only. Other controls name its id in `aria-labelledby` or `aria-describedby`. */
@published
export default class InvisibleText extends declareClass(Control, "qel.ui.core.InvisibleText", {
  library: "qel.ui.core",
  publicMethods: ["toStatic"],
  properties: {
    text: { type: "string", defaultValue: "" },
  },
}) {
  override setText(text: Optional<string>): this {
    this.setProperty("text", text, true);
    this.$().text(this.getText());
    return this;
  }

  /** Renders the text into the static area at once, where it stays until it is destroyed. */
  toStatic(): this {
    try {
      const area = getCore().getStaticAreaRef();
      const rm = getCore().createRenderManager();
      rm.render(this, area);
      rm.destroy();
    } catch {
      this.placeAt(STATIC_AREA_ID);
    }
    return this;
  }

  override setBusy(_busy?: boolean | null): this {
    return this._refuse("Property busy");
  }

  override setBusyIndicatorDelay(_delay?: number | null): this {
    return this._refuse("Property busyIndicatorDelay");
  }

  override setVisible(_visible?: boolean | null): this {
    return this._refuse("Property visible");
  }

  override setTooltip(_tooltip?: Control | string | null): this {
    return this._refuse("Aggregation tooltip");
  }

  private _refuse(setting: string): this {
    log.warning(`${setting} is not supported by control qel.ui.core.InvisibleText.`);
    return this;
  }
}

/*
 * Measures a round trip between the two windows. Submitting the form on the page sends a Probe
 * with the text and the current time, the application's instance returns the same parameters as an
 * Echo, and the page adds a line with the elapsed time. Both roles live in one class, and
 * isToolPlugin decides which one an instance plays.
 */
import { declareClass, published } from "../../../base/classes";
import type Event from "../../../base/Event";
import { button, fill, label, tag } from "../markup";
import Plugin from "../Plugin";
import type Support from "../Support";

const ID = "qelUiSupportMessageTest";

type Probe = Event<{ text: string; sentAt: number }>;

/** Tests the line between the windows: the application sends a text back, and the page says how long that took. */
@published
export default class MessageTest extends declareClass(Plugin, "qel.ui.core.support.plugins.MessageTest") {
  constructor(stub: Support) {
    super(ID, "Message Test", stub);
    this._listenFor(this.isToolPlugin() ? "Echo" : "Probe");
  }

  override init(stub: Support): void {
    super.init(stub);
    if (this.isToolPlugin()) this._render();
  }

  onqelUiSupportMessageTestProbe(event: Probe): void {
    this._oStub.sendEvent(`${ID}Echo`, event.getParameters());
  }

  onqelUiSupportMessageTestEcho(event: Probe): void {
    // Both times come from the page's own clock, so the windows' clocks need not agree: sent at
    // 1000 and back at 1012 gives 12 ms.
    const { text, sentAt } = event.getParameters();
    this.$("echoes").prepend(tag("li", {}, `"${text}" came back after ${Date.now() - sentAt} ms`));
  }

  private _render(): void {
    const field = tag("input", { id: `${ID}-text`, class: "qelUiSupportTxtFld" });
    // button() creates type "button", which submits nothing. As a submit button it also lets the
    // Enter key send the text.
    const send = Object.assign(button(`${ID}-send`, "Send"), { type: "submit" });
    const form = tag("form", { class: "qelUiSupportToolbar" }, label("Message:", field.id), field, send);
    form.addEventListener("submit", (event) => {
      // Without this the browser would submit the form itself and reload the page.
      event.preventDefault();
      this._oStub.sendEvent(`${ID}Probe`, { text: field.value, sentAt: Date.now() });
    });
    fill(this.$()[0], form, tag("ul", { id: `${ID}-echoes`, class: "qelUiSupportList", "aria-live": "polite" }));
  }
}

/*
 * Writes the HTML of a switch: a root, a track, and in it one sliding element with both texts and
 * the handle. The texts come from `_sOn` and `_sOff`, which `onBeforeRendering` has to set first.
 * When the state changes later, `_setDomState` finds the parts by their ID suffixes and updates
 * them in place, so whatever depends on the state here must match what that method writes.
 */
import { writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import Device from "../../kit/Device";
import Switch from "./Switch";

/** Detects the WebKit version that draws a round border badly; the style sheet gives its handle a shadow instead. */
const needsShadowRing = () => Device.browser.webkit && Number(Device.browser.webkitVersion).toFixed(2) === "537.35";

/** A clipped track, in which an inner element with both texts and the handle slides. */
const SwitchRenderer = {
  CSS_CLASS: "qelMSwt",

  render(rm: RenderWriter, control: Switch): void {
    const stateText = control.getState() ? control._sOn : control._sOff;

    rm.write("<div").writeControlData(control);
    rm.addClass("qelMSwtCont").addClass(!control.getEnabled() && "qelMSwtContDisabled");
    if (control.getEnabled()) rm.writeAttribute("tabindex", 0);
    writeTooltip(rm, control);
    this.writeAccessibilityState(rm, control);
    rm.writeClasses().write(">");

    rm.write(`<div id="${control.getId()}-switch"`);
    addTrackClasses(rm, control);
    // The inner element gets no offset here. A drag writes `left` or `right` on it, and
    // `_setDomState` removes that again, so at rest its place is left to the style sheet.
    rm.writeClasses().write(`><div id="${control.getId()}-inner" class="qelMSwtInner">`);
    this.renderText(rm, control);
    this.renderHandle(rm, control, stateText);
    rm.write("</div></div>");

    if (control.getName()) this.renderCheckbox(rm, control, stateText);
    rm.write("</div>");
  },

  renderText(rm: RenderWriter, control: Switch): void {
    // Other types leave both labels empty and, with accessibility on, carry a hidden accept or
    // reject text instead.
    const showsTexts = control.getType() === "Default";
    const sides = [
      { side: "On", text: control._sOn, markKey: "SWITCH_ARIA_ACCEPT", isShown: control.getState() },
      { side: "Off", text: control._sOff, markKey: "SWITCH_ARIA_REJECT", isShown: !control.getState() },
    ];

    for (const { side, text, markKey, isShown } of sides) {
      // The suffixes come out as `texton` and `textoff`, the IDs that `_setDomState` and
      // `aria-labelledby` rely on.
      rm.write(`<div id="${control.getId()}-text${side.toLowerCase()}" class="qelMSwtText qelMSwtText${side}"`);
      if (!isShown) rm.writeAttribute("aria-hidden", "true");
      rm.write(`><span class="qelMSwtLabel qelMSwtLabel${side}">`);
      rm.writeEscaped(showsTexts ? text : "").write("</span>");
      if (!showsTexts && rm.getConfiguration().getAccessibility()) {
        this.renderInvisibleElement(rm, control, Switch._oRb.getText(markKey));
      }
      rm.write("</div>");
    }
  },

  renderHandle(rm: RenderWriter, control: Switch, stateText: string): void {
    rm.write(`<div id="${control.getId()}-handle"`).writeAttributeEscaped("data-qel-ui-swt", stateText);
    rm.addClass("qelMSwtHandle").addClass(needsShadowRing() && "qelMSwtWebKit537-35");
    rm.writeClasses().write("></div>");
  },

  renderCheckbox(rm: RenderWriter, control: Switch, stateText: string): void {
    rm.write(`<input type="checkbox" id="${control.getId()}-input"`);
    rm.writeAttributeEscaped("name", control.getName()).writeAttributeEscaped("value", stateText);
    // A form submits a checked box with the state's text as its value, and leaves out one that is
    // unchecked or disabled.
    if (control.getState()) rm.writeAttribute("checked", "checked");
    if (!control.getEnabled()) rm.writeAttribute("disabled", "disabled");
    rm.write(">");
  },

  /** Hook: writes the ARIA states of the root. */
  writeAccessibilityState(rm: RenderWriter, control: Switch): void {
    // The text of the current state labels the root. On a toggle `_setDomState` swaps only this
    // ID, so other labels in the attribute stay.
    rm.writeAccessibilityState(control, {
      role: "checkbox",
      checked: control.getState(),
      live: "assertive",
      labelledby: { value: `${control.getId()}-${control.getState() ? "texton" : "textoff"}`, append: true },
    });
  },

  /** Hook: writes a text for assistive technology alone. */
  renderInvisibleElement(rm: RenderWriter, _control: Switch, text: string): void {
    rm.write('<span aria-hidden="true" style="display: none">').writeEscaped(text).write("</span>");
  },
};

function addTrackClasses(rm: RenderWriter, control: Switch): void {
  rm.addClass("qelMSwt").addClass(control.getState() ? "qelMSwtOn" : "qelMSwtOff");
  rm.addClass(`qelMSwt${control.getType()}`);
  if (!control.getEnabled()) rm.addClass("qelMSwtDisabled");
  else if (Device.system.desktop) rm.addClass("qelMSwtHoverable");
}

export default SwitchRenderer;

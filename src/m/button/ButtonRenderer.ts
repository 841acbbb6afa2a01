/*
 * Writes a button from the outside in: the native element with its ARIA states and root classes,
 * then the face, and inside it the arrow, the icon and the text. Classes gather in the writer
 * until writeClasses puts them into the tag that is still open, so a class has to be added before
 * that call. Both hooks run while their tag is open, which lets an extending renderer add to it
 * without repeating the markup. Padding and margins come from the spacing helpers.
 */
import IconPool from "../../core/icon/IconPool";
import { addWidth, writeTextDirection, writeTooltip } from "../../core/rendering/attributes";
import type { AccessibilityProperties, RenderWriter } from "../../core/rendering/RenderManager";
import type Button from "./Button";
import { facePadding, hasBackArrow, showsIconPair, textMargins } from "./spacing";

const INVERTED_TYPES = new Set(["Accept", "Reject", "Emphasized"]);

/** A native button, which is the touch area, around the visible face. */
const ButtonRenderer = {
  render(rm: RenderWriter, button: Button): void {
    rm.write('<button type="button"').writeControlData(button);
    this.writeAccessibility(rm, button);
    if (!button.getEnabled()) rm.writeAttribute("disabled", "disabled");
    writeTooltip(rm, button);
    addRootClasses(rm, button);
    addWidth(rm, button.getWidth());
    rm.writeClasses().writeStyles().write(">");
    this.renderFace(rm, button);
    rm.write("</button>");
  },

  writeAccessibility(rm: RenderWriter, button: Button): void {
    const properties: AccessibilityProperties = {};
    const description = button._getTypeDescription();
    // Appended, so that the id joins those of ariaDescribedBy: with hint given there, the
    // attribute reads hint and then this id.
    if (description) properties.describedby = { value: description.getId(), append: true };
    const name = button._getNameOfIcon();
    if (name) properties.label = name;
    this.renderAccessibilityAttributes(rm, button, properties);
    rm.writeAccessibilityState(button, properties);
  },

  renderFace(rm: RenderWriter, button: Button): void {
    // ToggleButton.setPressed finds the face by this suffix, to switch its class without a
    // rendering.
    rm.write("<div").writeAttribute("id", `${button.getId()}-inner`);
    addFaceClasses(rm, button);
    this.renderButtonAttributes(rm, button);
    rm.writeClasses().write(">");
    if (hasBackArrow(button)) this.writeInternalIconPoolHtml(rm, button, IconPool.getIconURI("nav-back")!);
    // The icon comes before the text in the markup even if iconFirst is false. Classes alone
    // decide on which side it appears.
    if (button.getIcon()) this.writeImgHtml(rm, button);
    if (button._getText()) renderText(rm, button);
    rm.write("</div>");
  },

  writeImgHtml(rm: RenderWriter, button: Button): void {
    const id = `${button.getId()}-img`;
    rm.renderControl(button._getImage(id, button.getIcon(), button.getActiveIcon(), button.getIconDensityAware()));
  },

  writeInternalIconPoolHtml(rm: RenderWriter, button: Button, uri: string): void {
    rm.renderControl(button._getInternalIconBtn(`${button.getId()}-iconBtn`, uri));
  },

  /** Hook: adds to the ARIA states of the root before they are written. */
  renderAccessibilityAttributes(_rm: RenderWriter, _button: Button, _properties: AccessibilityProperties): void {},

  /** Hook: adds classes and attributes to the face. */
  renderButtonAttributes(_rm: RenderWriter, _button: Button): void {},
};

function addRootClasses(rm: RenderWriter, button: Button): void {
  if (button._isUnstyled()) return;
  rm.addClass("qelMBtn");
  if (showsIconPair(button)) rm.addClass("qelMBtnBack");
  // A disabled Accept button gets qelMBtnDisabled but not qelMBtnInverted.
  if (!button.getEnabled()) rm.addClass("qelMBtnDisabled");
  else if (INVERTED_TYPES.has(button.getType())) rm.addClass("qelMBtnInverted");
}

function addFaceClasses(rm: RenderWriter, button: Button): void {
  if (button._isHoverable()) rm.addClass("qelMBtnHoverable");
  if (button.getEnabled()) rm.addClass("qelMFocusable");
  // The hover and focus classes are added above this exit, so an unstyled button can have them
  // too.
  if (button._isUnstyled()) return;
  for (const name of ["qelMBtnInner", `qelMBtn${button.getType()}`, ...facePadding(button)]) rm.addClass(name);
}

function renderText(rm: RenderWriter, button: Button): void {
  rm.write("<span").writeAttribute("id", `${button.getId()}-content`);
  writeTextDirection(rm, button.getTextDirection());
  for (const name of ["qelMBtnContent", ...textMargins(button)]) rm.addClass(name);
  rm.writeClasses().write(">").writeEscaped(button._getText()).write("</span>");
}

export default ButtonRenderer;

/*
 * Writes the HTML of an input control in one forward pass: the root start tag, an optional label
 * that stands in for the placeholder, then the field. Classes and styles are gathered in the
 * writer and reach a tag only at `writeClasses` and `writeStyles`, so whatever adds them has to
 * run before those calls. The hooks are called through `this`, which lets an extending renderer
 * replace one and keep the sequence. The object holds no state; what it writes depends on the
 * control passed in.
 */
import { addTextAlign, addWidth, writeTextDirection } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import ValueStateSupport from "../../core/ValueStateSupport";
import { log } from "../../kit/log";
import type InputBase from "./InputBase";
import { innerStateClasses, outerStateClasses } from "./valueState";

/** A `div` around the field. The renderers of subclasses replace the hooks, which are listed in the order of their calls. */
const InputBaseRenderer = {
  render(rm: RenderWriter, input: InputBase): void {
    this._openRoot(rm, input);
    this.prependInnerContent(rm, input);
    if (input._bShowLabelAsPlaceholder) this._renderPlaceholder(rm, input);
    this._renderField(rm, input);
    rm.write("</div>");
  },

  // Keeps the start tag open until the last `write`, so the outer hooks may still add styles,
  // classes and attributes. The matching end tag is written by `render`.
  _openRoot(rm: RenderWriter, input: InputBase): void {
    rm.write("<div").writeControlData(input);
    this.addOuterStyles(rm, input);
    addWidth(rm, input.getWidth());
    rm.writeStyles().addClass("qelMInputBase");
    this.addCursorClass(rm, input);
    this.addOuterClasses(rm, input);
    // An enabled input passes `false` here, which adds no class. The disabled and read-only
    // classes can both be present on the root, whereas the field gets just one of the pair.
    rm.addClass(!input.getEnabled() && "qelMInputBaseDisabled");
    rm.addClass(!input.getEditable() && "qelMInputBaseReadonly");
    for (const name of outerStateClasses(input.getValueState())) rm.addClass(name);
    rm.writeClasses();
    this.writeOuterAttributes(rm, input);

    const title = ValueStateSupport.enrichTooltip(input, input.getTooltip_AsString());
    if (title) rm.writeAttributeEscaped("title", title);
    rm.write(">");
  },

  // The label's `for` has to equal the id that `writeFieldAttributes` gives the field,
  // `<id>-inner`, or a click on the label would not focus the field.
  _renderPlaceholder(rm: RenderWriter, input: InputBase): void {
    rm.write('<label class="qelMInputBasePlaceholder"');
    rm.writeAttribute("id", `${input.getId()}-placeholder`).writeAttribute("for", `${input.getId()}-inner`);
    addTextAlign(rm, input.getTextAlign(), input.getTextDirection());
    this.addPlaceholderStyles(rm, input);
    rm.writeStyles().write(">").writeEscaped(input._getPlaceholder()).write("</label>");
  },

  // `writeFieldAttributes` and the hooks before `writeClasses` may add classes too, since the
  // field's classes are written once, after all of them.
  _renderField(rm: RenderWriter, input: InputBase): void {
    this.openInputTag(rm, input);
    writeFieldAttributes(rm, input);
    this.writeInnerValue(rm, input);
    this.writeAccessibilityState(rm, input);
    this.writeInnerAttributes(rm, input);
    for (const name of ["qelMInputBaseInner", ...innerStateClasses(input.getValueState())]) rm.addClass(name);
    this.addInnerClasses(rm, input);
    rm.writeClasses();
    addTextAlign(rm, input.getTextAlign(), input.getTextDirection());
    this.addInnerStyles(rm, input);
    rm.writeStyles().write(">");
    this.writeInnerContent(rm, input);
    this.closeInputTag(rm, input);
  },

  addOuterStyles(_rm: RenderWriter, _input: InputBase): void {},

  addCursorClass(_rm: RenderWriter, _input: InputBase): void {},

  addOuterClasses(_rm: RenderWriter, _input: InputBase): void {},

  writeOuterAttributes(_rm: RenderWriter, _input: InputBase): void {},

  prependInnerContent(_rm: RenderWriter, _input: InputBase): void {},

  addPlaceholderStyles(_rm: RenderWriter, _input: InputBase): void {},

  openInputTag(rm: RenderWriter, _input: InputBase): void {
    rm.write("<input");
  },

  writeInnerValue(rm: RenderWriter, input: InputBase): void {
    rm.writeAttributeEscaped("value", input.getValue());
  },

  writeAccessibilityState(rm: RenderWriter, input: InputBase): void {
    rm.writeAccessibilityState(input);
  },

  writeInnerAttributes(_rm: RenderWriter, _input: InputBase): void {},

  addInnerClasses(_rm: RenderWriter, _input: InputBase): void {},

  addInnerStyles(_rm: RenderWriter, _input: InputBase): void {},

  /** Hook: writes what follows the field's start tag: the text of a `textarea`, or the siblings of an `input`. */
  writeInnerContent(_rm: RenderWriter, _input: InputBase): void {},

  // Empty because an `input` element has no end tag. A renderer whose `openInputTag` starts an
  // element that needs one, such as `textarea`, writes it here.
  closeInputTag(_rm: RenderWriter, _input: InputBase): void {},

  /** @deprecated Use `writeInnerAttributes`. */
  writeAttributes(rm: RenderWriter, input: InputBase): void {
    log.warning("Usage of deprecated function: qel.m.InputBaseRenderer#writeAttributes");
    this.writeInnerAttributes(rm, input);
  },

  /** @deprecated Use `addOuterClasses`. */
  addClasses(rm: RenderWriter, input: InputBase): void {
    log.warning("Usage of deprecated function: qel.m.InputBaseRenderer#addClasses");
    this.addOuterClasses(rm, input);
  },
};

function writeFieldAttributes(rm: RenderWriter, input: InputBase): void {
  // Either the label or the native attribute shows the placeholder, never both.
  const placeholder = !input._bShowLabelAsPlaceholder && input._getPlaceholder();
  // Controls without a `getMaxLength` method count as 0, and 0 writes no `maxlength`, so the
  // length is unlimited.
  const maxLength = input.getMaxLength?.() ?? 0;

  rm.writeAttribute("id", `${input.getId()}-inner`);
  if (input.getName()) rm.writeAttributeEscaped("name", input.getName());
  if (placeholder) rm.writeAttributeEscaped("placeholder", placeholder);
  if (maxLength > 0) rm.writeAttribute("maxlength", maxLength);
  // Disabled wins over read-only: an input that is neither enabled nor editable gets only
  // `disabled`. A read-only field leaves the tab order through `tabindex` -1 but can still be
  // focused by a click.
  if (!input.getEnabled()) {
    rm.writeAttribute("disabled", "disabled").addClass("qelMInputBaseDisabledInner");
  } else if (!input.getEditable()) {
    rm.writeAttribute("tabindex", -1).writeAttribute("readonly", "readonly").addClass("qelMInputBaseReadonlyInner");
  }
  writeTextDirection(rm, input.getTextDirection());
}

export default InputBaseRenderer;

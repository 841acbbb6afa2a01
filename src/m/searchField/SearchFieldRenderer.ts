/*
 * Writes the search field as an outer element with the width and state classes, around a frame
 * that holds the form, the reset button and, if wanted, the search button. The id suffixes "I",
 * "reset" and "search" are the contract with `SearchField`, which finds the input and recognizes
 * the pressed button by them.
 */
import LabelEnablement from "../../core/LabelEnablement";
import { writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import Device from "../../kit/Device";
import type SearchField from "./SearchField";

/**
 * `showSearchButton` has the last word. With it on, either of the others suffices, so a refresh
 * button appears even if `showMagnifier` is false.
 */
const hasSearchButton = (field: SearchField) =>
  field.getShowSearchButton() && (field.getShowMagnifier() || field.getShowRefreshButton());

/** Android 4 draws a second field over a focused one, unless that is edited as plain text. */
const needsPlainTextEditing = () => Device.os.android && Math.trunc(Device.os.version) === 4;

const SearchFieldRenderer = {
  render(rm: RenderWriter, field: SearchField): void {
    if (!field.getVisible()) return;
    rm.write("<div").writeControlData(field).addStyle("width", field.getWidth()).addClass("qelMSF");
    // `SearchField` also toggles "qelMSFVal" itself when the text changes without a rendering, so
    // both must set it for a text that is not empty.
    rm.addClass(!field.getEnabled() && "qelMSFDisabled").addClass(field.getValue() && "qelMSFVal");
    writeTooltip(rm, field);
    rm.writeClasses().writeStyles().write(">");

    rm.write("<div")
      .addClass("qelMSFF")
      .addClass(!hasSearchButton(field) && "qelMSFNS");
    rm.addClass(field.getShowRefreshButton() && "qelMSFReload")
      .writeClasses()
      .write(">");
    renderForm(rm, field);
    // Stands in for the placeholder attribute where the browser lacks it; its `for` makes a click
    // on it reach the input.
    if (!field._hasPlacehoder) renderPlaceholder(rm, field);
    renderResetButton(rm, field);
    if (hasSearchButton(field)) renderSearchButton(rm, field);
    rm.write("</div></div>");
  },
};

/**
 * Writes the form that gives soft keyboards their search key. Its `method` makes it go nowhere, even if a script
 * submits it.
 */
function renderForm(rm: RenderWriter, field: SearchField): void {
  rm.write('<form method="dialog"><input type="search" autocomplete="off" enterkeyhint="search"');
  rm.writeAttribute("id", `${field.getId()}-I`).writeAttributeEscaped("value", field.getValue());
  if (field._hasPlacehoder && field.getPlaceholder()) rm.writeAttributeEscaped("placeholder", field.getPlaceholder());
  if (field.getMaxLength() > 0) rm.writeAttribute("maxlength", field.getMaxLength());
  if (!field.getEnabled()) rm.writeAttribute("disabled", "disabled");

  const refreshHint = { describedby: { value: field._sAriaF5LabelId, append: true } };
  // A label from elsewhere takes precedence. Without one, the tooltip names the input, and without
  // that the placeholder does.
  const isLabelled = field.getAriaLabelledBy().length + LabelEnablement.getReferencingLabels(field).length > 0;
  rm.writeAccessibilityState(field, {
    label: isLabelled ? null : field.getTooltip_AsString() || field.getPlaceholder(),
    ...(field.getShowRefreshButton() && refreshHint),
  });
  rm.addClass("qelMSFI").addClass(needsPlainTextEditing() && "qelMSFIA4");
  rm.writeClasses().write("></form>");
}

function renderPlaceholder(rm: RenderWriter, field: SearchField): void {
  rm.write('<label class="qelMSFPlaceholder"').writeAttribute("for", `${field.getId()}-I`).write(">");
  rm.writeEscaped(field.getPlaceholder()).write("</label>");
}

// The buttons are for pointers only: keys and screen readers reach the same through the field.

function renderResetButton(rm: RenderWriter, field: SearchField): void {
  // `ontouchend` compares the target's id with this one, so the button must stay without child
  // elements, which would become the target instead.
  rm.write('<div role="button" aria-hidden="true"').writeAttribute("id", `${field.getId()}-reset`);
  rm.addClass("qelMSFR")
    .addClass("qelMSFB")
    .addClass(!hasSearchButton(field) && "qelMSFNS");
  rm.writeClasses().write("></div>");
}

function renderSearchButton(rm: RenderWriter, field: SearchField): void {
  // The title describes refreshing, so a plain search button gets none. `SearchField` removes it
  // on focus, when the button searches, and restores it on blur.
  const tooltip = field.getShowRefreshButton() && field.getRefreshButtonTooltip();
  rm.write('<div role="button" aria-hidden="true"').writeAttribute("id", `${field.getId()}-search`);
  if (tooltip) rm.writeAttributeEscaped("title", tooltip);
  rm.addClass("qelMSFS").addClass("qelMSFB").writeClasses().write("></div>");
}

export default SearchFieldRenderer;

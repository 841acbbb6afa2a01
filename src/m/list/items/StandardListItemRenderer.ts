/*
 * Writes the classes and the inner markup of a standard list item, on top of what the base list
 * item renderer does. Both methods consult the same two helpers, which tell whether the settings
 * call for a second line, so classes and markup follow the same conditions. The content is laid
 * out once at the start and then written in order, with the info beside either the title or the
 * description.
 */
import { ValueState } from "../../../core/enums";
import { writeTextDirection } from "../../../core/rendering/attributes";
import Renderer from "../../../core/rendering/Renderer";
import type { RenderWriter } from "../../../core/rendering/RenderManager";
import Parameters from "../../../core/theming/Parameters";
import { ListSeparators } from "../../enums";
import ListItemBaseRenderer from "./ListItemBaseRenderer";
import type StandardListItem from "./StandardListItem";

const StandardListItemRenderer = Renderer.extend(ListItemBaseRenderer, {
  renderLIAttributes(rm: RenderWriter, item: StandardListItem): void {
    const hasIcon = Boolean(item.getIcon());
    rm.addClass("qelMSLI").addClass(hasIcon && "qelMSLIIcon");
    rm.addClass(!item.getIconInset() && "qelMSLIIconThumb");
    rm.addClass(wantsSecondLine(item) && hasIcon && item.getIconInset() && "qelMSLIDescIcon");
    rm.addClass(wantsSecondLine(item) && !hasIcon && "qelMSLIDescNoIcon");
    rm.addClass(!item.getDescription() && hasIcon && "qelMSLINoDescIcon");
    rm.addClass(item.hasDetailType() && "qelMSLIDetail");
    rm.addClass(isUnseparatedThumbnail(item) && "qelMSLIShowSeparatorNone");
  },

  renderLIContent(rm: RenderWriter, item: StandardListItem): void {
    // A description alone does not make two lines. Without a title it is not written at all,
    // unless a thumbnail without separators forces the second line.
    const twoLines = (Boolean(item.getTitle()) && wantsSecondLine(item)) || isUnseparatedThumbnail(item);
    // The theme says on which of two lines the info stands.
    const infoOnTop = item.getInfo() && (twoLines ? Parameters.get("qelUiInfoTop") : "true");

    renderIcon(rm, item);
    if (twoLines) rm.write('<div class="qelMSLIDiv">');

    rm.write(`<div class="${twoLines ? "" : "qelMSLIDiv "}qelMSLITitleDiv">`);
    renderTitle(rm, item, twoLines ? "qelMSLITitle" : "qelMSLITitleOnly");
    // Without an info text the value is falsy and matches neither "true" nor "false", so no info
    // element is written.
    if (infoOnTop === "true") renderInfo(rm, item);
    rm.write("</div>");

    // Written for one line too, where it stays empty, because the info then stands beside the
    // title.
    rm.write('<div class="qelMSLIDescriptionDiv">');
    if (twoLines) renderDescription(rm, item);
    if (infoOnTop === "false") renderInfo(rm, item, item._showSeparators === ListSeparators.None);
    rm.write(twoLines ? "</div></div>" : "</div>");
  },
});

function wantsSecondLine(item: StandardListItem): boolean {
  return Boolean(item.getDescription()) || !item.getAdaptTitleSize();
}

function isUnseparatedThumbnail(item: StandardListItem): boolean {
  return item._showSeparators === ListSeparators.None && !item.getIconInset();
}

function renderIcon(rm: RenderWriter, item: StandardListItem): void {
  if (!item.getIcon()) return;
  const styleClass = item.getIconInset() ? "qelMSLIImg" : "qelMSLIImgThumb";
  rm.renderControl(item._getImage(`${item.getId()}-img`, styleClass, item.getIcon(), item.getIconDensityAware()));
}

function renderTitle(rm: RenderWriter, item: StandardListItem, styleClass: string): void {
  rm.write(`<div class="${styleClass}"`);
  writeTextDirection(rm, item.getTitleTextDirection());
  rm.write(">").writeEscaped(item.getTitle()).write("</div>");
}

function renderDescription(rm: RenderWriter, item: StandardListItem): void {
  rm.write('<div class="qelMSLIDescription">');
  // The second line can exist without a description, for example when adaptTitleSize is off. The
  // no-break space keeps it from being an empty element.
  rm.writeEscaped(item.getDescription() || "\u00a0").write("</div>");
}

function renderInfo(rm: RenderWriter, item: StandardListItem, unseparated = false): void {
  const state = item.getInfoState();
  // Only the neutral state gets the suffix: None gives qelMSLIInfoNoneShowSeparatorNone, while
  // Warning stays qelMSLIInfoWarning even without separators.
  const variant = unseparated && state === ValueState.None ? "ShowSeparatorNone" : "";
  rm.write(`<div id="${item.getId()}-info" class="qelMSLIInfo qelMSLIInfo${state}${variant}"`);
  writeTextDirection(rm, item.getInfoTextDirection());
  rm.write(">").writeEscaped(item.getInfo()).write("</div>");
}

export default StandardListItemRenderer;

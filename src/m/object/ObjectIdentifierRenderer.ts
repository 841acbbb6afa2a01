/*
 * Writes an identifier as a top row, with badges and title, above a text. The controls come from
 * the identifier, which creates them on demand and later updates title and text in place, so the
 * ids and classes written here must match those it looks up.
 */
import { writeTooltip } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import type ObjectIdentifier from "./ObjectIdentifier";

const ObjectIdentifierRenderer = {
  render(rm: RenderWriter, identifier: ObjectIdentifier): void {
    if (!identifier.getVisible()) return;

    rm.write("<div").writeControlData(identifier).addClass("qelMObjectIdentifier").writeClasses();
    writeTooltip(rm, identifier);
    rm.write('><div class="qelMObjectIdentifierTopRow">');
    renderBadges(rm, identifier);
    // `_rerenderTitle` refills this element and `_handlePress` compares the target with its first
    // child, so nothing may precede the title control in it.
    rm.write(`<div id="${identifier.getId()}-title" class="qelMObjectIdentifierTitle">`);
    rm.renderControl(identifier._getTitleControl());
    rm.write("</div></div>");
    renderText(rm, identifier);
    rm.write("</div>");
  },
};

function renderBadges(rm: RenderWriter, identifier: ObjectIdentifier): void {
  // The `&&` keeps the icon of a badge that is switched off from being created.
  const badges = [
    identifier.getBadgeAttachments() && identifier._getAttachmentsIcon(),
    identifier.getBadgeNotes() && identifier._getNotesIcon(),
    identifier.getBadgePeople() && identifier._getPeopleIcon(),
  ];
  rm.write('<div class="qelMObjectIdentifierIcons">');
  for (const badge of badges) {
    if (!badge) continue;
    rm.write('<span class="qelMObjectIdentifierIconSpan">');
    rm.renderControl(badge);
    rm.write("</span>");
  }
  rm.write("</div>");
}

function renderText(rm: RenderWriter, identifier: ObjectIdentifier): void {
  rm.write(`<div id="${identifier.getId()}-text"`).addClass("qelMObjectIdentifierText");
  // `_updateGap` toggles the same class when title or text changes without a rendering.
  if (identifier._hasBothLines()) rm.addClass("qelMObjectIdentifierTextBellow");
  rm.writeClasses().write(">");
  rm.renderControl(identifier._getTextControl());
  rm.write("</div>");
}

export default ObjectIdentifierRenderer;

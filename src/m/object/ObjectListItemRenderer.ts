/*
 * Writes the content of an object's row inside the frame of the base list item. An optional intro
 * comes first, then a top row with icon, number and title, then a bottom row that pairs attributes
 * with statuses line by line. The item decides what is visible and owns the title, image and
 * marker controls; this code only arranges them. A separate path collects the ids that describe
 * the row to assistive technology.
 */
import type { Optional } from "../../base/classes";
import type Icon from "../../core/icon/Icon";
import { writeTextDirection } from "../../core/rendering/attributes";
import Renderer from "../../core/rendering/Renderer";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import ListItemBaseRenderer from "../list/items/ListItemBaseRenderer";
import type ObjectAttribute from "./ObjectAttribute";
import type ObjectListItem from "./ObjectListItem";
import type ObjectStatus from "./ObjectStatus";

/** What stands beside an attribute: a status, or the markers. */
type Status = ObjectStatus | Icon[];

const ObjectListItemRenderer = Renderer.extend(ListItemBaseRenderer, {
  renderLIAttributes(rm: RenderWriter): void {
    rm.addClass("qelMObjLItem").addClass("qelMObjLListModeDiv");
  },

  renderLIContent(rm: RenderWriter, item: ObjectListItem): void {
    rm.write("<div>");
    if (item.getIntro()) renderIntro(rm, item);
    renderTopRow(rm, item);
    // Keeps the bottom row below any floated boxes of the top row.
    rm.write('<div style="clear: both"></div>');
    if (item._hasBottomContent()) this.renderBottomRow(rm, item);
    rm.write("</div>");
  },

  renderBottomRow(rm: RenderWriter, item: ObjectListItem): void {
    const attributes = item._getVisibleAttributes();
    const statuses: Optional<Status>[] = [item.getFirstStatus(), item.getSecondStatus()];
    // The markers take the first line and push both statuses down by one. An unset status keeps
    // its place in the list, so the second status stays on the line after the first.
    if (item._hasMarkers()) statuses.unshift(item._getMarkers());

    rm.write('<div class="qelMObjLBottomRow">');
    for (let line = 0; line < Math.max(attributes.length, statuses.length); line++) {
      this.renderAttributeStatus(rm, item, attributes.at(line), statuses.at(line));
    }
    rm.write("</div>");
  },

  renderAttributeStatus(
    rm: RenderWriter,
    _item: ObjectListItem,
    attribute: Optional<ObjectAttribute>,
    status: Optional<Status>,
  ): void {
    if (!attribute && !status) return;
    const isMarkers = Array.isArray(status);
    const showsAttribute = attribute && !attribute._isEmpty();
    // Markers count as shown even if none is set, since their list always holds the placeholder.
    const showsStatus = status && (isMarkers || !status._isEmpty());
    if (attribute && status && !showsAttribute && !showsStatus) return;

    rm.write('<div class="qelMObjLAttrRow">');
    if (showsAttribute) {
      // The last argument widens the column to the full row when the other side shows nothing.
      openColumn(rm, "qelMObjLAttrDiv", isMarkers && "qelMObjAttrWithMarker", !showsStatus);
      rm.renderControl(attribute);
      rm.write("</div>");
    }
    if (showsStatus) {
      openColumn(rm, "qelMObjLStatusDiv", isMarkers && "qelMObjStatusMarker", !showsAttribute);
      // `flat` makes one list of both cases: a single status becomes a list of one, and the array
      // of markers is unwrapped.
      for (const control of [status].flat()) rm.renderControl(control);
      rm.write("</div>");
    }
    rm.write("</div>");
  },

  /** Returns the ids that describe the row. They include the markers' texts, since the markers are only pictures. */
  getAriaDescribedBy(item: ObjectListItem): string {
    // The base method runs with this renderer as `this`, so an announcement that it requests
    // through `this` reaches the override below.
    const ids = [
      ListItemBaseRenderer.getAriaDescribedBy.call(this, item),
      item.getMarkLocked() && this.getAriaAnnouncement("locked", "OBJECTLISTITEM_ARIA_LOCKED_MARK_VALUE"),
      item.getShowMarkers() &&
        item.getMarkFavorite() &&
        this.getAriaAnnouncement("favorite", "ARIA_FAVORITE_MARK_VALUE"),
      item.getShowMarkers() && item.getMarkFlagged() && this.getAriaAnnouncement("flag", "ARIA_FLAG_MARK_VALUE"),
    ];
    // Drops the false entries of unset marks and an empty base result, so that no stray spaces or
    // the word "false" get into the list.
    return ids.filter(Boolean).join(" ");
  },

  // Gives the unread state a key and text of its own for objects; other keys go to the base
  // renderer unchanged.
  getAriaAnnouncement(key: string, messageKey?: string): string {
    return key === "unread"
      ? ListItemBaseRenderer.getAriaAnnouncement("object_unread", "OBJECTLISTITEM_ARIA_UNREAD_VALUE")
      : ListItemBaseRenderer.getAriaAnnouncement(key, messageKey);
  },
});

function renderIntro(rm: RenderWriter, item: ObjectListItem): void {
  rm.write(`<div class="qelMObjLIntro" id="${item.getId()}-intro"><span`);
  writeTextDirection(rm, item.getIntroTextDirection());
  rm.write(">").writeEscaped(item.getIntro()).write("</span></div>");
}

function renderTopRow(rm: RenderWriter, item: ObjectListItem): void {
  rm.write('<div class="qelMObjLTopRow">');
  if (item.getIcon()) {
    rm.write('<div class="qelMObjLIconDiv">');
    rm.renderControl(item._getImageControl());
    rm.write("</div>");
  }
  // Written even without a number, so the div is there in every row and only its content varies.
  rm.write('<div class="qelMObjLNumberDiv">');
  if (item.getNumber()) renderNumber(rm, item);
  rm.write("</div>");
  renderTitle(rm, item);
  rm.write("</div>");
}

function renderNumber(rm: RenderWriter, item: ObjectListItem): void {
  // Number and unit share this class, so they change colour together; the default state "None"
  // gives `qelMObjLNumberStateNone`.
  const stateClass = `qelMObjLNumberState${item.getNumberState()}`;
  rm.write(`<div id="${item.getId()}-number" class="qelMObjLNumber ${stateClass}"`);
  writeTextDirection(rm, item.getNumberTextDirection());
  rm.write(">").writeEscaped(item.getNumber()).write("</div>");
  if (!item.getNumberUnit()) return;
  rm.write(`<div id="${item.getId()}-numberUnit" class="qelMObjLNumberUnit ${stateClass}">`);
  rm.writeEscaped(item.getNumberUnit()).write("</div>");
}

function renderTitle(rm: RenderWriter, item: ObjectListItem): void {
  const title = item._getTitleText().addStyleClass("qelMObjLTitle");
  // The item keeps this control between renderings and creates it without a title, so text and
  // direction have to be copied over each time.
  title.setProperty("textDirection", item.getTitleTextDirection(), true).setProperty("text", item.getTitle(), true);
  rm.write('<div style="display: -webkit-box; overflow: hidden">');
  rm.renderControl(title);
  rm.write("</div>");
}

/**
 * Leaves the div open: the caller writes the content and the closing tag. A false `markerClass`
 * stands for no extra class.
 */
function openColumn(rm: RenderWriter, styleClass: string, markerClass: string | false, isAlone: boolean): void {
  rm.write("<div").addClass(styleClass).addClass(markerClass);
  if (isAlone) rm.addStyle("width", "100%");
  rm.writeClasses().writeStyles().write(">");
}

export default ObjectListItemRenderer;

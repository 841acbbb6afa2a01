// The controls of one line. Texts from an item go through setters, where braces are no bindings.

import { showsItem } from "../../base/managed/atWork";
import type Control from "../../core/Control";
import Icon from "../../core/icon/Icon";
import { load } from "../../kit/load";
import BusyIndicator from "../busyIndicator/BusyIndicator";
import Button from "../button/Button";
import FlexItemData from "../flexBox/FlexItemData";
import HBox from "../flexBox/HBox";
import Image from "../image/Image";
import Input from "../input/Input";
import Link from "../link/Link";
import CustomListItem from "../list/items/CustomListItem";
import Label from "../text/Label";
import type UploadCollection from "./UploadCollection";
import type UploadCollectionItem from "./UploadCollectionItem";
import { isRenameRefused, isUploading, lineIdOf, postsForms } from "./workingList";

/**
 * Serves as the ending of the button's id, and decides its tooltip and handler.
 */
export type RemovalPart = "deleteButton" | "terminateButton";

const ICON_SIZE = "2.5rem";

/**
 * The handlers recognise parts by these endings, for example "item1-okButton", so a part renamed
 * here has to be renamed there too.
 */
const partId = (item: UploadCollectionItem, part: string) => `${item.getId()}-${part}`;

const row = (id: string, content: Control[]) => new (load("qel/ui/layout/HorizontalLayout"))(id, { content });

/** Returns the item's status and property values, which its line carries as fields. */
function snapshotOf(item: UploadCollectionItem): Record<string, unknown> {
  // The names come from the metadata, so a property added to the item is compared without a change
  // here. `_percentUploaded` is not among the values: progress alone does not make a line
  // outdated.
  const names = Object.keys(item.getMetadata().getAllProperties());
  return {
    _status: item._status,
    _bFailed: item._bFailed,
    ...Object.fromEntries(names.map((name) => [name, item.getProperty(name)])),
  };
}

/** Returns whether the line was built from the item as it is now. */
export function isLineOf(line: Control, item: UploadCollectionItem): boolean {
  // Reads the fields that `createLine` has put on the line. One value that differs is enough to
  // make the line outdated.
  const isSame = ([name, value]: [string, unknown]) => Reflect.get(line, name) === value;
  return line.getId() === lineIdOf(item.getId()) && Object.entries(snapshotOf(item)).every(isSame);
}

/**
 * Of three lines, index 0 is the first, 1 a middle one and 2 the last. A single line is tested
 * before the others because it would also pass as the first.
 */
export function positionClass(index: number, count: number): string {
  if (count === 1) return "qelMUCListSingleItem";
  if (index === 0) return "qelMUCListFirstItem";
  return index === count - 1 ? "qelMUCListLastItem" : "qelMUCListItem";
}

export const progressText = (collection: UploadCollection, item: UploadCollectionItem): string =>
  collection._oRb.getText("UPLOADCOLLECTION_UPLOADING", [item._percentUploaded]);

/**
 * Builds the line from three parts side by side: picture or busy indicator, texts, and buttons.
 * Their ids derive from the item's id, so an item can have only one such line at a time.
 */
export function createLine(collection: UploadCollection, item: UploadCollectionItem): CustomListItem {
  const content = [
    isUploading(item) ? createBusyIndicator(item) : createPicture(collection, item),
    createTexts(collection, item),
    createButtonRow(collection, item),
  ];
  const line = new CustomListItem(lineIdOf(item.getId()), { content }).addStyleClass("qelMUCItem");
  showsItem(line, item);
  // The values are those of this moment. `isLineOf` compares them with the item later to find out
  // whether the line can stay.
  return Object.assign(line, snapshotOf(item));
}

function createBusyIndicator(item: UploadCollectionItem): Control {
  // The label is the file name link, which `createNameLink` creates under the same id.
  return new BusyIndicator(partId(item, "ia_indicator"), {
    visible: true,
    size: ICON_SIZE,
    ariaLabelledBy: [partId(item, "ta_filenameHL")],
  }).addStyleClass("qelMUCloadingIcon");
}

function createPicture(collection: UploadCollection, item: UploadCollectionItem): Control {
  // A picture that opens nothing is decorative: it gets no press handler, and an icon no tooltip
  // either. That is so without an address, and for every item while a rename is refused.
  const decorative = isRenameRefused(collection) || !item.getUrl().trim();
  const picture = item.getThumbnailUrl()
    ? new Image(partId(item, "ia_imageHL"), { decorative }).setAlt(item.getFileName()).addStyleClass("qelMUCItemImage")
    : new Icon(partId(item, "ia_iconHL"), { decorative, size: ICON_SIZE })
        .setTooltip(decorative ? null : item.getFileName())
        .addStyleClass("qelMUCItemIcon")
        // Some file icons show letters, which must not be mirrored.
        .addStyleClass("qelUiIconSuppressMirrorInRTL");
  picture.setSrc(collection._getThumbnail(item.getThumbnailUrl(), item.getFileName()));
  if (!decorative) picture.attachPress((event) => collection._triggerLink(event, collection));
  return picture;
}

function createTexts(collection: UploadCollection, item: UploadCollectionItem): Control {
  // During an edit the box takes the place of both the name and the description, so neither link
  // nor date exists then.
  const content =
    item._status === "Edit"
      ? [
          new HBox(partId(item, "ta_extensionHL"))
            .addItem(createEditBox(collection, item))
            .addStyleClass("qelMUCEditHL"),
        ]
      : [createNameLink(collection, item), createDescription(collection, item)];
  const VerticalLayout = load("qel/ui/layout/VerticalLayout");
  return new VerticalLayout(partId(item, "ta_textVL"), { content }).addStyleClass("qelMUCText");
}

function createNameLink(collection: UploadCollection, item: UploadCollectionItem): Control {
  const link = new Link(partId(item, "ta_filenameHL"), {
    enabled: !isRenameRefused(collection),
    target: "_blank",
    // The link is given no address. The press goes through `_triggerLink`, which settles an open
    // edit before it opens the file.
    press: (event) => collection._triggerLink(event, collection),
  });
  return link.setText(item.getFileName()).addStyleClass("qelMUCFileName");
}

/**
 * Shows at most one label. The failure is tested first, so it wins over whatever status the item
 * has. An upload sent by posting a form has no progress to show and leaves the row empty.
 */
function createDescription(collection: UploadCollection, item: UploadCollectionItem): Control {
  const labels: Control[] = [];
  if (item._bFailed) {
    const failure = new Label(partId(item, "ta_failure")).setText(collection._oRb.getText("UPLOADCOLLECTION_FAILED"));
    labels.push(failure.addStyleClass("qelMUCFailure"));
  } else if (!isUploading(item)) {
    labels.push(new Label(partId(item, "ta_date")).setText(`${item.getUploadedDate()} ${item.getContributor()}`));
  } else if (!postsForms()) {
    const progress = new Label(partId(item, "ta_progress")).setText(progressText(collection, item));
    labels.push(progress.addStyleClass("qelMUCProgress"));
  }
  return row(partId(item, "ta_descriptionHL"), labels).addStyleClass("qelMUCDescriptionHL");
}

function createEditBox(collection: UploadCollection, item: UploadCollectionItem): Control {
  // Only the name can be edited. The extension stands beside the field as its description, and
  // `_handleOk` appends it again.
  const { name, extension } = collection._splitFilename(item.getFileName());
  const refused = item.errorState === "Error";
  const box = new Input(partId(item, "ta_editFileName"), {
    type: "Text",
    fieldWidth: "80%",
    valueState: refused ? "Error" : "None",
    valueStateText: collection._oRb.getText("UPLOADCOLLECTION_EXISTS"),
    showValueStateMessage: refused,
    placeholder: collection._oRb.getText("UPLOADCOLLECTION_FILE_NAME"),
    layoutData: new FlexItemData({ growFactor: 1 }),
  });
  // After a refusal the field keeps what the user typed, not the item's present name.
  box.setValue(refused ? item.changedFileName : name).setDescription(extension);

  // The limit counts the extension: with a maximum of 20, ".docx" leaves 15 characters for the
  // name. If nothing is left, as with a maximum of 0, the field gets no limit.
  const room = collection.getMaximumFilenameLength() - extension.length;
  if (room > 0) box.setProperty("maxLength", room, true);
  return box.addStyleClass("qelMUCEditBox");
}

/**
 * The row is created even when it has no buttons, as for an upload that posts a form.
 */
function createButtonRow(collection: UploadCollection, item: UploadCollectionItem): Control {
  return row(partId(item, "ba_innerHL"), createButtons(collection, item))
    .addStyleClass("qelMUCBtnHL")
    .toggleStyleClass("qelMUCEditMode", item._status === "Edit")
    .toggleStyleClass("qelMUCBtnNoFlex", postsForms());
}

function createButtons(collection: UploadCollection, item: UploadCollectionItem): Control[] {
  const textButton = (part: string, key: string) =>
    new Button(partId(item, part), { type: "Transparent", text: collection._oRb.getText(key) });

  switch (item._status) {
    case "uploading":
      // An upload sent by posting a form offers no button to end it.
      return postsForms() ? [] : [collection._createDeleteButton(item.getId(), "terminateButton", item)];
    case "Edit":
      // The list's click delegate acts on these two.
      return [
        textButton("okButton", "UPLOADCOLLECTION_OKBUTTON_TEXT").addStyleClass("qelMUCOkBtn"),
        textButton("cancelButton", "UPLOADCOLLECTION_CANCELBUTTON_TEXT").addStyleClass("qelMUCCancelBtn"),
      ];
    // Also takes items whose status is not set yet. A failed upload can only be removed, so it
    // gets no edit button.
    default: {
      const deleteButton = collection._createDeleteButton(item.getId(), "deleteButton", item);
      return item._bFailed ? [deleteButton] : [createEditButton(collection, item), deleteButton];
    }
  }
}

/**
 * Disabled on all lines while a rename is refused, so the user has to correct or cancel that one
 * first.
 */
function createEditButton(collection: UploadCollection, item: UploadCollectionItem): Button {
  return new Button(partId(item, "editButton"), {
    icon: "qel-icon://edit",
    type: "Transparent",
    tooltip: collection._oRb.getText("UPLOADCOLLECTION_RENAME"),
    enabled: item.getEnableEdit() && !isRenameRefused(collection),
    visible: item.getVisibleEdit(),
    press: (event) => collection._handleEdit(event, collection),
  }).addStyleClass("qelMUCEditBtn");
}

/**
 * Deleting a file and terminating an upload share this button, and the item's delete settings
 * govern both.
 */
export function createRemovalButton(
  collection: UploadCollection,
  itemId: string,
  part: RemovalPart,
  item: UploadCollectionItem,
): Button {
  const deletes = part === "deleteButton";
  return new Button(`${itemId}-${part}`, {
    icon: "qel-icon://sys-cancel",
    type: "Transparent",
    tooltip: collection._oRb.getText(deletes ? "UPLOADCOLLECTION_DELETE_TITLE" : "UPLOADCOLLECTION_TERMINATE_TITLE"),
    enabled: item.getEnableDelete() && !isRenameRefused(collection),
    visible: item.getVisibleDelete(),
    // The handler is looked up on the collection at the time of the press, so a method overridden
    // there takes effect.
    press: (event) => collection[deletes ? "_handleDelete" : "_handleTerminate"](event, collection),
  }).addStyleClass("qelMUCDeleteBtn");
}

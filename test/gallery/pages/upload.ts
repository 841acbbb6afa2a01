/*
 * Scenes of single file uploaders and of upload collections in their various states. No scene
 * starts a transfer: files in progress or failed are imitated by setting internal fields on the
 * items.
 */
import UploadCollection from "../../../src/m/uploadCollection/UploadCollection";
import UploadCollectionItem from "../../../src/m/uploadCollection/UploadCollectionItem";
import FileUploader from "../../../src/unified/fileUploader/FileUploader";
import { type GalleryPage, screen } from "../scenes";

const uploadUrl = "/services/upload";

const stored = (fileName: string) =>
  new UploadCollectionItem({ fileName, url: "#", uploadedDate: "3 March", contributor: "Planning" });

/**
 * Called without arguments it gives a collection with no items, which the Empty scene uses to show
 * its text.
 */
const attachments = (...items: UploadCollectionItem[]) =>
  new UploadCollection({
    uploadUrl,
    multiple: true,
    items,
    uploadComplete: (event) => event.getSource().invalidate(),
    // The collection's item is removed here by destroying it; an event without an item changes
    // nothing.
    fileDeleted: (event) => event.getParameter("item")?.destroy(),
  });

/**
 * Object.assign sets _status and its companions after construction, since they are internal fields
 * and not constructor settings. Thus site.png stands at 40 percent and film.mov appears as failed.
 */
export default {
  "File uploaders": () => [
    new FileUploader({ uploadUrl, placeholder: "Choose a file", uploadOnChange: true }),
    new FileUploader({ value: "drawing.exe", valueState: "Error", width: "100%", style: "Emphasized" }),
    new FileUploader({ value: "report.pdf", enabled: false }),
    new FileUploader({ buttonOnly: true, buttonText: "Attach", icon: "qel-icon://attachment" }),
    new FileUploader({ buttonOnly: true, iconOnly: true, icon: "qel-icon://upload", style: "Transparent" }),
  ],

  Attachments: () =>
    attachments(
      Object.assign(new UploadCollectionItem({ fileName: "site.png" }), { _status: "uploading", _percentUploaded: 40 }),
      Object.assign(new UploadCollectionItem({ fileName: "film.mov" }), { _status: "display", _bFailed: true }),
      stored("Quarterly report with a name that is too long for a phone.pdf"),
      stored("budget.xlsx").setEnableEdit(false),
      stored("notes.txt").setVisibleEdit(false).setVisibleDelete(false),
    ),

  Empty: () => attachments().setNoDataText("No attachments yet"),

  Renaming: screen(
    () => attachments(stored("offer.docx"), stored("slides.pptx")),
    (collection) => {
      // Editing is started through the internal handler, with a plain object whose getSource
      // returns the first row, offer.docx, in place of a real event. The rerender that follows
      // brings the changed state onto the page.
      collection._handleEdit({ getSource: () => collection._oList.getItems()[0] }, collection);
      collection.rerender();
    },
  ),
} satisfies GalleryPage;

import { declareClass, published } from "../../base/classes";
import Element from "../../core/Element";

export type ItemStatus = "uploading" | "display" | "Edit" | "toBeDeleted";

/** One file of an upload collection. */
@published
export default class UploadCollectionItem extends declareClass(Element, "qel.m.UploadCollectionItem", {
  library: "qel.m",
  properties: {
    contributor: { type: "string", group: "Data" },
    /** The application's key for the file, handed back in `fileDeleted` and `fileRenamed`. */
    documentId: { type: "string" },
    /** The file's name. Its extension chooses the icon. */
    fileName: { type: "string" },
    fileSize: { type: "float" },
    mimeType: { type: "string" },
    /** A picture in place of the icon. */
    thumbnailUrl: { type: "string" },
    uploadedDate: { type: "string" },
    /** The file's address, which opens in a new window when the user presses the name or the icon. */
    url: { type: "string" },
    enableEdit: { type: "boolean", group: "Behavior", defaultValue: true },
    enableDelete: { type: "boolean", group: "Behavior", defaultValue: true },
    visibleEdit: { type: "boolean", group: "Behavior", defaultValue: true },
    visibleDelete: { type: "boolean", group: "Behavior", defaultValue: true },
  },
}) {
  // The collection keeps these.

  /** The state of the item's line. Not set until the item is first shown. */
  _status?: ItemStatus;
  _percentUploaded?: number;
  /** The request id of the choice that made the item. */
  _requestIdName?: string;
  /** Whether the server has refused the upload, or has not been reached. The line says so until the user removes it. */
  _bFailed?: boolean;
  /** The size in bytes of a chosen file. */
  fileSize?: number;
  /** Set while a new name, `changedFileName`, is refused. */
  errorState?: "Error";
  changedFileName?: string;
}

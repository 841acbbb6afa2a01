/*
 * Writes the uploader's markup as one form that posts into a frame named after the uploader's id.
 * Inside it come the text field and the button, then a mask with the hidden fields that travel
 * with a post. `render` and its helpers share the writer, so their order is the order of the
 * markup, and an element may be opened in one function and closed in another.
 */
import { addWidth } from "../../core/rendering/attributes";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import { isSafeUrl } from "../../kit/urlSafety";
import { dataField, type Pair, pairOf } from "./fields";
import type FileUploader from "./FileUploader";

/** Writes everything but the file input, which the uploader puts into the mask after each rendering. */
const FileUploaderRenderer = {
  render(rm: RenderWriter, uploader: FileUploader): void {
    rm.write("<div").writeControlData(uploader).addClass("qelUiFup");
    if (!uploader.getButtonOnly()) addWidth(rm, uploader.getWidth());
    rm.writeClasses().writeStyles().write(">");
    openForm(rm, uploader);

    rm.write("<div").addClass(!uploader.bMobileLib && "qelUiFupInp");
    rm.writeAccessibilityState({ role: "textbox", readonly: true, labelledby: uploader.oBrowse.getId() });
    rm.writeClasses().write(">");
    renderGroup(rm, uploader);
    renderMask(rm, uploader);
    rm.write("</div></form></div>");
  },
};

/**
 * Leaves the form open: the last write in `render` closes it, after the field, the button and the
 * mask.
 */
function openForm(rm: RenderWriter, uploader: FileUploader): void {
  const url = uploader.getUploadUrl();
  rm.write('<form style="display:inline-block" enctype="multipart/form-data" method="post"');
  // An address that fails the check becomes an empty action here. `submitForm` sets the action
  // again before it posts.
  rm.writeAttribute("id", `${uploader.getId()}-fu_form`).writeAttributeEscaped("action", isSafeUrl(url) ? url : "");
  rm.writeAttribute("target", `${uploader.getId()}-frame`).write(">");
}

function renderGroup(rm: RenderWriter, uploader: FileUploader): void {
  rm.write('<div class="qelUiFupGroup" border="0" cellPadding="0" cellSpacing="0"><div>');
  // The text field is rendered in button-only mode too, but hidden, so its DOM node exists in both
  // modes.
  rm.write(uploader.getButtonOnly() ? '<div style="display:none">' : "<div>").renderControl(uploader.oFilePath);
  rm.write("</div><div>").renderControl(uploader.oBrowse);
  rm.write("</div></div></div>");
}

function renderMask(rm: RenderWriter, uploader: FileUploader): void {
  rm.write('<div class="qelUiFupInputMask"><input type="hidden" name="_charset_">');
  // The id lets `submitForm` find this field. Parameter fields must come after it, since
  // `submitForm` replaces everything that follows.
  renderHiddenField(rm, dataField(uploader), `${uploader.getId()}-fu_data`);
  for (const parameter of uploader.getParameters()) renderHiddenField(rm, pairOf(parameter));
  rm.write("</div>");
}

function renderHiddenField(rm: RenderWriter, { name, value }: Pair, id?: string): void {
  rm.write('<input type="hidden"');
  if (id) rm.writeAttribute("id", id);
  rm.writeAttributeEscaped("name", name).writeAttributeEscaped("value", value).write(">");
}

export default FileUploaderRenderer;

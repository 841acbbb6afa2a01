import { isA } from "../../base/classes";
import IconPool from "../../core/icon/IconPool";
import Bar from "../bar/Bar";
import ImageHelper from "../shared/ImageHelper";
import Title from "../text/Title";
import type Dialog from "./Dialog";

/** Marks a header bar, and the title in the built-in one. */
export const TITLE_CLASS = "qelMDialogTitle";

export function ensureBar(dialog: Dialog): Bar {
  if (!dialog._header) {
    dialog._header = new Bar(`${dialog.getId()}-header`).addStyleClass(TITLE_CLASS);
    dialog.setAggregation("_header", dialog._header, true);
  }
  return dialog._header;
}

export function showTitle(dialog: Dialog, text: string): void {
  if (!dialog._headerTitle) {
    dialog._headerTitle = new Title(`${dialog.getId()}-title`, { level: "H1" }).addStyleClass(TITLE_CLASS);
    ensureBar(dialog).addContentMiddle(dialog._headerTitle);
  }
  dialog._headerTitle.setText(text);
}

/** Shows an icon in the header, or removes it. Its control is reused unless a glyph replaces an image or the reverse. */
export function showIcon(dialog: Dialog, src: string): void {
  const current = dialog._iconImage;
  if (src && current && isA(current, "qel.ui.core.Icon") === IconPool.isIconURI(src)) {
    current.setSrc(src);
    return;
  }
  current?.destroy();
  dialog._iconImage = undefined;
  if (!src) return;

  const bar = ensureBar(dialog);
  dialog._iconImage = ImageHelper.getImageControl(`${dialog.getId()}-icon`, null, bar, { src }, ["qelMDialogIcon"]);
  dialog._iconImage?.setParent(null);
  bar.insertContentMiddle(dialog._iconImage, 0);
}

/**
 * Lays out the header bars now. They are rendered before the dialog has its width, and would notice only after the
 * opening.
 */
export function layOutBars(dialog: Dialog): void {
  for (const bar of [dialog._getAnyHeader(), dialog.getSubHeader()]) {
    if (isA(bar, "qel.m.Bar")) bar._handleResize();
  }
}

// The picture of a feed's author.

import IconPool from "../../core/icon/IconPool";
import type { RenderWriter } from "../../core/rendering/RenderManager";

export const iconOrPlaceholder = (icon: string): string => icon || (IconPool.getIconURI("person-placeholder") ?? "");

/**
 * The caller writes the content and the closing tag. Pass the item's own icon, not the
 * placeholder's address, or the default style is lost.
 */
export function openFigure(rm: RenderWriter, ownerId: string, styleClass: string, icon: string): void {
  rm.write(`<figure id="${ownerId}-figure"`).addClass(styleClass);
  if (!icon) rm.addClass("qelMFeedListItemIsDefaultIcon");
  rm.writeClasses().write(">");
}

import { TextDirection } from "../../core/enums";
import { getCore } from "../../kit/core";

export function opposesPage(direction: TextDirection): boolean {
  return direction === (getCore().getConfiguration().getRTL() ? TextDirection.LTR : TextDirection.RTL);
}

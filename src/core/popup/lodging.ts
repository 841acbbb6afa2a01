import { isA, type Optional } from "../../base/classes";
import { getCore } from "../../kit/core";
import type Control from "../Control";
import { getStaticArea, type PopupContent } from "./content";
import { CHANNEL } from "./protocol";

/** Makes the static UI area the parent of a control that has none, so that it gets models and is rendered while shown. */
export class Lodging {
  private _oLodger?: Control;

  moveIn(content: Optional<PopupContent>): void {
    if (!isA(content, "qel.ui.core.Control") || content.bIsDestroyed || content.getParent()) return;
    getStaticArea().addContent(content, true);
    this._oLodger = content;
  }

  moveOut(): void {
    const lodger = this._oLodger;
    if (!lodger) return;
    this._oLodger = undefined;

    const domNode = lodger.getDomRef();
    if (domNode) getCore().getEventBus().publish(CHANNEL, "__beforePopupClose", { domNode });
    const staticArea = getStaticArea();
    if (lodger.getParent() === staticArea) staticArea.removeContent(lodger, true);
  }
}

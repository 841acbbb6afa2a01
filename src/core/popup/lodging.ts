import { isA, type Optional } from "../../base/classes";
import { getCore } from "../../kit/core";
import type Control from "../Control";
import type UIArea from "../UIArea";
import { getStaticArea, type PopupContent } from "./content";
import { CHANNEL } from "./protocol";

const areaOf = (control: Control) => Object.getPrototypeOf(control).getUIArea.call(control) as UIArea | null;

/**
 * Has the static UI area render a control while it is shown. It becomes the parent of one that has none, so that the control
 * also gets models. One whose parent is in no area, such as a view that is not in the page, belongs to it until then.
 */
export class Lodging {
  private _oLodger?: Control;

  moveIn(content: Optional<PopupContent>): void {
    if (!isA(content, "qel.ui.core.Control") || content.bIsDestroyed || content.getUIArea()) return;
    if (content.getParent()) content.getUIArea = () => areaOf(content) ?? getStaticArea();
    else getStaticArea().addContent(content, true);
    this._oLodger = content;
  }

  moveOut(): void {
    const lodger = this._oLodger;
    if (!lodger) return;
    this._oLodger = undefined;
    Reflect.deleteProperty(lodger, "getUIArea");

    const domNode = lodger.getDomRef();
    if (domNode) getCore().getEventBus().publish(CHANNEL, "__beforePopupClose", { domNode });
    const staticArea = getStaticArea();
    if (lodger.getParent() === staticArea) staticArea.removeContent(lodger, true);
  }
}

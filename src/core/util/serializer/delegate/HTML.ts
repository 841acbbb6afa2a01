/*
 * Turns each control of a tree into nested `div` elements. `start` leaves its tag open after the
 * attributes, `middle` closes that tag, and the wrappers of the aggregations, the default one
 * included, follow before `end`. A single `SettingsWriter` serves the whole walk and keeps the ids
 * of the first tree it meets, so an instance is good for one tree.
 */
import { declareClass, published } from "../../../../base/classes";
import type ManagedObject from "../../../../base/ManagedObject";
import { hyphen } from "../../../../kit/strings";
import { AGGREGATION_ATTRIBUTE, TYPE_ATTRIBUTE } from "../../../declarative/htmlNodes";
import Delegate from "./Delegate";
import { type ControlIdCallback, type HandlerNameCallback, SettingsWriter } from "./settingsWriter";

/** Writes controls as the declarative markup of an HTML view. */
@published
export default class HTML extends declareClass(Delegate, "qel.ui.core.util.serializer.delegate.HTML") {
  private readonly _oSettings: SettingsWriter;

  constructor(getControlId?: ControlIdCallback, getEventHandlerName?: HandlerNameCallback) {
    super();
    this._oSettings = new SettingsWriter(toAttributeName, getControlId, getEventHandlerName);
  }

  override start(control: ManagedObject): string {
    return `<div ${TYPE_ATTRIBUTE}="${control.getMetadata().getName()}"${this._oSettings.write(control)}`;
  }

  override middle(): string {
    return ">";
  }

  override end(): string {
    return "</div>";
  }

  override startAggregation(_control: ManagedObject, aggregation: string): string {
    return `<div ${AGGREGATION_ATTRIBUTE}="${aggregation}">`;
  }

  override endAggregation(): string {
    return "</div>";
  }
}

/**
 * Only `id` and `class` stay native attributes; `text`, for example, becomes `data-text`.
 */
function toAttributeName(settingName: string): string {
  return settingName === "id" || settingName === "class" ? settingName : `data-${hyphen(settingName)}`;
}

/*
 * Produces the text of an HTML view from the controls that a view holds at the moment of the call.
 * The constructor only stores its arguments; serialize creates an HTML delegate with the two
 * callbacks, has the view's content written through it, and wraps the result in a template element
 * that carries the controller's name.
 */
import { declareClass, published } from "../../../base/classes";
import EventProvider from "../../../base/EventProvider";
import { prettyPrintXML } from "../../../platform/prettyXml";
import type View from "../../mvc/View";
import HTML from "./delegate/HTML";
import type { ControlIdCallback, HandlerNameCallback } from "./delegate/settingsWriter";
import { controllerAttribute, serializeContent } from "./viewContent";

/** Writes the controls of a live view as the definition of an HTML view. */
@published
export default class HTMLViewSerializer extends declareClass(
  EventProvider,
  "qel.ui.core.util.serializer.HTMLViewSerializer",
) {
  _oView: View;
  _oWindow?: Window | null;
  _fnGetControlId?: ControlIdCallback;
  _fnGetEventHandlerName?: HandlerNameCallback;

  /** @param ownerWindow the window whose framework the view belongs to */
  constructor(
    view: View,
    ownerWindow?: Window | null,
    getControlId?: ControlIdCallback,
    getEventHandlerName?: HandlerNameCallback,
  ) {
    super();
    this._oView = view;
    this._oWindow = ownerWindow;
    this._fnGetControlId = getControlId;
    this._fnGetEventHandlerName = getEventHandlerName;
  }

  serialize(): string {
    const delegate = new HTML(this._fnGetControlId, this._fnGetEventHandlerName);
    const content = serializeContent(this._oView, delegate, this._oWindow);
    const attribute = controllerAttribute(this._oView, "data-controller-name");
    // The attribute follows the tag name directly, so its text has to bring its own leading blank.
    return prettyPrintXML(`<template${attribute} >${content}</template>`);
  }
}

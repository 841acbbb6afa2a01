import { isA } from "../../base/classes";
import type Control from "../../core/Control";
import type { TextDirection } from "../../core/enums";
import { load } from "../../kit/load";
import type Dialog from "../dialog/Dialog";
import Text from "../text/Text";

export type Message = string | Control;

const MESSAGE_CLASS = "qelMMsgBoxText";

/** Returns the control for a message, if that is a text or a control. A text from a bundle may be a `String` object. */
export function createMessage(message: unknown, textDirection?: TextDirection): Control | undefined {
  if (typeof message === "string" || message instanceof String) {
    return new Text({ textDirection }).setText(String(message)).addStyleClass(MESSAGE_CLASS);
  }
  return isA(message, "qel.ui.core.Control") ? message.addStyleClass(MESSAGE_CLASS) : undefined;
}

/** Creates the message with a link that gives way to the details. Few boxes have any, so their controls load only now. */
export function createMessageWithDetails(
  dialog: Dialog,
  message: Message,
  details: string | undefined,
  linkText: string,
): Control {
  const Link = load("qel/m/Link");
  const TextArea = load("qel/m/TextArea");
  const VerticalLayout = load("qel/ui/layout/VerticalLayout");

  const link = new Link().setText(linkText).addStyleClass("qelMMessageBoxLinkText");
  const area = new TextArea({ editable: false, visible: false })
    .setValue(details)
    .addStyleClass("qelMMessageBoxDetails");
  const layout = new VerticalLayout({ width: "100%" })
    .addContent(createMessage(message))
    .addContent(link)
    .addContent(area);
  link.attachPress(() => {
    area.setVisible(true);
    link.setVisible(false);
    // Now, or the focus would be given to the link that is about to go.
    layout.rerender();
    dialog._setInitialFocus();
  });
  return layout.addStyleClass(MESSAGE_CLASS);
}

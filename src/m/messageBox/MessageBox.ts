import { isA } from "../../base/classes";
import type Control from "../../core/Control";
import ElementMetadata from "../../core/ElementMetadata";
import type { TextDirection } from "../../core/enums";
import IconPool from "../../core/icon/IconPool";
import { getCore } from "../../kit/core";
import { getOwn, withDefaults } from "../../kit/objects";
import { stillAnswering } from "../../kit/userEvent";
import Button from "../button/Button";
import Dialog from "../dialog/Dialog";
import { createMessage, createMessageWithDetails, type Message } from "./content";

/** The actions with a translated button text. Any other text is an action too, and is shown as it is. */
const Action = {
  OK: "OK",
  CANCEL: "CANCEL",
  YES: "YES",
  NO: "NO",
  ABORT: "ABORT",
  RETRY: "RETRY",
  IGNORE: "IGNORE",
  CLOSE: "CLOSE",
  DELETE: "DELETE",
} as const;

const Icon = {
  /** No icon of its own. Where a box has a default icon, as `confirm` does, that stays. */
  NONE: undefined,
  INFORMATION: "INFORMATION",
  WARNING: "WARNING",
  ERROR: "ERROR",
  SUCCESS: "SUCCESS",
  QUESTION: "QUESTION",
} as const;

export type MessageBoxIcon = (typeof Icon)[keyof typeof Icon];

/** Gets the action of the pressed button, or null if the box was closed in another way. */
export type CloseHandler = (action: string | null) => unknown;

export interface MessageBoxOptions {
  icon?: MessageBoxIcon;
  title?: string;
  /** The actions to offer, each as a button, in this order. */
  actions?: string | string[];
  /** Runs when the box has closed, just before it is destroyed. */
  onClose?: CloseHandler;
  id?: string;
  styleClass?: string;
  /** What gets the focus: an action, the text of a button, or a control in the message. */
  initialFocus?: string | Control | null;
  textDirection?: TextDirection;
  verticalScrolling?: boolean;
  horizontalScrolling?: boolean;
  /** A longer text that a link below the message reveals. */
  details?: string;
}

type Options = MessageBoxOptions;
type ShowInOrder = [
  icon: MessageBoxIcon,
  title?: string,
  actions?: string | string[],
  onClose?: CloseHandler,
  id?: string,
  styleClass?: string,
];
type AskInOrder = [onClose: CloseHandler | undefined, title?: string, id?: string, styleClass?: string];
type Arguments<InOrder> = [options?: Options | null] | InOrder;

const LOOKS: Record<string, { icon: string; styleClass: string }> = {
  INFORMATION: { icon: "message-information", styleClass: "qelMMessageBoxInfo" },
  WARNING: { icon: "message-warning", styleClass: "qelMMessageBoxWarning" },
  ERROR: { icon: "message-error", styleClass: "qelMMessageBoxError" },
  SUCCESS: { icon: "message-success", styleClass: "qelMMessageBoxSuccess" },
  QUESTION: { icon: "question-mark", styleClass: "qelMMessageBoxQuestion" },
};

const bundle = getCore().getLibraryResourceBundle("qel.m");

/**
 * Shows a message in a dialog of its own and reports the user's choice to `onClose`; the caller is not blocked. The
 * dialog is destroyed when it has closed, and with it a control that was given as the message.
 */
const MessageBox = {
  Action,
  Icon,

  /** Shows a message with any icon, title and actions; by default with an OK button alone. */
  show(message: Message, ...args: Arguments<ShowInOrder>): void {
    const given = readShowArguments(args);
    const hasDetails = Object.hasOwn(given, "details");
    const detailDefaults = hasDetails && { icon: Icon.INFORMATION, actions: [Action.OK, Action.CANCEL] };
    const options: Options = withDefaults(given, { id: ElementMetadata.uid("mbox"), ...detailDefaults });

    const dialog = createDialog(options);
    const content = hasDetails
      ? createMessageWithDetails(dialog, message, options.details, bundle.getText("MSGBOX_LINK_TITLE"))
      : createMessage(message, options.textDirection);
    if (content) dialog.addAriaDescribedBy(content);
    dialog.addContent(content).open();
  },

  /** Shows a message with an OK button. */
  alert(message: Message, ...args: Arguments<AskInOrder>): void {
    const defaults = {
      title: bundle.getText("MSGBOX_TITLE_ALERT"),
      actions: Action.OK,
      id: ElementMetadata.uid("alert"),
    };
    return MessageBox.show(message, withDefaults(readAskArguments(args), defaults));
  },

  /** Shows a question with an OK and a Cancel button. */
  confirm(message: Message, ...args: Arguments<AskInOrder>): void {
    const defaults = {
      icon: Icon.QUESTION,
      title: bundle.getText("MSGBOX_TITLE_CONFIRM"),
      actions: [Action.OK, Action.CANCEL],
      id: ElementMetadata.uid("confirm"),
    };
    return MessageBox.show(message, withDefaults(readAskArguments(args), defaults));
  },
};

function isInOrder<InOrder extends unknown[]>(
  args: Arguments<InOrder>,
  firstType: "string" | "function",
): args is InOrder {
  return typeof args[0] === firstType || args.length > 1;
}

function readShowArguments(args: Arguments<ShowInOrder>): Options {
  if (!isInOrder<ShowInOrder>(args, "string")) return args[0] ?? {};
  const [icon, title, actions, onClose, id, styleClass] = args;
  return { icon, title, actions, onClose, id, styleClass };
}

function readAskArguments(args: Arguments<AskInOrder>): Options {
  if (!isInOrder<AskInOrder>(args, "function")) return args[0] ?? {};
  const [onClose, title, id, styleClass] = args;
  return { onClose, title, id, styleClass };
}

function createDialog(options: Options): Dialog {
  const { id, verticalScrolling, horizontalScrolling, title, styleClass } = options;
  const dialog = new Dialog(id, { type: "Message", verticalScrolling, horizontalScrolling });
  dialog.addEventDelegate({ onAfterRendering: () => dialog.$().attr("role", "alertdialog") });
  if (title) dialog.setTitle(title);
  const look = getOwn(LOOKS, options.icon ?? "");
  if (look) dialog.setIcon(IconPool.getIconURI(look.icon)).addStyleClass(look.styleClass);
  if (styleClass) dialog.addStyleClass(styleClass);
  offerActions(dialog, options);
  return dialog;
}

function offerActions(dialog: Dialog, { actions, initialFocus, onClose }: Options): void {
  let result: string | null = null;
  const listed = [actions ?? []].flat();
  const buttons = (listed.length > 0 ? listed : [Action.OK]).map((action) =>
    new Button(ElementMetadata.uid("mbox-btn-")).setText(textOf(action)).attachPress(() => {
      result = action;
      dialog.close();
    }),
  );

  if (buttons.length > 2) for (const button of buttons) dialog.addButton(button);
  else dialog.setBeginButton(buttons[0]).setEndButton(buttons[1]);
  dialog.setInitialFocus(findFocusTarget(initialFocus, buttons));

  const answer = stillAnswering(() => typeof onClose === "function" && onClose(result));
  dialog.attachEventOnce("afterClose", () => {
    try {
      answer();
    } finally {
      dialog.destroy();
    }
  });
}

function textOf(action: string): string {
  return Object.hasOwn(Action, action) ? bundle.getText(`MSGBOX_${action}`) : action;
}

function findFocusTarget(wanted: Options["initialFocus"], buttons: Button[]): Control | undefined {
  if (typeof wanted !== "string") return isA(wanted, "qel.ui.core.Control") ? wanted : undefined;
  return buttons.find((button) => button.getText().toLowerCase() === textOf(wanted).toLowerCase());
}

export default MessageBox;

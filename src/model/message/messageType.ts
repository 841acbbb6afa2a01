/*
 * Declares the severities once, as a runtime object for checks and as a type.
 */
import { declareEnum, type EnumValue } from "../../base/classes";

/** The severity of a message. */
export const MessageType = declareEnum("qel.ui.core.MessageType", [
  "Error",
  "Warning",
  "Success",
  "Information",
  "None",
]);
export type MessageType = EnumValue<typeof MessageType>;

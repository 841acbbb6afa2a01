import Exception from "../base/Exception";

/** Thrown by a type that cannot turn a model value into the value of a property. */
export default class FormatException extends Exception {
  override name = "FormatException";
}

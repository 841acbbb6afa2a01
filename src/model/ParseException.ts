import Exception from "../base/Exception";

/** Thrown by a type that cannot turn the value of a property into a model value. */
export default class ParseException extends Exception {
  override name = "ParseException";
}

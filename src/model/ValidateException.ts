import Exception from "../base/Exception";

/** Thrown by a type when a value violates its constraints. */
export default class ValidateException extends Exception {
  override name = "ValidateException";
  /** The names of the constraints, such as "minimum". */
  violatedConstraints?: string[];

  constructor(message: string, violatedConstraints?: string[]) {
    super(message);
    this.violatedConstraints = violatedConstraints;
  }
}

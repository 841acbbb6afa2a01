/** The base of the failures that the framework expects, and tells apart by class. It records no stack. */
export default class Exception implements Error {
  name = "Exception";
  message: string;

  constructor(message = "") {
    this.message = message;
  }

  toString(): string {
    return `${this.name}: ${this.message}`;
  }
}

Object.setPrototypeOf(Exception.prototype, Error.prototype);

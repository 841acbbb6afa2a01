import { log } from "../../../kit/log";
import { serializeXML } from "../../../kit/xml";

const COMPONENT = "qel.ui.core.util.XMLPreprocessor";
const { isLoggable } = log.getLogger(COMPONENT);

/** Words the messages of one run: the caller, a text, and the element in question. */
export class Reporter {
  constructor(private readonly caller: string) {}

  error(text: string, element: Element): Error {
    return new Error(this.describe(text, element));
  }

  warn(text: string, element: Element, details?: unknown): void {
    if (isLoggable(log.Level.WARNING)) log.warning(this.describe(text, element), details, COMPONENT);
  }

  debug(text: string, element: Element, details: unknown): void {
    if (isLoggable(log.Level.DEBUG)) log.debug(this.describe(text, element), details, COMPONENT);
  }

  /** Marks the element in the tree, and logs the document in which it stands. */
  reportCycle(fragment: Element, name: string): void {
    fragment.append("Error: Stopped due to cyclic fragment reference");
    const details = serializeXML(fragment.ownerDocument.documentElement);
    log.error(`Stopped due to cyclic reference in fragment ${name}`, details, COMPONENT);
  }

  private describe(text: string, element: Element): string {
    return `${this.caller}: ${text}${serializeSingleElement(element)}`;
  }
}

/** Returns an element's start tag for use in a message. Nothing is escaped. */
function serializeSingleElement(element: Element): string {
  const attributes = Array.from(element.attributes, ({ name, value }) => ` ${name}="${value}"`);
  return `<${element.nodeName}${attributes.join("")}${element.hasChildNodes() ? ">" : "/>"}`;
}

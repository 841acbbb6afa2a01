import { declareClass, published } from "../../base/classes";
import { encodeURL } from "../../kit/encoders";
import { sendRequest } from "../../kit/http";
import { log } from "../../kit/log";
import SearchProvider, { type SuggestCallback } from "./SearchProvider";

const fromXml = (answer: Document) => Array.from(answer.getElementsByTagName("Text"), (node) => node.textContent);
const fromJson = (answer: [query: string, completions: string[]]) => answer?.[1];

/** Fetches suggestions from a service that answers in the OpenSearch Suggestions form, or with `Text` elements in XML. */
@published
export default class OpenSearchProvider extends declareClass(SearchProvider, "qel.ui.core.search.OpenSearchProvider", {
  library: "qel.ui.core",
  properties: {
    /** The service's URL, with "{searchTerms}" where the term goes. Another domain may need a proxy. */
    suggestUrl: { type: "qel.ui.core.URI", group: "Misc" },
    /** The form of the answer: "json" or "xml". */
    suggestType: { type: "string", group: "Misc", defaultValue: "json" },
  },
}) {
  override suggest(value: string, callback: SuggestCallback): void {
    const template = this.getSuggestUrl();
    if (!template) return;

    const isXml = this.getSuggestType().toLowerCase() === "xml";
    sendRequest<never>({
      url: template.replace("{searchTerms}", encodeURL(value)),
      dataType: isXml ? "xml" : "json",
      success: (answer) => callback(value, isXml ? fromXml(answer) : fromJson(answer)),
      error: ({ responseText, status }, failure) =>
        log.fatal(`The following problem occurred: ${failure}`, `${responseText ?? ""},${status}`),
    });
  }
}

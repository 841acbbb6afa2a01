import { declareClass, published } from "../../base/classes";
import { log } from "../../kit/log";
import Element from "../Element";

/** Receives the search term as it was given, and the suggestions for it. */
export type SuggestCallback = (value: string, suggestions: string[]) => void;

/** The base of the providers that give suggestions for a search term while it is typed. */
@published
export default class SearchProvider extends declareClass(Element, "qel.ui.core.search.SearchProvider", {
  library: "qel.ui.core",
  properties: {
    icon: { type: "string", group: "Misc" },
  },
}) {
  /** Fetches the suggestions for a term and passes them to the callback. After a failure the callback is not called. */
  suggest(_value: string, _callback: SuggestCallback): void {
    log.warning(
      "qel.ui.core.search.SearchProvider is the abstract base class for all SearchProviders. " +
        "Do not create instances of this class, but use a concrete sub class instead.",
    );
  }
}

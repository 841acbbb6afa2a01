import { declareClass, published } from "../../base/classes";
import { log } from "../../kit/log";
import Element from "../Element";

/** Gets the term as it was given, and the suggestions for it. */
export type SuggestCallback = (value: string, suggestions: string[]) => void;

/** The base of the providers that give suggestions for a search term while it is typed. */
@published
export default class SearchProvider extends declareClass(Element, "qel.ui.core.search.SearchProvider", {
  library: "qel.ui.core",
  properties: {
    icon: { type: "string", group: "Misc" },
  },
}) {
  /** Calls back later, when there are suggestions; after a failure it never does. */
  suggest(_value: string, _callback: SuggestCallback): void {
    log.warning(
      "qel.ui.core.search.SearchProvider is the abstract base class for all SearchProviders. " +
        "Do not create instances of this class, but use a concrete sub class instead.",
    );
  }
}

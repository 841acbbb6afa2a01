import { declareClass, published } from "../../base/classes";
import ManagedObject from "../../base/ManagedObject";
import { log } from "../../kit/log";
import type Column from "../table/Column";
import type { ColumnState } from "./columnStates";

/** What is stored for a table. It holds plain values only, so it can be written as JSON. */
export interface PersoBundle {
  aColumns: ColumnState[];
}

/** A deferred object or a promise. */
type Answer<Value = unknown> = PromiseLike<Value> | void;

/** The base of services that keep a user's choice and order of a table's columns. */
@published
export default class TablePersoProvider extends declareClass(ManagedObject, "qel.m.TablePersoProvider", {
  abstract: true,
  library: "qel.m",
}) {
  override init(): void {
    log.warning(
      "This is the abstract base class for a TablePersoProvider. Do not create instances of this class, but use a " +
        "concrete sub class instead.",
    );
    log.debug("TablePersoProvider init");
  }

  /** Resolves with the stored bundle, or with nothing if there is none. */
  getPersData(): Answer<PersoBundle | null | undefined> {
    log.debug("TablePersoProvider getPersData");
  }

  /** Replaces the stored bundle as a whole. */
  setPersData(_bundle: PersoBundle): Answer {
    log.debug("TablePersoProvider setPersData");
  }

  /** Deletes the stored bundle. */
  delPersData(): Answer {
    log.debug("TablePersoProvider delPersData");
  }

  /** Resets the stored bundle, so that `getPersData` gives the initial state again. */
  resetPersData(): Answer {
    log.debug("TablePersoProvider resetPersData");
  }

  /** Returns the column's name in the dialog, or null to use its header's text. */
  getCaption(_column: Column): string | null {
    return null;
  }

  /** Returns the column's group in the dialog, or null. Called only if the columns are grouped. */
  getGroup(_column: Column): unknown {
    return null;
  }
}

// Where the data comes from: the page's own memory, or a service that others use too.

import { vi } from "vitest";
import JSONModel from "../../src/model/json/JSONModel";
import type Model from "../../src/model/Model";
import ODataModel from "../../src/model/odata/v2/ODataModel";
import { HeldService } from "../support/heldService";
import type { Entry, Store } from "./world";

export interface Source {
  readonly model: Model;
  /** Puts a new model with a copy of the data in the place of the present one. */
  renew?(): void;
  /** Opens the list at a path. */
  open(path: string): Store;
  /** Sends an answer that is due, and returns whether there was one. */
  answer(): boolean;
  close(): void;
}

export function keepInMemory(): Source {
  let model = new JSONModel({ records: [], choices: [] });
  return {
    get model() {
      return model;
    },
    renew() {
      model = new JSONModel(structuredClone(model.getData()));
    },
    open: (path) => ({
      read: () => model.getProperty(path) as Entry[],
      write: (entries) => void model.setProperty(path, entries),
    }),
    answer: () => false,
    close: () => model.destroy(),
  };
}

/** The entries change in the service, and the page reads them again. What the person has entered waits in the model. */
export function keepInService(): Source {
  const service = new HeldService({});
  const model = new ODataModel(service.url, {
    useBatch: false,
    defaultBindingMode: "TwoWay",
    defaultCountMode: "Inline",
  });

  function open(path: string): Store {
    const rows = service.rowsOf(path.slice(1));
    return {
      read: () =>
        rows.map(({ ID, ...row }) => {
          const entry = model.getProperty(`${path}(${ID})/entry`) ?? row.entry;
          return { ...row, entry } as Entry;
        }),
      write(entries) {
        const stored = new Map(rows.map((row) => [row.id, row]));
        const present = entries.map((entry) => ({
          ID: Number(entry.id.slice(2)),
          ...entry,
          entry: (stored.get(entry.id) ?? entry).entry,
        }));
        rows.splice(0, rows.length, ...present);
        model.refresh();
      },
    };
  }

  return {
    model,
    open,
    answer() {
      const isDue = !service.isQuiet;
      if (isDue) service.answer();
      return isDue;
    },
    close() {
      model.destroy();
      vi.unstubAllGlobals();
    },
  };
}

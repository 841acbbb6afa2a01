// Where the data comes from: the page's own memory, or a service that others use too.

import { vi } from "vitest";
import JSONModel from "../../src/model/json/JSONModel";
import type Model from "../../src/model/Model";
import ODataModel from "../../src/model/odata/v2/ODataModel";
import type { ServiceModel } from "../../src/model/odata/serviceModel";
import { HeldService } from "../support/heldService";
import { Random } from "./random";
import type { Entry, Store } from "./world";

export interface Source {
  readonly model: Model;
  /** Puts a new model with a copy of the data in the place of the present one. */
  renew?(): void;
  /** Opens the list at a path. */
  open(path: string): Store;
  /** Sends an answer that is due, and returns whether there was one. */
  answer(): boolean;
  /** Saves what has been entered, if anything, and reads everything again, without a failure until that is done. */
  calm?(): boolean;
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
  const answer = () => {
    const isDue = !service.isQuiet;
    if (isDue) service.answer();
    return isDue;
  };
  const model = new ODataModel(service.url, SETTINGS);
  return { ...shareEntries(service, model, (path) => model.getProperty(path)), answer };
}

interface Settings {
  useBatch: boolean;
  defaultBindingMode: "TwoWay";
  defaultCountMode: "Inline" | "Request";
}

const SETTINGS: Settings = { useBatch: false, defaultBindingMode: "TwoWay", defaultCountMode: "Inline" };

type Generation = new (
  url: string,
  settings: Settings,
) => ServiceModel & { hasPendingChanges(): boolean; submitChanges(): unknown };

const FAILURES = [0, 500].map((status) => ({ status, headers: {}, body: "" }));

/**
 * Here the answers are late and overtake each other, while the page saves and reads everything again and again. A fifth of the
 * requests fail or get no answer, and a list comes in small pages.
 */
export const keepInBusyService =
  (Model: Generation) =>
  (seed: string): Source => {
    const random = new Random(seed);
    const service = new HeldService({ pageSize: 2 + random.below(3) });
    const model = new Model(service.url, {
      ...SETTINGS,
      useBatch: random.chance(0.4),
      defaultCountMode: random.pick(["Inline", "Request"]),
    });
    const delays = 0.2 + 0.5 * random.next();
    let isCalm = true;

    return {
      ...shareEntries(service, model),
      calm() {
        isCalm = true;
        service.breakOff();
        const hasEdits = model.hasPendingChanges();
        model.submitChanges();
        model.refresh();
        return hasEdits;
      },
      answer() {
        const isDue = !service.isQuiet;
        if (isCalm) {
          while (!service.isQuiet) service.answer();
          isCalm = isDue;
          return isDue;
        }
        if (!isDue || random.chance(delays)) {
          if (random.chance(0.2)) model.submitChanges();
          if (random.chance(0.5)) model.refresh();
          return false;
        }
        const position = random.below(10);
        if (random.chance(0.05)) service.hang(position);
        else service.answer(position, random.chance(0.15) ? random.pick(FAILURES) : undefined);
        return true;
      },
    };
  };

/** What the model has not saved yet can be read by `readEdit`. */
function shareEntries(
  service: HeldService,
  model: ServiceModel,
  readEdit: (path: string) => unknown = () => undefined,
): Omit<Source, "answer"> {
  function open(path: string): Store {
    const findRows = () => service.rowsOf(path.slice(1));
    return {
      read: () =>
        findRows().map(({ ID, ...row }) => ({ ...row, entry: readEdit(`${path}(${ID})/entry`) ?? row.entry }) as Entry),
      write(entries) {
        const rows = findRows();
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
    close() {
      model.destroy();
      vi.unstubAllGlobals();
    },
  };
}

/*
 * Supplies random texts, icons, lists and optional settings to the functions that draw screens.
 * All of it comes from the one sequence that Random makes from the seed, so the order of calls
 * decides the result. The first draw happens on construction and fixes how often this pen's texts
 * are long, which gives some screens mostly short texts and others about half long ones. The
 * helpers call the functions they are given at once and in order, so nested draws continue the
 * same sequence.
 */
import { Random } from "../robot/random.ts";

/**
 * Each kind needs both a short and a long list with at least one entry, because text() picks its
 * list by these two names.
 */
const TEXTS = {
  label: {
    short: [
      "Name",
      "Ort",
      "Datum",
      "Preis",
      "Menge",
      "Telefon",
      "E-Mail",
      "Status",
      "Straße",
      "Land",
      "Kunde",
      "Fällig",
    ],
    long: [
      "Rechnungsempfänger",
      "Gewünschtes Lieferdatum",
      "Ansprechpartner im Einkauf",
      "Umsatzsteuer-Identifikationsnummer",
      "Benachrichtigungseinstellungen",
      "Voraussichtliche Bearbeitungsdauer",
    ],
  },
  value: {
    short: ["Hamburg", "Ada", "12", "Offen", "München", "3 kg", "Wien", "Bestellt", "Dr. Lind", "Köln"],
    long: [
      "Donaudampfschifffahrtsgesellschaft",
      "Frau Dr. Annemarie Schmidt-Wolkenstein",
      "maximilian.mustermann@beispielfirma.de",
      "Lieferung nur nach telefonischer Vereinbarung",
      "Wartungsvertrag für Klimaanlagen",
    ],
  },
  action: {
    short: ["Sichern", "Neu", "Löschen", "OK", "Senden", "Teilen", "Drucken", "Filter", "Kopieren", "Prüfen"],
    long: ["Zur Genehmigung senden", "Auftragsbestätigung drucken", "Alle Änderungen verwerfen", "Weiterbearbeiten"],
  },
  title: {
    short: ["Aufträge", "Kunde 4711", "Rechnung", "Lager", "Einstellungen", "Adresse"],
    long: [
      "Bestellungen und Lieferungen im laufenden Quartal",
      "Produktionsplanung",
      "Mitarbeiterverzeichnis Süddeutschland",
    ],
  },
  sentence: {
    short: ["Die Lieferung kommt am Freitag.", "Bitte klingeln.", "Noch keine Angaben"],
    long: [
      "Die Ware hat das Lager verlassen und trifft voraussichtlich am Freitag ein, sofern das Wetter mitspielt und die Zollabfertigung keine weiteren Unterlagen anfordert.",
      "Bitte beachten Sie die Datenschutzgrundverordnung und die Aufbewahrungsfristen.",
    ],
  },
};

/**
 * Finished icon addresses, built once from the bare names, so drawers can use a picked entry as it
 * is.
 */
export const ICONS = ["add", "edit", "delete", "print", "sort", "filter", "cart", "attachment", "email", "action"].map(
  (name) => `qel-icon://${name}`,
);

/** Draws what a screen is made of. The same seed gives the same screen. */
export class Pen extends Random {
  /** How often a text is a long one. */
  private readonly long = this.pick([0.05, 0.2, 0.5]);

  /**
   * Takes two draws, first the length and then the text, so both lists of a kind get used whatever
   * their sizes.
   */
  text(kind: keyof typeof TEXTS): string {
    return this.pick(TEXTS[kind][this.chance(this.long) ? "long" : "short"]);
  }

  /** As many as a number between the two says. */
  some<Drawn>(least: number, most: number, draw: (index: number) => Drawn): Drawn[] {
    // The + 1 makes the upper number reachable: some(2, 4, …) chooses among three counts, 2, 3 and
    // 4. With a least of 0 the list can be empty. The count is drawn before the first entry.
    return Array.from({ length: least + this.below(most - least + 1) }, (_, index) => draw(index));
  }

  /** The settings, now and then. */
  perhaps<Settings extends object>(share: number, draw: () => Settings): Settings | object {
    // The empty object lets callers spread the result without a test. When the chance fails, draw
    // isn't called and takes nothing from the sequence.
    return this.chance(share) ? draw() : {};
  }

  /**
   * Goes by the order in which the table's entries were written, so reordering them changes what a
   * seed gives.
   */
  pickFrom<Drawn>(table: Record<string, Drawn>): Drawn {
    return this.pick(Object.values(table));
  }
}

import { daysInMonth } from "../dates";
import { dateOf, type Fields, fieldsOf, formatDate, type Letter, tokenize, writeLetter } from "./patterns";
import type { Settings } from "./settings";
import type { WheelModel } from "./Wheel";

interface Part {
  label: string;
  loops: boolean;
  range(): [first: number, last: number];
  get(): number;
  /** The fields that change when the wheel stands at a value. */
  at(value: number): Partial<Fields>;
}

/** The date that is being picked, and a wheel for each part of it that the settings name. Other parts stay as they are. */
export default class DateWheels {
  /** The date's wheels and the time's, as far as there are any. */
  readonly groups: WheelModel[][];
  private fields: Fields;
  private years: [first: number, last: number];

  /** Starts the wheels at a date, by default the current minute. */
  constructor(
    private readonly settings: Settings,
    private start: Date = currentMinute(),
  ) {
    this.fields = fieldsOf(start);
    this.years = [settings.startYear, settings.endYear];
    this.setDate(start);

    const { preset, dateOrder, timeWheels } = settings;
    const letters = [
      preset === "time" ? [] : lettersOf(dateOrder, [/y/i, /m/i, /d/]),
      preset === "date" ? [] : lettersOf(timeWheels, [/h/i, /i/, /s/, /a/i]),
    ];
    this.groups = letters.filter((group) => group.length > 0).map((group) => group.map((each) => this.modelOf(each)));
  }

  /**
   * Returns the date that the wheels show. If none has moved, that is exactly the start, even in an hour that a clock
   * change repeats.
   */
  getDate(): Date {
    const date = dateOf(this.fields, this.start.getMilliseconds());
    const isUnchanged = date.getTime() === dateOf(fieldsOf(this.start), this.start.getMilliseconds()).getTime();
    return isUnchanged ? new Date(this.start) : date;
  }

  setToNow(): void {
    const hasSeconds = this.settings.preset !== "date" && lettersOf(this.settings.timeWheels, [/s/]).length > 0;
    this.setDate(hasSeconds ? new Date(new Date().setMilliseconds(0)) : currentMinute());
  }

  getText(): string {
    const { preset, dateFormat, timeFormat, separator } = this.settings;
    const patterns = [preset !== "time" && dateFormat, preset !== "date" && timeFormat];
    return patterns
      .flatMap((pattern) => (pattern ? formatDate(pattern, this.getDate(), this.settings) : []))
      .join(separator);
  }

  setDate(date: Date): void {
    this.start = date;
    this.fields = fieldsOf(date);
    this.years = [Math.min(this.years[0], this.fields.year), Math.max(this.years[1], this.fields.year)];
  }

  private modelOf(token: Letter): WheelModel {
    const { at, ...part } = this.partOf(token.letter);
    return {
      ...part,
      text: (value) => writeLetter(token, { ...this.fields, ...at(value) }, this.settings),
      set: (value) => {
        const fields = Object.assign(this.fields, at(value));
        fields.day = Math.min(fields.day, daysInMonth(fields.year, fields.month));
      },
    };
  }

  private partOf(letter: string): Part {
    const { settings } = this;
    switch (letter) {
      case "y":
      case "Y":
        return { ...this.plainPart("year", settings.yearText, () => this.years), loops: false };
      case "m":
      case "M":
        return this.plainPart("month", settings.monthText, () => [0, 11]);
      case "d":
        return this.plainPart("day", settings.dayText, () => [1, daysInMonth(this.fields.year, this.fields.month)]);
      case "H":
        return this.plainPart("hours", settings.hourText, () => [0, 23]);
      case "i":
        return this.plainPart("minutes", settings.minuteText, () => [0, 59]);
      case "s":
        return this.plainPart("seconds", settings.secText, () => [0, 59]);
      case "h":
        return this.twelveHourPart();
      default:
        return this.halfOfDayPart();
    }
  }

  private plainPart(field: keyof Fields, label: string, range: Part["range"]): Part {
    return { label, loops: true, range, get: () => this.fields[field], at: (value) => ({ [field]: value }) };
  }

  private twelveHourPart(): Part {
    return {
      label: this.settings.hourText,
      loops: true,
      range: () => [0, 11],
      get: () => this.fields.hours % 12,
      at: (hour) => ({ hours: hour + (this.fields.hours < 12 ? 0 : 12) }),
    };
  }

  private halfOfDayPart(): Part {
    return {
      label: "AM/PM",
      loops: false,
      range: () => [0, 1],
      get: () => Number(this.fields.hours >= 12),
      at: (half) => ({ hours: (this.fields.hours % 12) + 12 * half }),
    };
  }
}

function currentMinute(): Date {
  return new Date(new Date().setSeconds(0, 0));
}

/** Finds the first letter of each kind, and returns them in the pattern's order. */
function lettersOf(pattern: string, kinds: RegExp[]): Letter[] {
  const letters = tokenize(pattern).filter((token) => "letter" in token);
  const firsts = kinds.map((kind) => letters.find(({ letter }) => kind.test(letter)));
  return letters.filter((letter) => firsts.includes(letter));
}

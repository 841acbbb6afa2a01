import { $, type DomEvent, type ElementSet, extendSets } from "../dom";
import DateWheels from "./DateWheels";
import { Dialog } from "./dialog";
import { formatDate, parseDate } from "./patterns";
import { DEFAULTS, type Language, type Settings } from "./settings";

export type { Language, Settings };

declare module "../dom" {
  interface ElementSetPlugins {
    /** Attaches a date and time scroller to the first node, an input, which becomes read-only. */
    reelpick(settings: Partial<Settings>): void;
    /** Commands for that scroller; without one they do nothing. "hide" and "cancel" drop what the wheels show. */
    reelpick(command: "show" | "hide" | "cancel" | "select" | "position" | "destroy"): void;
    /** The date that was last set or confirmed; before that, the current time. */
    reelpick(command: "getDate"): Date | undefined;
    /** Sets the date, and turns the wheels of an open dialog. */
    reelpick(command: "setDate", date: Date, writeField: boolean): void;
    /** Takes over the open dialog of the scroller that this one replaces, and destroys that one. */
    reelpick(command: "succeed", former: Scroller): void;
    reelpick(command: "getInst"): Scroller | undefined;
  }
}

const KEYS = "keydown.reel";

const languages: Partial<Record<string, Partial<Language>>> = {};
const scrollers = new WeakMap<HTMLElement, Scroller>();
/** The scroller whose dialog is open. There is at most one. */
let openScroller: Scroller | undefined;

/** The scroller of one field. */
class Scroller {
  readonly settings: Settings;
  private readonly wasReadOnly: boolean;
  private date?: Date;
  private dialog?: Dialog;
  /** The focus that is coming back from the dialog must not open it again. */
  private isClosing = false;

  constructor(
    private readonly field: HTMLInputElement,
    settings: Partial<Settings>,
  ) {
    this.settings = { ...DEFAULTS, ...languages[settings.lang ?? DEFAULTS.lang], ...settings };
    this.wasReadOnly = field.readOnly;
    field.readOnly = true;
    if (this.settings.showOnTap) $(field).on("tap.reel click.reel", () => this.show());
    if (this.settings.showOnFocus) $(field).on("focus.reel", () => this.show());
    scrollers.set(field, this);
  }

  show(): void {
    const { field, settings } = this;
    if (this.dialog || this.isClosing || settings.disabled) return;
    openScroller?.hide();
    openScroller = scrollers.get(field);

    const actions = { select: () => openScroller?.select(), cancel: () => openScroller?.cancel() };
    const dialog = (this.dialog = new Dialog(field, new DateWheels(settings, this.date), settings, actions));
    $(window).on(KEYS, (event: DomEvent) => onKey(event));
    settings.onMarkupReady?.($(dialog.root), this);
    dialog.open();
    settings.onShow?.($(dialog.root));
  }

  hide(): void {
    const { dialog } = this;
    if (!dialog) return;
    this.dialog = openScroller = undefined;
    $(window).off(KEYS);
    this.isClosing = true;
    dialog.remove();
    this.isClosing = false;
    this.settings.onClose?.();
  }

  /** Puts an open dialog back at the field. */
  position(): void {
    this.dialog?.moveTo(this.field);
  }

  cancel(): void {
    this.hide();
  }

  select(): void {
    const date = this.dialog?.value.getDate();
    if (!date) return;
    this.hide();
    this.setDate(date, true);
    this.settings.onSelect?.(this.field.value);
  }

  destroy(): void {
    this.hide();
    $(this.field).off(".reel");
    this.field.readOnly = this.wasReadOnly;
    scrollers.delete(this.field);
  }

  /**
   * Takes over the open dialog of a former scroller, or closes it if its wheels are of another kind. The wheels stay as
   * the user turned them, unless the date was set anew.
   */
  succeed(former: Scroller): void {
    const { dialog } = former;
    if (dialog && !this.settings.disabled && this.settings.preset === former.settings.preset) {
      [this.dialog, former.dialog] = [dialog, undefined];
      openScroller = scrollers.get(this.field);
      if (this.date?.getTime() !== former.date?.getTime()) dialog.turnTo(this.getDate());
    }
    dialog?.moveTo(this.field);
    former.destroy();
  }

  getDate(): Date {
    return new DateWheels(this.settings, this.date).getDate();
  }

  setDate(date: Date, writeField: boolean): void {
    this.date = new Date(date);
    this.dialog?.turnTo(this.date);
    if (writeField) this.field.value = new DateWheels(this.settings, this.date).getText();
  }

  getInst(): this {
    return this;
  }
}

function onKey(event: DomEvent): void {
  if (event.key !== "Enter" && event.key !== "Escape") return;
  event.preventDefault();
  if (event.key === "Escape" || $(event.target).closest(".reelCancel").length > 0) openScroller?.cancel();
  else openScroller?.select();
}

export type { Scroller };

type Command = Exclude<keyof Scroller, "settings">;

extendSets({
  reelpick(this: ElementSet, command: Command | Partial<Settings>, ...args: [Date & Scroller, boolean]) {
    const field = this.get(0);
    if (!(field instanceof HTMLInputElement)) return undefined;
    if (typeof command === "string") return scrollers.get(field)?.[command](...args);
    scrollers.get(field)?.destroy();
    return new Scroller(field, command);
  },
});

/** A dialog of wheels for a date, a time or both. Element sets get the operation `reelpick`. */
const Reelpick = {
  /** Texts and names by language code, for the setting `lang`. */
  i18n: languages,
  formatDate,
  parseDate,
};

export default Reelpick;

import { declareClass, published } from "../../base/classes";
import BaseObject from "../../base/Object";
import Locale from "../Locale";
import type { DateStyle, NumberSymbol } from "../locale/localeFile";

type CustomValue = string | number;

/** Marks a locale whose data is overridden by the format settings. */
const CUSTOM_FORMATS = "qelufmt";

/** The user's own date and number formats, laid over the data of the format locale. No value removes an override. */
@published
export default class FormatSettings extends declareClass(BaseObject, "qel.ui.core.FormatSettings") {
  private readonly mSettings: Record<string, CustomValue>;
  private readonly _fnGetLocale: () => Locale;
  private readonly _fnOnChange: (changes: Record<string, unknown>) => void;

  constructor(getLocale: () => Locale, onChange: (changes: Record<string, unknown>) => void) {
    super();
    this.mSettings = {};
    this._fnGetLocale = getLocale;
    this._fnOnChange = onChange;
  }

  /**
   * Returns the default locale of all formats. While there are overrides it carries the private-use subtag "qelufmt".
   */
  getFormatLocale(): Locale {
    const locale = this._fnGetLocale();
    if (Object.keys(this.mSettings).length === 0 || locale.hasPrivateUseSubtag(CUSTOM_FORMATS)) return locale;
    return new Locale(`${locale.toString()}${locale.getPrivateUse() ? "-" : "-x-"}${CUSTOM_FORMATS}`);
  }

  /** Returns the overrides, by their key in the locale data. */
  getCustomLocaleData(): Readonly<Record<string, CustomValue>> {
    return this.mSettings;
  }

  setDatePattern(style: DateStyle, pattern?: string | null): this {
    return this._setOverride(`dateFormat-${style}`, pattern);
  }

  setTimePattern(style: DateStyle, pattern?: string | null): this {
    return this._setOverride(`timeFormat-${style}`, pattern);
  }

  setNumberSymbol(type: NumberSymbol, symbol?: string | null): this {
    return this._setOverride(`symbols-latn-${type}`, symbol);
  }

  private _setOverride(key: string, value?: CustomValue | null): this {
    if (this.mSettings[key] === (value ?? undefined)) return this;
    if (value == null) delete this.mSettings[key];
    else this.mSettings[key] = value;
    this._fnOnChange({ [key]: value });
    return this;
  }
}

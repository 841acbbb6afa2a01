import type Control from "../../core/Control";
import Locale from "../../core/Locale";
import LocaleData from "../../core/LocaleData";
import { getCore } from "../../kit/core";

export interface LocaleOwner {
  _getLocale(): string;
  _getLocaleData(): LocaleData;
}

/** The locale of a calendar or one of its parts: its parent's, or else the format locale as of the first use. */
export class InheritedLocale {
  private _sTag?: string;
  private _oData?: LocaleData;

  constructor(private readonly _oControl: Control) {}

  getTag(): string {
    const formatLocale = () => getCore().getConfiguration().getFormatSettings().getFormatLocale().toString();
    return this._getParent()?._getLocale?.() ?? (this._sTag ??= formatLocale());
  }

  getData(): LocaleData {
    return this._getParent()?._getLocaleData?.() ?? (this._oData ??= LocaleData.getInstance(new Locale(this.getTag())));
  }

  private _getParent() {
    return this._oControl.getParent<Control & Partial<LocaleOwner>>();
  }
}

import { getCore } from "../../kit/core";
import Locale from "../Locale";

/** Sorts out the arguments of a format factory: both are optional, and the locale may come first. */
export function factoryArguments<Options extends object>(
  optionsOrLocale: Options | Locale | undefined,
  locale: Locale | undefined,
): [options: Options | undefined, locale: Locale] {
  if (optionsOrLocale instanceof Locale) return [undefined, optionsOrLocale];
  return [optionsOrLocale, locale ?? getCore().getConfiguration().getFormatSettings().getFormatLocale()];
}

/** Attaches to a text where it came from, if the configuration asks for origin information. */
export function withOriginInfo(text: string, locale: Locale, details?: object): string {
  if (!getCore().getConfiguration().getOriginInfo()) return text;
  const originInfo = { source: "Common Locale Data Repository", locale: locale.toString(), ...details };
  return Object.assign(text, { originInfo });
}

import Device from "../../kit/Device";
import { focusedField } from "../../kit/dom";

/** The form factors that the page's address asks for. A flag is either true or absent. */
export interface FormFactorFlags {
  _bSizeCompact?: boolean;
  _bSizeCondensed?: boolean;
}

const FORM_FACTORS = [
  { name: "compact", styleClass: "qelUiSizeCompact", flag: "_bSizeCompact" },
  { name: "condensed", styleClass: "qelUiSizeCondensed", flag: "_bSizeCondensed" },
] as const;

/** Gives the whole page the form factors that its address asks for. */
export function applyFormFactor(): FormFactorFlags {
  const flags: FormFactorFlags = {};
  for (const { name, styleClass, flag } of FORM_FACTORS) {
    if (!location.search.includes(`qel-ui-xx-formfactor=${name}`)) continue;
    document.documentElement.classList.add(styleClass);
    flags[flag] = true;
  }
  return flags;
}

/** Hides the soft keyboard by taking the focus from the field that called it up. */
export function closeKeyboard(): void {
  if (!Device.system.desktop) focusedField()?.blur();
}

export function isIos7Safari(): boolean {
  const { os, browser } = Device;
  return Boolean(os.ios) && os.version >= 7 && os.version < 8 && browser.name === "sf";
}

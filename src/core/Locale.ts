import { declareClass, published } from "../base/classes";
import BaseObject from "../base/Object";

const LANGUAGE = "([a-z]{2,3}(?:-[a-z]{3}){0,3}|[a-z]{4,8})";
const SCRIPT = "(?:-([a-z]{4}))?";
const REGION = "(?:-([a-z]{2}|\\d{3}))?";
const VARIANTS = "((?:-(?:[a-z\\d]{5,8}|\\d[a-z\\d]{3}))*)";
const EXTENSIONS = "((?:-[a-wyz\\d](?:-[a-z\\d]{2,8})+)*)";
const PRIVATE_USE = "(?:(?:^|\\b-)(x(?:-[a-z\\d]{1,8})+))?";
/** A tag may consist of its private-use section alone. */
const LANGUAGE_TAG = new RegExp(`^(?=.)(?:${LANGUAGE}${SCRIPT}${REGION}${VARIANTS}${EXTENSIONS})?${PRIVATE_USE}$`);

/** A BCP 47 language tag, taken apart into its subtags. It never changes. */
@published
export default class Locale extends declareClass(BaseObject, "qel.ui.core.Locale") {
  /** The ids of the locales for which locale data ships. */
  static _cldrLocales: readonly string[] = ["de", "en", "fr", "he", "pt", "zh_CN", "zh_TW"];

  private readonly sLanguage: string | null;
  private readonly sScript: string | null;
  private readonly sRegion: string | null;
  private readonly sVariant: string | null;
  private readonly sExtension: string | null;
  private readonly sPrivateUse: string | null;

  /** Takes "en-US" or "en_US" in any case, and throws for a text that is no well-formed tag. */
  constructor(tag: string) {
    super();
    const match = typeof tag === "string" && LANGUAGE_TAG.exec(tag.replaceAll("_", "-").toLowerCase());
    if (!match) throw new Error(`The given language '${tag}' does not adhere to BCP-47.`);

    const [, language, script, region, variants, extensions, privateUse] = match;
    this.sLanguage = language ?? null;
    this.sScript = script ? script[0].toUpperCase() + script.slice(1) : null;
    this.sRegion = region ? region.toUpperCase() : null;
    this.sVariant = variants?.slice(1) || null;
    this.sExtension = extensions?.slice(1) || null;
    this.sPrivateUse = privateUse ?? null;
  }

  /** Returns the language in lower case: "de". */
  getLanguage(): string | null {
    return this.sLanguage;
  }

  /** Returns the script in title case: "Hant". */
  getScript(): string | null {
    return this.sScript;
  }

  /** Returns the region in upper case: "TW". */
  getRegion(): string | null {
    return this.sRegion;
  }

  getVariant(): string | null {
    return this.sVariant;
  }

  getExtension(): string | null {
    return this.sExtension;
  }

  /** Returns the private-use section, with its leading "x". */
  getPrivateUse(): string | null {
    return this.sPrivateUse;
  }

  hasPrivateUseSubtag(subtag: string): boolean {
    return this.sPrivateUse?.split("-").includes(subtag.toLowerCase(), 1) ?? false;
  }

  override toString(): string {
    const subtags = [this.sLanguage, this.sScript, this.sRegion, this.sVariant, this.sExtension, this.sPrivateUse];
    return subtags.filter(Boolean).join("-");
  }
}

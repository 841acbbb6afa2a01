type VersionLike = string | number | Version;

class VersionValue {
  private readonly _aNumbers: readonly number[];
  private readonly _sSuffix: string;

  constructor(text: string) {
    const [, major = 0, minor = 0, patch = 0, suffix = ""] = /^(\d+)(?:\.(\d+))?(?:\.(\d+))?(.*)$/.exec(text) ?? [];
    this._aNumbers = [major, minor, patch].map(Number);
    this._sSuffix = suffix;
  }

  getMajor(): number {
    return this._aNumbers[0];
  }

  getMinor(): number {
    return this._aNumbers[1];
  }

  getPatch(): number {
    return this._aNumbers[2];
  }

  /** Returns what follows the numbers, such as "-SNAPSHOT". */
  getSuffix(): string {
    return this._sSuffix;
  }

  /**
   * Returns a negative number, 0 or a positive one as this version is lower, equal or higher. The suffix only breaks a
   * tie.
   */
  compareTo(version: VersionLike): number {
    const other = Version(version);
    const difference = this._aNumbers.map((number, index) => number - other._aNumbers[index]).find(Boolean);
    return difference ?? this._sSuffix.localeCompare(other._sSuffix, "en");
  }

  toString(): string {
    return this._aNumbers.join(".") + this._sSuffix;
  }
}

export type Version = VersionValue;

interface VersionConstructor {
  (version: VersionLike): Version;
  new (version: VersionLike): Version;
}

/** Reads a version such as "1.27.1-SNAPSHOT", with or without `new`. Missing numbers count as 0. */
export const Version = function (version: VersionLike) {
  return new VersionValue(String(version));
} as VersionConstructor;

Version.prototype = VersionValue.prototype;

import ManagedObject from "../../src/base/ManagedObject";

const TEXT_PROPERTY = /^(text|title|label|description|info|intro|placeholder|[a-z]\w*(Text|Title|Label))$/;
const HAS_WORD = /\p{L}{2}/u;
/** A text that a control hands on to an inner one has been lengthened already. */
const IS_TRIPLED = /(.{2,}) \1 \1/s;

/** Triples every text that is given to an element from now on, as a wordy language might. */
export function lengthenTexts(): void {
  const { prototype } = ManagedObject;
  const { setProperty } = prototype;
  prototype.setProperty = function (name, value, ...rest) {
    const isShort = typeof value === "string" && HAS_WORD.test(value) && !IS_TRIPLED.test(value);
    const given = isShort && TEXT_PROPERTY.test(name) ? `${value} ${value} ${value}` : value;
    return setProperty.call(this, name, given, ...rest);
  };
}

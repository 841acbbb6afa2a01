/*
 * Rounds a number to a count of fraction digits by shifting the decimal point, rounding to a whole
 * number and shifting back. The modes differ only in the whole-number function that the table
 * gives them, and a caller's own function replaces the whole procedure.
 */
import { shiftNumber } from "./decimals";

export const RoundingMode = {
  FLOOR: "FLOOR",
  CEILING: "CEILING",
  TOWARDS_ZERO: "TOWARDS_ZERO",
  AWAY_FROM_ZERO: "AWAY_FROM_ZERO",
  HALF_FLOOR: "HALF_FLOOR",
  HALF_CEILING: "HALF_CEILING",
  HALF_TOWARDS_ZERO: "HALF_TOWARDS_ZERO",
  HALF_AWAY_FROM_ZERO: "HALF_AWAY_FROM_ZERO",
} as const;
export type RoundingMode = keyof typeof RoundingMode;

export type RoundingFunction = (value: number, fractionDigits: number) => number;

/**
 * Math.round sends halves up, so negating before and after sends them down: 2.5 becomes 2, and
 * -2.5 becomes -3.
 */
const halfFloor = (value: number) => -Math.round(-value);
const byMagnitude = (roundUpwards: (value: number) => number) => (value: number) =>
  Math.sign(value) * roundUpwards(Math.abs(value));

const TO_WHOLE_NUMBER: Record<RoundingMode, (value: number) => number> = {
  FLOOR: Math.floor,
  CEILING: Math.ceil,
  TOWARDS_ZERO: Math.trunc,
  AWAY_FROM_ZERO: byMagnitude(Math.ceil),
  HALF_FLOOR: halfFloor,
  HALF_CEILING: Math.round,
  HALF_TOWARDS_ZERO: byMagnitude(halfFloor),
  HALF_AWAY_FROM_ZERO: byMagnitude(Math.round),
};

/** Rounds to a number of fraction digits. Without a known mode, halves go away from zero. */
export function round(value: number, fractionDigits: number, mode: RoundingMode | RoundingFunction): number {
  if (typeof mode === "function") return mode(value, fractionDigits);
  const shifted = shiftNumber(value, fractionDigits);
  // With nothing to round, shifting back could only disturb the last digit.
  if (Number.isInteger(shifted) || !Number.isFinite(shifted)) return value;
  const toWholeNumber = TO_WHOLE_NUMBER[mode] ?? TO_WHOLE_NUMBER.HALF_AWAY_FROM_ZERO;
  // With one digit and HALF_AWAY_FROM_ZERO, 1.25 is shifted to 12.5, rounded to 13 and shifted
  // back to 1.3.
  return shiftNumber(toWholeNumber(shifted), -fractionDigits);
}

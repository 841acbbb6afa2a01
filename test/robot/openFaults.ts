/** The suite's sessions that still fail, by group. `npm run robot` plays them all the same. */
export const OPEN_FAULTS: Record<string, number[]> = {
  boxes: [15, 24, 143],
  forms: [78, 127, 138],
  rows: [8, 12, 21, 22, 26, 27, 44, 59, 85, 90, 94, 108, 115, 139, 143],
};

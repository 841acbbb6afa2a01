/** The suite's sessions that still fail, by group. `npm run robot` plays them all the same. */
export const OPEN_FAULTS: Record<string, number[]> = {
  boxes: [20, 103],
  forms: [51, 60, 79],
  pages: [91],
  rows: [8, 17, 26, 34, 59, 111],
};

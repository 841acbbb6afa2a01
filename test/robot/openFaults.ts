/** The suite's sessions that still fail, by group. `npm run robot` plays them all the same. */
export const OPEN_FAULTS: Record<string, number[]> = {
  service: [110],
};

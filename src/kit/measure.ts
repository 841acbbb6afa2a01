export interface Measurement {
  id: string;
  info: string;
  /** Time stamps in milliseconds; `end` is 0 while the measurement runs. */
  start: number;
  end: number;
  /** Milliseconds from start to end. */
  time: number;
  /** `time` without the pauses. */
  duration: number;
}

const measurements = new Map<string, Measurement>();
/** When each measurement that is neither paused nor ended was last started or resumed. */
const runningSince = new Map<string, number>();
let active = /[?&]qel-ui-measure=(?:true|x)(?:&|$)/i.test(location.search);

function stopClock(id: string, now: number): Measurement | undefined {
  const measurement = measurements.get(id);
  if (measurement) measurement.duration += now - (runningSince.get(id) ?? now);
  runningSince.delete(id);
  return measurement;
}

/** Named performance measurements. They record nothing, and cost nothing, until they are switched on. */
export const measure = {
  getActive(): boolean {
    return active;
  },

  setActive(on: boolean): void {
    active = on;
  },

  /** Starts a measurement, in place of an earlier one with that id. */
  start(id: string, info = ""): void {
    if (!active) return;
    const start = Date.now();
    measurements.set(id, { id, info, start, end: 0, time: 0, duration: 0 });
    runningSince.set(id, start);
  },

  pause(id: string): void {
    if (active) stopClock(id, Date.now());
  },

  resume(id: string): void {
    if (active && measurements.get(id)?.end === 0 && !runningSince.has(id)) runningSince.set(id, Date.now());
  },

  end(id: string): void {
    if (!active) return;
    const now = Date.now();
    const measurement = stopClock(id, now);
    if (measurement?.end !== 0) return;
    measurement.end = now;
    measurement.time = now - measurement.start;
  },

  getAllMeasurements(): Measurement[] {
    return Array.from(measurements.values(), (measurement) => ({ ...measurement }));
  },

  clear(): void {
    measurements.clear();
    runningSince.clear();
  },
};

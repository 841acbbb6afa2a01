export interface Vector {
  x: number;
  y: number;
}

/** How many milliseconds at the end of a drag count for its speed. */
const MEMORY = 100;
/** Samples that lie closer together than this many milliseconds say nothing about speed. */
const MIN_SPAN = 8;

/** The speed of a drag, in pixels per millisecond. */
export class VelocityTracker {
  private samples: (Vector & { time: number })[] = [];

  add({ x, y }: Vector, time: number): void {
    this.samples = [...this.recentAt(time), { x, y, time }];
  }

  /** Returns the speed at a time. It is zero for a finger that came to rest before it was lifted. */
  at(time: number): Vector {
    const [first, ...later] = this.recentAt(time);
    const last = later.at(-1);
    if (!last || last.time - first.time < MIN_SPAN) return { x: 0, y: 0 };
    const span = last.time - first.time;
    return { x: (last.x - first.x) / span, y: (last.y - first.y) / span };
  }

  private recentAt(time: number) {
    return this.samples.filter((sample) => time - sample.time <= MEMORY);
  }
}

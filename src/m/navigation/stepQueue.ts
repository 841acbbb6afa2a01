/** A piece of work that calls `done` when it is over, at once or later. */
type Step = (done: () => void) => void;

/** Runs steps one after the other. A step that throws counts as over. */
export class StepQueue {
  private readonly _aWaiting: Step[] = [];
  private _fnRunning?: Step;

  add(step: Step): void {
    this._aWaiting.push(step);
    if (!this._fnRunning) this._runNext();
  }

  /** Runs `work` once the waiting steps have started, at once if there are none. Steps that it adds take its place. */
  inTurn(work: () => void): void {
    if (this._aWaiting.length === 0) return work();
    this.add((done) => {
      const later = this._aWaiting.splice(0);
      try {
        work();
      } finally {
        this._aWaiting.push(...later);
      }
      done();
    });
  }

  /** Drops the steps that have not started. */
  clear(): void {
    this._aWaiting.length = 0;
  }

  private _runNext(): void {
    const step = (this._fnRunning = this._aWaiting.shift());
    const done = () => {
      if (this._fnRunning === step) this._runNext();
    };
    try {
      step?.(done);
    } catch (error) {
      done();
      throw error;
    }
  }
}

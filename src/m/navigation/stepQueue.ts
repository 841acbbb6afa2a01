/** It is over when it calls `done`, at once or later. */
type Step = (done: () => void) => void;

/** Runs steps one after the other. A step that throws counts as over. */
export class StepQueue {
  private readonly _aWaiting: Step[] = [];
  private _fnRunning?: Step;

  hasWaitingSteps(): boolean {
    return this._aWaiting.length > 0;
  }

  add(step: Step): void {
    this._aWaiting.push(step);
    if (!this._fnRunning) this._runNext();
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

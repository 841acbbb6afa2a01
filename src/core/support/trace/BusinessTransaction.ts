import { TransactionStep, xmlElement } from "./transactionStep";

export type TraceCallback = (xml: string) => void;

/** The requests of one trace. With a callback it ends with its first step; without one it goes on until `end`. */
export default class BusinessTransaction {
  /** Called at the end, before the callback. */
  onEnd?: () => void;
  private readonly _aSteps: TransactionStep[] = [];

  constructor(
    readonly id: string,
    readonly date: Date,
    readonly trcLvl: number,
    private readonly _fnCallback?: TraceCallback,
  ) {}

  createTransactionStep(): void {
    const onOver = () => (this._fnCallback ? this.end() : this.createTransactionStep());
    this._aSteps.at(-1)?.close();
    this._aSteps.push(new TransactionStep(`${this.id}-${this._aSteps.length + 1}`, this.trcLvl, onOver));
  }

  getCurrentTransactionStep(): TransactionStep {
    return this._aSteps.at(-1)!;
  }

  /** Hands the XML to the transaction's callback, or else to the given one. */
  end(fallback?: TraceCallback): void {
    this.getCurrentTransactionStep().close();
    this.onEnd?.();
    (this._fnCallback ?? fallback)?.(this.toXml());
  }

  toXml(): string {
    const attributes = { id: this.id, started: this.date.toISOString(), traceFlags: this.trcLvl };
    const steps = this._aSteps.map((step) => step.toXml());
    return `<?xml version="1.0" encoding="UTF-8"?>\n${xmlElement("BusinessTransaction", attributes, steps)}`;
  }
}

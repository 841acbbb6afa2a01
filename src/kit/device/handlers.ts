export type Handler<Parameters> = (parameters: Parameters) => void;

/** The handlers of one device event. A pair that is attached twice is called twice. */
export class Handlers<Parameters> {
  private registrations: readonly { handler: Handler<Parameters>; listener?: object }[] = [];

  attach(handler: Handler<Parameters>, listener?: object | null): void {
    this.registrations = [...this.registrations, { handler, listener: listener ?? undefined }];
  }

  detach(handler: Handler<Parameters>, listener?: object | null): void {
    const first = this.registrations.find(
      (each) => each.handler === handler && each.listener === (listener ?? undefined),
    );
    this.registrations = this.registrations.filter((each) => each !== first);
  }

  /** Calls those that are registered at this moment, whatever they attach or detach. */
  fire(parameters: Parameters): void {
    for (const { handler, listener } of this.registrations) handler.call(listener ?? window, parameters);
  }
}

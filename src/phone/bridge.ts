export type OnSuccess<Value> = (value: Value) => void;
export type OnError = (error: string) => void;

/** Registers a listener for the moment at which the action's answer reaches the page. */
export type OnDelivery = (listener: () => void) => void;

/** A native service: its actions by name. An action returns its answer or throws. */
export type Service = Record<string, (args: unknown[], onDelivery: OnDelivery) => unknown>;

export type ModuleFactory = (exports: Record<string, unknown>) => void;

/** What the page knows of the phone, as the global `phoneBridge`. */
export interface PhoneBridge {
  /** Hands an action to a native service and returns at once; one of the callbacks runs later. */
  exec<Value>(onSuccess: OnSuccess<Value>, onError: OnError, service: string, action: string, args: unknown[]): void;
  /** Registers a plugin's script module, whose factory fills in its exports. */
  define(id: string, factory: ModuleFactory): void;
  require(id: string): Record<string, unknown> | undefined;
}

function perform(service: Service | undefined, action: string, args: unknown, onDelivery: OnDelivery): unknown {
  if (!service) throw new Error("Unknown service");
  if (!Object.hasOwn(service, action)) throw new Error(`Unknown action "${action}"`);
  if (!Array.isArray(args)) throw new Error("The arguments must be an array");
  return service[action](args, onDelivery);
}

export function createBridge(services: Map<string, Service>): PhoneBridge {
  const modules = new Map<string, Record<string, unknown>>();
  return {
    exec<Value>(onSuccess: OnSuccess<Value>, onError: OnError, service: string, action: string, args: unknown[]) {
      let answer: () => void;
      try {
        let noteDelivery: (() => void) | undefined;
        const value = perform(services.get(service), action, args, (listener) => (noteDelivery = listener)) as Value;
        answer = () => {
          noteDelivery?.();
          onSuccess?.(value);
        };
      } catch (error) {
        answer = () => onError?.(`${service}.${action}: ${error instanceof Error ? error.message : error}`);
      }
      setTimeout(answer);
    },
    define(id, factory) {
      const exports = {};
      factory(exports);
      modules.set(id, exports);
    },
    require: (id) => modules.get(id),
  };
}

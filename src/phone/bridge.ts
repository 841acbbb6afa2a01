export type OnSuccess<Value> = (value: Value) => void;
export type OnError = (error: string) => void;

/**
 * A native service: its actions by name. An action gets its arguments at once, as they refer to what the page knows now. It
 * returns its work, which runs later and gives the answer, or a promise of it, or throws.
 */
export type Service = Record<string, (args: unknown[]) => () => unknown>;

export type ModuleFactory = (exports: Record<string, unknown>) => void;

/** What the page knows of the phone, as the global `phoneBridge`. */
export interface PhoneBridge {
  /** Hands an action to a native service and returns at once; one of the callbacks runs later. */
  exec<Value>(onSuccess: OnSuccess<Value>, onError: OnError, service: string, action: string, args: unknown[]): void;
  /** Registers a plugin's script module, whose factory fills in its exports. */
  define(id: string, factory: ModuleFactory): void;
  require(id: string): Record<string, unknown> | undefined;
}

function prepare(service: Service | undefined, action: string, args: unknown): () => unknown {
  if (!service) throw new Error("Unknown service");
  if (!Object.hasOwn(service, action)) throw new Error(`Unknown action "${action}"`);
  if (!Array.isArray(args)) throw new Error("The arguments must be an array");
  return service[action](args);
}

export function createBridge(services: Map<string, Service>): PhoneBridge {
  const modules = new Map<string, Record<string, unknown>>();
  return {
    exec<Value>(onSuccess: OnSuccess<Value>, onError: OnError, service: string, action: string, args: unknown[]) {
      let work: () => unknown;
      try {
        work = prepare(services.get(service), action, args);
      } catch (error) {
        work = () => {
          throw error;
        };
      }
      setTimeout(async () => {
        let value: Value;
        try {
          value = (await work()) as Value;
        } catch (error) {
          return onError?.(`${service}.${action}: ${error instanceof Error ? error.message : error}`);
        }
        onSuccess?.(value);
      });
    },
    define(id, factory) {
      const exports = {};
      factory(exports);
      modules.set(id, exports);
    },
    require: (id) => modules.get(id),
  };
}

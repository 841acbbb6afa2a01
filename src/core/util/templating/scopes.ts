import type { ParsedBinding } from "../../../base/BindingParser";
import { declareClass, isA, published } from "../../../base/classes";
import ManagedObject, { type BindingPart, type ListBindingInfo } from "../../../base/ManagedObject";
import { getOwn } from "../../../kit/objects";
import type Context from "../../../model/Context";
import type ListBinding from "../../../model/ListBinding";
import type Model from "../../../model/Model";
import type PropertyBinding from "../../../model/PropertyBinding";

export interface TemplatingSettings {
  /** The default model, or models by name; the key "undefined" stands for the default model. */
  models?: Model | Record<string, Model>;
  bindingContexts?: Context | Record<string, Context>;
  [forFormatters: string]: unknown;
}

/** The first argument of a formatter whose member `requiresIContext` is true. */
export interface IContext {
  getModel(): Model;
  /** Returns the absolute path of the value that is being formatted. */
  getPath(): string | undefined;
  /** Returns a setting of the preprocessor. Throws for "models" and "bindingContexts". */
  getSetting(name: string): unknown;
}

/** The result of a binding that names a model which the scope does not see. */
export const UNBOUND = Symbol("unbound");

/** The models and contexts that the bindings in one part of the tree see: its own, over those of the enclosing scope. */
@published
export class WithScope extends declareClass(ManagedObject, "qel.ui.core.util._with", {
  properties: {
    /** Receives the value of the binding that is being evaluated. */
    any: { type: "any" },
  },
  aggregations: {
    child: { type: "qel.ui.core.util._with", multiple: false },
  },
}) {
  /** The names of the fragments that are being inlined in this scope. */
  declare oOpenFragments: Set<string>;

  override init(): void {
    this.oOpenFragments = new Set();
  }

  /** Runs `work` with a scope inside this one, and releases that scope afterwards. */
  nest<Inner extends WithScope>(inner: Inner, work: (inner: Inner) => void): void {
    this.setChild(inner);
    work(inner);
    this.destroyChild();
  }

  /** Returns the present value of a binding, or `UNBOUND`. Throws what a formatter or a type throws. */
  evaluate(binding: ParsedBinding, settings: TemplatingSettings): unknown {
    const parts = binding.parts?.map((part, index) =>
      this._prepare(typeof part === "string" ? { path: part } : part, settings, index),
    );
    try {
      this.bindProperty("any", { ...this._prepare(binding, settings), parts });
      return this.getBinding("any") ? this.getAny() : UNBOUND;
    } finally {
      this.unbindProperty("any", true);
    }
  }

  /** Takes the binding's value. Unlike the base method it lets a type's error through, instead of firing an event. */
  override updateProperty(name: string): void {
    this.setProperty(name, this.getBinding<PropertyBinding>(name)?.getExternalValue());
  }

  private _prepare<Part extends Partial<BindingPart>>(part: Part, settings: TemplatingSettings, index?: number): Part {
    const { formatter } = part;
    if (!formatter || Reflect.get(formatter, "requiresIContext") !== true) return { ...part, mode: "OneTime" };

    const context = createIContext(this, settings, index);
    function withContext(this: unknown, ...values: unknown[]): unknown {
      return Reflect.apply(formatter!, this, [context, ...values]);
    }
    return { ...part, mode: "OneTime", formatter: withContext };
  }
}

/** The scope of a loop. Its aggregation only serves to obtain a list binding, and never has children. */
@published
export class RepeatScope extends declareClass(WithScope, "qel.ui.core.util._repeat", {
  aggregations: {
    list: { type: "n/a", multiple: true, _doesNotRequireFactory: true },
  },
}) {
  updateList(): void {}

  /** Creates a list binding that does not follow its model. `list` is missing if the scope does not see that model. */
  obtainList(spec: ParsedBinding & { path: string }): { modelName?: string; list?: ListBinding } {
    const oneTime: typeof spec = { ...spec, mode: "OneTime" };
    this.bindAggregation("list", oneTime);
    const info = this.getBindingInfo<ListBindingInfo>("list")!;
    const { model: modelName, binding: list } = info;
    this.unbindAggregation("list", true);
    return { modelName, list };
  }
}

function createIContext(scope: WithScope, settings: TemplatingSettings, partIndex: number | undefined): IContext {
  function getBinding(): PropertyBinding {
    const binding = scope.getBinding<PropertyBinding>("any")!;
    if (!isA(binding, "qel.ui.model.CompositeBinding")) return binding;
    if (partIndex === undefined) throw new Error("A composite binding as a whole has neither model nor path");
    return binding.getBindings()[partIndex];
  }

  return {
    getModel: () => getBinding().getModel(),
    getPath() {
      const binding = getBinding();
      return binding.getModel().resolve(binding.getPath(), binding.getContext());
    },
    getSetting(name) {
      if (name === "bindingContexts" || name === "models") throw new Error(`Illegal argument: ${name}`);
      return getOwn(settings, name);
    },
  };
}

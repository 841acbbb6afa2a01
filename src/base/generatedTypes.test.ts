// The compiler is the judge here: `npm run check` fails when a type is wrong or an expected error does not occur.

import { expectTypeOf, it } from "vitest";
import Control from "../core/Control";
import type { RenderWriter } from "../core/rendering/RenderManager";
import Renderer from "../core/rendering/Renderer";
import { load } from "../kit/load";
import {
  declareClass,
  declareEnum,
  declareType,
  type EventOf,
  isA,
  published,
  type SettingsOf,
  typed,
} from "./classes";
import type DataType from "./DataType";
import ManagedObject from "./ManagedObject";

// `accepted` expects the getter of a property of this type to give the union of these two texts,
// not just any string.
declareEnum("lights.Tint", ["Warm", "Cold"]);
// The range is tested at run time only. To the compiler such a value is a plain number.
declareType("lights.Watts", "int", { isValid: (watts) => watts >= 0 });

export interface Schedule {
  from: Date;
}

/**
 * Has the same empty body as `Socket`. The two differ in their declared names alone, which must be
 * enough for the compiler to refuse one in place of the other.
 */
@published
class Bulb extends declareClass(ManagedObject, "lights.Bulb") {}

@published
class Socket extends declareClass(ManagedObject, "lights.Socket") {}

/**
 * Has to stand before `Lamp`, whose declaration reads this constant as it runs. The mention of
 * `Lamp` in here is a type only, so it makes no circle at run time.
 */
const LampRenderer = Renderer.extend(Renderer, {
  render(rm: RenderWriter, lamp: Lamp): void {
    rm.write(lamp.getTint());
  },
});

/**
 * Mixes the short form of a property, a bare type name, with the full record. `tags` and
 * `schedule` have no default, which is why their getters may also give undefined and null.
 */
@published
export class Lamp extends declareClass(Control, "lights.Lamp", {
  renderer: LampRenderer,
  properties: {
    lit: { type: "boolean", bindable: true },
    tint: { type: "lights.Tint", defaultValue: "Warm" },
    watts: "lights.Watts",
    tags: "string[]",
    schedule: { type: typed<Schedule>("object") },
  },
  aggregations: {
    bulbs: { type: "lights.Bulb", bindable: true },
    twin: { type: "lights.Lamp", multiple: false, altTypes: ["string"] },
    _socket: { type: "lights.Socket", multiple: false, visibility: "hidden" },
  },
  associations: { next: { type: "lights.Lamp" } },
  events: { flick: { allowPreventDefault: true, parameters: { lit: { type: "boolean" }, bulb: "lights.Bulb" } } },
}) {
  /**
   * `override` compiles only if the declared base class already has this setter, with a signature
   * that fits.
   */
  override setLit(lit: boolean): this {
    return super.setLit(lit);
  }
}

/**
 * Declares `tint` a second time with another default, which must not clash with the inherited
 * accessors.
 */
@published
export class Torch extends declareClass(Lamp, "lights.Torch", {
  properties: { charge: "float", tint: { type: "lights.Tint", defaultValue: "Cold" } },
}) {
  override setTint(tint: "Warm" | "Cold"): this {
    return super.setTint(tint);
  }
}

/**
 * Is compiled but never called, so only the types of these calls matter, not their effects.
 */
function accepted(lamp: Lamp, torch: Torch, anything: unknown): void {
  expectTypeOf(lamp.getTint()).toEqualTypeOf<"Warm" | "Cold">();
  expectTypeOf(lamp.getWatts()).toEqualTypeOf<number>();
  expectTypeOf(lamp.getTags()).toEqualTypeOf<string[] | undefined>();
  expectTypeOf(lamp.getSchedule()).toEqualTypeOf<Schedule | null>();
  expectTypeOf(lamp.fireFlick({ lit: true })).toEqualTypeOf<boolean>();
  expectTypeOf(load("qel/ui/base/DataType")).toEqualTypeOf<typeof DataType>();

  // `setCharge` exists on `Torch` alone, so the chain compiles only if the setters inherited from
  // `Lamp` return the type of the object they are called on.
  torch.setLit(true).setWatts(null).setTwin(torch).setNext("id").addBulb(new Bulb()).setCharge(1);
  torch.bindLit("on").bindBulbs({ path: "/bulbs", template: new Bulb() }).unbindBulbs();
  torch.attachFlick((event) => event.getSource().getCharge());
  // With a data record in front, the handler receives it as its second argument, typed like the
  // record.
  torch.attachFlick({ step: 1 }, (event, data: { step: number }) => event.getParameter("lit") && data.step, lamp);
  torch.attachFlick((event: EventOf<"lights.Lamp", "flick">) => event.getParameter("bulb").getId());
  if (isA(anything, "lights.Torch")) anything.getCharge();

  // Shows what a setting may be besides a value of its type: a binding as text, a binding as a
  // record, or a text where `altTypes` allows one.
  const settings: SettingsOf<"lights.Torch"> = {
    lit: "{on}",
    watts: { path: "watts" },
    twin: "a text",
    visible: false,
  };
  new Torch("id", { ...settings, bulbs: [new Bulb(), [new Bulb()]], flick: (event) => event.getSource().getCharge() });
  new Torch({
    bulbs: { path: "/", factory: (id) => new Bulb(id) },
    flick: [(event) => event.getParameter("lit"), lamp],
  });
}

/**
 * Is never called either. Each directive covers just the line after it, so every statement here
 * must stay on a single line.
 */
function rejected(lamp: Lamp): void {
  // @ts-expect-error a misspelt setting
  new Lamp({ lti: true });
  // @ts-expect-error a value of the wrong type
  new Lamp("id", { lit: 1 });
  // @ts-expect-error a text that is no binding
  new Lamp({ lit: "true" });
  // @ts-expect-error no member of the enumeration
  lamp.setTint("Green");
  // @ts-expect-error a child of another class, however alike
  new Lamp({ bulbs: [new Socket()] });
  // @ts-expect-error a template of another class
  new Lamp({ bulbs: { path: "/", template: new Socket() } });
  // @ts-expect-error an unknown event parameter
  new Lamp({ flick: (event) => event.getParameter("dim") });
  // @ts-expect-error a hidden aggregation
  new Lamp({ _socket: new Socket() });
}

// At run time this proves little more than that the declarations above load without an error.
it("holds a declared class to its metadata", () => {
  expectTypeOf(accepted).toBeFunction();
  expectTypeOf(rejected).toBeFunction();
});

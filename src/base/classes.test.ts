/*
 * Declares a small family of classes once, at load time, and checks what their metadata, generated
 * accessors and events do. `Bookcase` extends `Shelf`, so most inheritance checks compare the two,
 * while the `extend` tests make further classes at run time. Classes are published under dotted
 * names that outlive a test, so a new test needs a name of its own. The last group covers event
 * handling, using nested shelves for bubbling.
 */
import { describe, expect, it, vi } from "vitest";
import { logged } from "../../test/support/stage";
import { getObject, setObject } from "../kit/objects";
import { declareClass, declareEnum, isA, published } from "./classes";
import EventProvider from "./EventProvider";
import ManagedObject from "./ManagedObject";
import ManagedObjectMetadata from "./ManagedObjectMetadata";
import Metadata from "./Metadata";
import BaseObject from "./Object";

const Wood = declareEnum("workshop.Wood", ["Oak", "Pine"]);

/**
 * Covers the kinds of setting side by side: `boxes` holds many objects, `note` holds one and also
 * takes a string, and `_back` is hidden and gets no accessors. `Bookcase` relies on these
 * declarations, so a change here shifts the expected lists further down.
 */
@published
class Shelf extends declareClass(ManagedObject, "workshop.Shelf", {
  interfaces: ["workshop.IFurniture"],
  properties: { label: "string", wood: { type: "workshop.Wood", defaultValue: "Oak", bindable: true } },
  aggregations: {
    boxes: { type: "workshop.Shelf" },
    note: { type: "workshop.Shelf", multiple: false, altTypes: ["string"] },
    _back: { type: "workshop.Shelf", multiple: false, visibility: "hidden" },
  },
  associations: { neighbours: { type: "workshop.Shelf", multiple: true } },
  events: { tip: { allowPreventDefault: true }, creak: {} },
  defaultAggregation: "boxes",
}) {
  static readonly DEPTH = 30;

  /**
   * Upper case makes it visible that this setter ran, while `super` must still find the generated
   * one behind it.
   */
  override setLabel(label: string): this {
    return super.setLabel(label.toUpperCase());
  }
}

/**
 * Declares `label` and `creak` again. The generated `getLabel` is replaced by one for the new
 * declaration, but the handwritten `setLabel` of `Shelf` stays, since accessors found on a base
 * are replaced only if they were generated.
 */
@published
class Bookcase extends declareClass(Shelf, "workshop.Bookcase", {
  final: true,
  properties: { label: { type: "string", defaultValue: "BOOKS" } },
  events: { creak: { allowPreventDefault: true } },
}) {}

describe("a declared class", () => {
  it("is published with its metadata and inherits statics", () => {
    const metadata = new Bookcase().getMetadata();
    expect(getObject("workshop.Bookcase")).toBe(Bookcase);
    expect(metadata).toBe(Bookcase.getMetadata());
    expect(metadata).toBeInstanceOf(ManagedObjectMetadata);
    expect(metadata.getClass()).toBe(Bookcase);
    expect(metadata.getParent()).toBe(Shelf.getMetadata());
    expect(Bookcase.DEPTH).toBe(30);
    expect(getObject("workshop.Wood")).toBe(Wood);
  });

  it("reaches the generated accessor from an override, which also serves a setting declared again", () => {
    expect(new Shelf({ label: "tools" }).getLabel()).toBe("TOOLS");
    expect(new Bookcase().getLabel()).toBe("BOOKS");
    expect(new Bookcase({ label: "novels" }).getLabel()).toBe("NOVELS");
    // Shelf's own `creak` cannot be prevented and its fire method returns the shelf. The true here
    // shows that the new declaration brought its own accessor.
    expect(new Bookcase().fireCreak()).toBe(true);
  });

  it("is recognised by the names of its classes and interfaces", () => {
    const names = ["workshop.Bookcase", "workshop.Shelf", "workshop.IFurniture", "qel.ui.base.Object"];
    expect(names.filter((name) => isA(new Bookcase(), name))).toEqual(names);
    expect([new Shelf(), Bookcase, null, "x", {}].some((value) => isA(value, "workshop.Bookcase"))).toBe(false);
    // `isInstanceOf` compares interface names alone and climbs to the parent, which is where
    // `Bookcase` gets this one.
    expect(names.filter((name) => Bookcase.getMetadata().isInstanceOf(name))).toEqual(["workshop.IFurniture"]);
  });

  it("cannot be extended when it is final", () => {
    // The metadata writes undefined onto the class itself. Without that own entry, the lookup
    // would fall through to the `extend` inherited from `Shelf`.
    expect(Bookcase.extend).toBeUndefined();
    expect(() => published(class extends declareClass<typeof Bookcase, string>(Bookcase, String("x.Y")) {})).toThrow(
      "final",
    );
  });
});

describe("extend", () => {
  it("takes an own constructor that applies the base, also on a declared class", () => {
    const Rack = Shelf.extend("workshop.Rack", {
      metadata: { properties: { rows: { type: "int", defaultValue: 2 } } },
      // Must be an ordinary function, because a shorthand method cannot be called with `new`.
      // Applying `Shelf` comes first so that its settings are in place before `setWood` replaces
      // the default "Oak".
      constructor: function (this: Shelf, ...args: unknown[]) {
        Reflect.apply(Shelf, this, args);
        this.setWood("Pine");
      },
      // Keeps its place over the generated getter. It reads through `getProperty`, as calling
      // `getRows` would recurse; the default 2 comes out as 20.
      getRows() {
        return Number(this.getProperty("rows")) * 10;
      },
    });
    const rack = new (Rack.extend("workshop.WineRack"))("rack", { label: "wine" });
    expect(rack).toBeInstanceOf(Shelf);
    expect([rack.getId(), rack.getLabel(), rack.getWood()]).toEqual(["rack", "WINE", "Pine"]);
    expect(Reflect.get(rack, "getRows").call(rack)).toBe(20);
    expect(Rack.DEPTH).toBe(30);
  });

  it("exposes only public methods through one facade", () => {
    const noop = () => {};
    const Saw = BaseObject.extend("workshop.Saw", {
      initialize: (speed: number) => speed * 2,
      chain() {
        return this;
      },
      ...{ init: noop, exit: noop, onclick: noop, _sharpen: noop },
    });
    // Has to come before `getInterface`, which builds the facade once and keeps it. The doubled
    // "destroy" counts once, and "missing" names no method, so the facade leaves it out.
    Saw.getMetadata().addPublicMethods("destroy", ["destroy", "missing"]);
    const saw = new Saw();
    const facade = saw.getInterface() as Record<string, (speed?: number) => unknown>;
    expect(Object.keys(facade)).toEqual(["initialize", "chain", "destroy"]);
    expect(facade.initialize(2)).toBe(4);
    // The method returns the object itself, and the facade must hand out itself instead, or a
    // chained call would reach the members it hides.
    expect(facade.chain()).toBe(facade);
    expect(saw.getInterface()).toBe(facade);
  });

  it("hands a metadata class and its preprocessing on to subclasses", () => {
    class SourceMetadata extends Metadata {
      static preprocessClassInfo = (info: { metadata?: unknown }) => ({ metadata: { stereotype: info.metadata } });
    }
    const Plan = BaseObject.extend("workshop.Plan", { metadata: "sketch" }, SourceMetadata);
    expect(Plan.extend("workshop.Draft").getMetadata()).toBeInstanceOf(SourceMetadata);
    // `Copy` has no info, so preprocessing yields an undefined stereotype, and the metadata falls
    // back to the parent's "sketch".
    expect(Plan.extend("workshop.Copy").getMetadata().getStereotype()).toBe("sketch");
  });

  it("describes a class that exists already, and one without a base", () => {
    // Publishing comes first, since a bare metadata block finds its constructor by name.
    setObject("workshop.Nail", function () {});
    expect(BaseObject.defineClass("workshop.Nail", { baseType: "workshop.Shelf" }).getParent()).toBe(
      Shelf.getMetadata(),
    );
    // Without a base class, `createClass` drops `baseType` before the metadata is made, so "x" is
    // not looked up.
    expect(
      Metadata.createClass("workshop.Glue", { metadata: { baseType: "x" } })
        .getMetadata()
        .getParent(),
    ).toBeUndefined();
  });

  it("reports misuse", () => {
    const [fatal, warnings] = [logged("fatal"), logged("warning")];
    // The class must exist here, or the missing constructor would be reported before the missing
    // base.
    setObject("workshop.Screw", function () {});
    expect(() => BaseObject.defineClass("workshop.Screw", { baseType: "workshop.None" })).toThrow(Error);
    expect(fatal).toEqual(["base class 'workshop.None' does not exist"]);
    expect(() => BaseObject.defineClass("workshop.None")).toThrow("must have been declared before");
    expect(() => Reflect.apply(EventProvider, undefined, [])).toThrow('"new" is missing');

    new (BaseObject.extend("workshop.Adze", { metadata: { deprecated: true } }))();
    expect(warnings).toEqual(["Usage of deprecated class: workshop.Adze"]);
  });
});

describe("managed object metadata", () => {
  const metadata = Bookcase.getMetadata();

  it("generates accessors for all but hidden aggregations", () => {
    // `setLabel` appears twice: once for the handwritten override and once for the generated
    // accessor. This list keeps duplicates, whereas a class with a parent drops them from
    // `getAllPublicMethods`.
    expect(Shelf.getMetadata().getPublicMethods().join(" ")).toBe(
      "setLabel getLabel setLabel getWood setWood bindWood unbindWood " +
        "getBoxes addBox insertBox indexOfBox removeBox removeAllBoxes destroyBoxes getNote setNote destroyNote " +
        "getNeighbours addNeighbour removeNeighbour removeAllNeighbours " +
        "attachTip detachTip fireTip attachCreak detachCreak fireCreak",
    );
    const shelf = new Shelf({ tip: (event) => event.preventDefault() });
    expect([shelf.fireTip(), shelf.fireCreak(), shelf.getBoxes()]).toEqual([false, shelf, []]);
  });

  it("answers for own and inherited settings, and for no other name", () => {
    expect(Object.keys(metadata.getProperties())).toEqual(["label"]);
    expect(Object.keys(metadata.getAllAggregations())).toEqual(["boxes", "note"]);
    expect(metadata.getAggregation()?._sMutator).toBe("addBox");
    expect(metadata.getManagedAggregation("_back")?.name).toBe("_back");
    expect(["wood", "note", "boxes"].map((name) => metadata.getPropertyLikeSetting(name)?._iKind)).toEqual([
      0,
      1,
      undefined,
    ]);
    // `id` survives as a setting inherited from above `Shelf`. `_back` goes because hidden
    // aggregations are no settings, and `toString` because the lookup table has no prototype.
    expect(metadata.removeUnknownSettings({ id: 1, tip: 2, _back: 3, toString: 4, x: 5 })).toEqual({ id: 1, tip: 2 });
  });

  it("generates ids that are valid and never collide", () => {
    // The eleventh "h" becomes "__h11", while "h1" gives "__h1_1", so the two stay apart.
    const ids = ["h1", ...Array<string>(11).fill("h"), "a b"].map(ManagedObjectMetadata.uid);
    expect(new Set(ids).size).toBe(ids.length);
    expect(ids.at(-1)).toBe("__ab1");
    expect(metadata.uid()).toMatch(/^__bookcase\d+$/);
  });
});

describe("an event provider", () => {
  it("takes only functions as handlers, and names the event of any other", () => {
    const errors = logged("error");
    const handlers: { onSvae?: () => void } = {};
    const provider = new EventProvider().attachEvent("press", handlers.onSvae!).fireEvent("press");
    expect(provider.hasListeners("press")).toBe(false);
    expect(errors).toEqual([expect.stringContaining('"press"')]);
  });

  it("calls the listeners that were attached when it fired, in order, on their objects", () => {
    const provider = new EventProvider();
    const listener = {};
    const [first, late] = [vi.fn(), vi.fn()];
    // Changes the list in the middle of firing: `first` on `listener` still runs this time, and
    // `late` has to wait for the next event.
    provider.attachEvent("x", () => provider.detachEvent("x", first, listener).attachEvent("x", late));
    provider.attachEvent("x", "data", first, listener).attachEvent("x", first);

    provider.fireEvent("x", { a: 1 });
    expect(first.mock.contexts).toEqual([listener, provider]);
    expect(first.mock.calls[0][0].getParameter("a")).toBe(1);
    expect(first.mock.calls[0][1]).toBe("data");
    expect(late).not.toHaveBeenCalled();

    provider.fireEvent("x");
    expect(first.mock.contexts.slice(2)).toEqual([provider]);
  });

  it("runs a one-time handler once, even if an earlier handler fires again", () => {
    const provider = new EventProvider();
    const once = vi.fn();
    // The first handler must be detached before it runs, or its nested fire would recurse without
    // end. That nested fire runs `once`, which the outer round must then skip.
    provider
      .attachEventOnce("constructor", () => provider.fireEvent("constructor"))
      .attachEventOnce("constructor", once);
    provider.fireEvent("constructor");
    expect(once).toHaveBeenCalledOnce();
    expect(provider.hasListeners("constructor")).toBe(false);
  });

  it("bubbles until a listener cancels", () => {
    const inner = new Shelf();
    const middle = new Shelf({ boxes: inner });
    const outer = new Shelf({ boxes: middle });
    const heard: unknown[] = [];
    // Cancelling stops the way up to `outer`, not the second listener on `middle`. The first fire
    // below lacks the bubbling flag, so just one entry is heard.
    middle.attachEvent("x", (event) => event.cancelBubble());
    middle.attachEvent("x", (event) => heard.push(event.getSource()));
    outer.attachEvent("x", () => heard.push(outer));
    inner.fireEvent("x").fireEvent("x", {}, false, true);
    expect(heard).toEqual([inner]);
  });

  it("can be applied to an existing object", () => {
    // `Object.create` skips the constructor, so applying it afterwards has to set up the state
    // that `attachEvent` needs.
    const provider = Object.create(EventProvider.prototype) as EventProvider;
    Reflect.apply(EventProvider, provider, []);
    expect(provider.attachEvent("x", (event) => event.preventDefault()).fireEvent("x", {}, true)).toBe(false);
  });
});

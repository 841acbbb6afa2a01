/*
 * Component classes are declared on the spot, and their metadata getters are compared with what
 * was declared, read from a file or inherited. `derive` builds a parent and a child class and
 * returns the child's metadata, so a test can tell the merged view from the child's own entries.
 * Declarations given as text are read from the fixtures folder instead, through the module path
 * registered for "demo".
 */
import { describe, expect, it } from "vitest";
import { logged } from "../../../test/support/stage";
import { registerModulePath } from "../../kit/modulePaths";
import Component from "./Component";
import UIComponent from "./UIComponent";

// This has to come before any class in "demo" that reads a file: `demo.broken.Component` then
// finds its "manifest.json" in the folder "broken" of the fixtures.
registerModulePath("demo", "/files/src/core/component/fixtures");

/** The metadata of a class and, derived from it, of a second one. */
function derive(parent: object, child: object) {
  // Extending `UIComponent` rather than `Component` gives the metadata its getters for root view
  // and routes as well.
  const Parent = UIComponent.extend("sample.parent.Component", { metadata: parent });
  return Parent.extend("sample.child.Component", { metadata: child }).getMetadata();
}

describe("reading the descriptor", () => {
  it("gives back what version 1 declares", () => {
    const dependencies = { libs: ["b", "a"], components: ["c"], vantelversion: "1.0" };
    const models = { main: { type: "T", uri: "u", settings: { json: true }, mockserver: { model: "m" } } };
    const metadata = derive({}, { version: "2.1", includes: ["x.js", "y.css"], dependencies, models });

    expect([metadata.getMetadataVersion(), metadata.getVersion()]).toEqual([1, "2.1"]);
    expect(metadata.getManifest()).toMatchObject({ name: "sample.child.Component", "qel.app": { id: "sample.child" } });
    expect(metadata.getDependencies()).toEqual(dependencies);
    // The conversion splits the includes into a list of scripts and one of style sheets, so the
    // order between the two kinds is lost and the style sheets come back first.
    expect(metadata.getIncludes()).toEqual(["y.css", "x.js"]);
    // In the descriptor, everything but the type sits under `settings`, so `uri: "u"` becomes
    // `settings.uri`. The getter has to undo this nesting.
    expect(metadata.getModels()).toEqual(models);
  });

  it("reports a malformed file by its name and goes on with the defaults", () => {
    const errors = logged("error");
    const metadata = Component.extend("demo.broken.Component", { metadata: { manifest: "json" } }).getMetadata();
    expect(errors).toEqual([
      expect.stringContaining('Failed to load component manifest from "demo/broken/manifest.json"'),
    ]);
    // A file that cannot be read counts as an empty object, so only the name and the id derived
    // from it remain.
    expect(metadata.getManifest()).toEqual({
      name: metadata.getName(),
      "qel.app": { id: "demo.broken" },
      "qel.vantel": {},
    });
    expect([metadata.getMetadataVersion(), metadata.getIncludes(), metadata.getConfig("x")]).toEqual([2, null, {}]);
  });

  it("takes only two texts in place of the metadata block", () => {
    const warnings = logged("warning");
    expect(Component.extend("demo.classic.Other", { metadata: "component.json" }).getMetadata().getVersion()).toBe(
      "0.9",
    );
    expect(warnings).toEqual([expect.stringContaining("is deprecated (component demo.classic.Other)")]);
    // The error comes from `extend` itself, as no metadata is requested here.
    expect(() => Component.extend("demo.Odd", { metadata: "xml" })).toThrow('for component demo.Odd: "xml"!');
  });
});

describe("sections", () => {
  it("are merged key by key and position by position, into a copy", () => {
    // Lists merge by position: [9] over [1, 2, 3] replaces just the first item and gives [9, 2,
    // 3].
    const sections = [
      { a: { x: 1 }, list: [1, 2, 3] },
      { a: { y: 2 }, list: [9] },
    ];
    // The same section is declared twice, in the manifest and directly in the metadata block, so
    // that one loop can check both getters.
    const [parent, child] = sections.map((section) => ({ manifest: { "my.part": section }, "my.part": section }));
    const metadata = derive(parent, child);
    for (const getter of ["getManifestEntry", "getCustomEntry"] as const) {
      // Overwrites `y` in the returned object. The next call must still give 2, which it would not
      // if the getter handed out its stored data.
      Object.assign(metadata[getter]("my.part", true)!.a as object, { y: 0 });
      expect(metadata[getter]("my.part", true)).toEqual({ a: { x: 1, y: 2 }, list: [9, 2, 3] });
      expect(metadata[getter]("my.part")).toEqual(sections[1]);
    }
  });

  it("need a namespace and an object", () => {
    const warnings = logged("warning");
    const metadata = derive({}, { manifest: { "my.list": [1] } });
    // The first three keys fail for different reasons: no dot, nothing before the dot, and a list
    // as the value. The last is well formed but absent, which gives an empty object and no
    // warning.
    const keys = ["name", ".a", "my.list", "my.none"];
    expect(keys.map((key) => metadata.getManifestEntry(key))).toEqual([null, null, null, {}]);
    expect(warnings).toHaveLength(3);
  });

  it("cannot reach the object prototype", () => {
    // `JSON.parse` creates "__proto__" as an own key; an object literal would set the prototype
    // instead and leave nothing to merge.
    const hostile = JSON.parse('{"__proto__": {"evil": 1}, "constructor": {"prototype": {"evil": 1}}}') as object;
    const config = derive({ config: hostile }, { config: hostile }).getConfig();
    expect(Object.keys(config as object)).toEqual(["constructor"]);
    expect("evil" in (config as object)).toBe(false);
  });
});

it("a UI component inherits its root view, routing and models", () => {
  // The child mixes a manifest with a version 1 `rootView`, and both must take effect over the
  // parent's version 1 entries.
  const metadata = derive(
    {
      rootView: "a.Main",
      routing: { routes: { home: { pattern: "", target: "a" } } },
      models: { m: { type: "A", uri: "u" } },
    },
    {
      manifest: { "qel.vantel": { routing: { routes: { home: { target: "b" } } }, models: { m: { type: "B" } } } },
      rootView: { viewName: "b.Main" },
    },
  );
  expect(metadata.getRootView()).toEqual({ viewName: "b.Main", type: "XML" });
  expect(metadata.getRoutes()).toEqual({ home: { pattern: "", target: "b" } });
  // Here `true` asks for the child's own entries only, the reverse of `getManifestEntry`, where it
  // asks for the merged ones.
  expect(metadata.getRoutes(true)).toEqual({ home: { target: "b" } });
  expect([metadata.getModels(), metadata.getModels(true)]).toEqual([
    { m: { type: "B", uri: "u" } },
    { m: { type: "B" } },
  ]);
  expect([metadata.getRoutingConfig(), UIComponent.getMetadata().getRootView()]).toEqual([undefined, undefined]);
});

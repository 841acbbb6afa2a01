/*
 * Tests how ODataAnnotations loads annotation documents and what it makes of their content. The
 * loading tests control when responses arrive, and check the events, the merged data and what
 * destroy leaves behind. The others mostly pass small XML fragments through parse, which needs no
 * request: envelope adds the surrounding document and annotate adds a target with the single term
 * T. One group swaps global browser objects and has to restore them, because later tests share
 * them.
 */
import { describe, expect, onTestFinished, test, vi } from "vitest";
import { loadMetadata, startService } from "../../../../test/support/odata";
import { logged, owned } from "../../../../test/support/stage";
import Device from "../../../kit/Device";
import { Namespace } from "../../../platform/odata/xml";
import { DOCUMENTS, eventsOf } from "../fixtures/annotated";
import ODataAnnotations from "../ODataAnnotations";
import ODataMetadata from "../ODataMetadata";
import type { ServiceAnnotations } from "./maps";
import { Selector, standardBackEnd } from "./selection";

/**
 * Makes Ui an alias of Vocab.Ui in the fragments, so a term written as Ui.Label is expected as
 * Vocab.Ui.Label.
 */
const UI_REFERENCE = '<edmx:Reference Uri="ui.xml"><edmx:Include Namespace="Vocab.Ui" Alias="Ui"/></edmx:Reference>';

function envelope(content: string, references = UI_REFERENCE): string {
  // The schema's own alias does not become an alias definition: Own.Thing and Own.Cards keep their
  // prefix in the results.
  return `<edmx:Edmx xmlns:edmx="${Namespace.edmx4}" xmlns="${Namespace.edm4}">${references}
    <edmx:DataServices><Schema Namespace="own" Alias="Own">${content}</Schema></edmx:DataServices></edmx:Edmx>`;
}

function parse(content: string, references?: string): ServiceAnnotations {
  const xml = new DOMParser().parseFromString(envelope(content, references), "application/xml");
  // Without a URL nothing is requested, and the document goes straight to the parser. The metadata
  // is still needed to find the types of paths and the extensions of properties.
  return new ODataAnnotations(null, loadMetadata()).parse(xml);
}

const annotate = (target: string, content: string) =>
  `<Annotations Target="${target}"><Annotation Term="T">${content}</Annotation></Annotations>`;

describe("loading", () => {
  test("documents merge in the order of their URLs, lists by position", async () => {
    const service = startService();
    const first = await (await fetch(DOCUMENTS[0])).text();
    // Holds the first document back, so that the second one arrives before it and the order of
    // arrival differs from the order of the URLs.
    service.fault({ match: "first.xml", status: 200, body: first, delay: "until released" });
    const urls = [`${service.url}/first.xml`, DOCUMENTS[1]];
    const annotations = owned(new ODataAnnotations(urls, loadMetadata(service), { async: true }));
    const events = eventsOf(annotations);

    await expect.poll(() => annotations.mLoaded?.[1] && service.requests().length).toBe(2);
    // One document is in, but there must be neither an event nor partial data until the other has
    // arrived.
    expect([events, annotations.getAnnotationsData()]).toEqual([[], null]);
    service.release();
    await expect.poll(() => events).toEqual(["loaded"]);
    expect(annotations.getAnnotationsData()?.["my.shop.Product"]).toMatchObject({
      "Vocab.Ui.Label": { String: "Item" },
      "Vocab.Ui.Fields": [
        { Label: { String: "Price {net}" }, Value: { Path: "Price" } },
        { Label: { String: "Name" } },
      ],
    });
  });

  test("a document waits for the metadata, and is read anew with it until destroyed", async () => {
    const metadata = owned(new ODataMetadata(`${startService().url}/$metadata`, { async: true }));
    const annotations = new ODataAnnotations(DOCUMENTS[0], metadata);
    // The metadata is still on its way, and the document cannot be evaluated without it.
    expect(annotations.isLoaded()).toBe(false);

    await metadata.loaded();
    const firstData = annotations.getAnnotationsData();
    await metadata.refresh().loaded();
    const secondData = annotations.getAnnotationsData();
    expect(secondData).toEqual(firstData);
    // Equal content in a new object shows that the document was evaluated again after the refresh,
    // not merely kept.
    expect(secondData).not.toBe(firstData);

    annotations.destroy();
    await metadata.refresh().loaded();
    // The very same object remains after another refresh, so a destroyed instance no longer reacts
    // to the metadata.
    expect(annotations.getAnnotationsData()).toBe(secondData);
  });

  test("each document that fails is reported, from a timer when the load is synchronous", () => {
    const errors = logged("error");
    const service = startService();
    const metadata = loadMetadata(service);
    // The fault has to hold twice, because two instances request the broken document.
    service.fault({ match: "broken", status: 200, body: "<a>", times: 2 });
    const urls = [DOCUMENTS[0], `${service.url}/missing`, `${service.url}/broken`];
    // The clock must be faked before the instances are created: a synchronous load is over when
    // the constructor returns, and its failures then wait in timers.
    vi.useFakeTimers();
    const [kept, destroyed] = [new ODataAnnotations(urls, metadata), new ODataAnnotations(urls, metadata)];
    // Listeners can be attached only now, after the synchronous load, and still receive the
    // failures, which is why these come from a timer. Destroying the second instance before the
    // timers run must keep it silent.
    const events = [eventsOf(kept), eventsOf(destroyed)];
    destroyed.destroy();
    vi.runAllTimers();

    // The request itself succeeded, so the status stays 200 and only the message tells that the
    // body could not be parsed.
    const malformed = { message: "Malformed XML document", statusCode: 200, statusText: "OK", responseText: "<a>" };
    expect(events).toMatchObject([
      [
        { url: urls[1], statusCode: 404 },
        { url: urls[2], ...malformed },
      ],
      [],
    ]);
    // The first document is fine, but one failure is enough: the instance counts as failed and
    // offers no data.
    expect([kept.isFailed(), kept.isLoaded(), kept.getAnnotationsData()]).toEqual([true, false, null]);
    expect(errors[0]).toBe("OData annotations could not be loaded: Malformed XML document");
  });

  test("destroy ends pending requests without a failure", () => {
    const annotations = new ODataAnnotations(DOCUMENTS, loadMetadata(), { async: true });
    // Copied first, so that the handles can be checked whatever destroy does to the list.
    const handles = [...annotations.oRequestHandles];
    annotations.destroy();
    expect([handles.map((handle) => handle?.bAborted), annotations.isFailed()]).toEqual([[true, true], false]);
  });
});

describe("in old Internet Explorer", () => {
  const text = envelope(annotate("a.B", "<Path> Ui.x </Path>"));

  function read(): [xmlCompatVersion: boolean, value: unknown] {
    const annotations = new ODataAnnotations(null, loadMetadata());
    const { browser } = Device;
    const success = vi.fn();
    // Replaces the whole browser object by a changed copy, so putting the original back afterwards
    // undoes everything.
    Device.browser = { ...browser, internet_explorer: true };
    onTestFinished(() => void (Device.browser = browser));
    annotations.setXML(null, text, { success });
    // The callback has already run here, because the text is handed over directly and nothing is
    // requested.
    return [annotations.xmlCompatVersion, success.mock.lastCall?.[0].annotations["a.B"].T];
  }

  /** A parsed document that selects as that browser's XML component does. */
  function createLegacyDocument(): object {
    const xml = new DOMParser().parseFromString(text, "application/xml");
    // A selection may start at any node, so the document and each of its elements get the two
    // members.
    for (const node of [xml, ...xml.querySelectorAll("*")]) {
      const selectNodes = (expression: string) => {
        const found = new Selector(standardBackEnd, xml).select(expression, node);
        // Imitates a node list that is read by iteration: the length is fixed at selection, and
        // each call of nextNode takes one node off until undefined ends the list.
        return { length: found.length, nextNode: () => found.shift() };
      };
      Object.assign(node, { selectNodes, text: node.textContent });
    }
    // The document is already parsed from the text, so loading it and setting properties only have
    // to be possible.
    return Object.assign(xml, { loadXML: vi.fn(), setProperty: vi.fn() });
  }

  test("a document is read through the browser's XML component", () => {
    // A function that returns an object yields that object under new as well, so it can serve as
    // the constructor of the component.
    vi.stubGlobal("ActiveXObject", createLegacyDocument);
    onTestFinished(() => void vi.unstubAllGlobals());
    expect(read()).toEqual([true, { Path: "Vocab.Ui.x" }]);
  });

  test("a browser that only passes for it reads as any other", () => {
    // The browser claims to be Internet Explorer but has no ActiveXObject, so the standard parser
    // has to be used, with the same value as the result.
    expect(read()).toEqual([false, { Path: "Vocab.Ui.x" }]);
  });
});

describe("a document", () => {
  test("gives its references, aliases and terms, and the extensions of the service", () => {
    const references = `<edmx:Reference Uri="a.xml">
      <edmx:Include Namespace="Plain"/><edmx:Include Namespace="Second" Alias="S"/>
      <edmx:IncludeAnnotations TermNamespace="A"/><edmx:IncludeAnnotations TermNamespace="B" TargetNamespace="C"/>
    </edmx:Reference>${UI_REFERENCE}`;
    // Only the first Include of a Reference gives an alias, so Second is absent, and one without
    // an alias stands for itself. Annotation references are filed under the target namespace if
    // there is one, otherwise directly under the term namespace. The alias inside Collection(...)
    // is resolved too, and a target without annotations leaves no entry. The extensions come from
    // the service metadata and are grouped by namespace.
    expect(parse('<Term Name="Cards" Type="Collection(Ui.Card)"/><Annotations Target="a.Empty"/>', references)).toEqual(
      {
        annotationReferences: { A: "a.xml", C: { B: "a.xml" } },
        aliasDefinitions: { Plain: "Plain", Ui: "Vocab.Ui" },
        termDefinitions: { "@Own.Cards": "Collection(Vocab.Ui.Card)" },
        propertyExtensions: {
          "my.shop.Category": { Name: { "urn:qel:odata": { label: "Category name" } } },
          "my.shop.Product": { Name: { "urn:other": { label: "Other" }, "urn:qel:odata": { label: "Product name" } } },
        },
      },
    );
  });

  test("files annotations by the kind of their target, and by term and qualifier", () => {
    const label = '<Annotation Term="Ui.Label" Qualifier="B" String="x"/>';
    // The targets cover a type, a type with an empty rest after the slash, a property path and a
    // path below an entity container. The first two are filed alike, directly under the type name.
    const targets = ["Ui.Thing", "Own.Thing/", "a.Order/Address/Street", "other.Shop/SetPrice/ID"];
    const elements = targets.map((target) => `<Annotations Target="${target}">${label}</Annotations>`);
    const terms = { "Vocab.Ui.Label#B": { String: "x" } };

    // In the last document part both elements carry a qualifier, and the A of the enclosing
    // Annotations prevails over the B of the annotation itself.
    expect(parse(`${elements.join("")}<Annotations Target="a.Q" Qualifier="A">${label}</Annotations>`)).toMatchObject({
      "Vocab.Ui.Thing": terms,
      "Own.Thing": terms,
      propertyAnnotations: { "a.Order": { "Address/Street": terms } },
      EntityContainer: { "other.Shop": { "SetPrice/ID": terms } },
      "a.Q": { "Vocab.Ui.Label#A": { String: "x" } },
    });
  });

  test("gets the types of its paths, and the navigations to expand", () => {
    // In order, a property of the annotated type, a path that begins with another type's qualified
    // name, and two paths that cross a navigation property.
    const paths = ["Released", "my.shop.Supplier/Address/Street", "Category/Name", "Supplier/Name"];
    const records = paths.map((path) => `<Record><PropertyValue Property="Value" Path="${path}"/></Record>`);
    const apply = '<PropertyValue Property="Value"><Apply Function="f"><Path>Stock</Path></Apply></PropertyValue>';
    const result = parse(
      annotate("my.shop.Product/Supplier/Name", "") +
        annotate(
          "my.shop.Product",
          `<Record><PropertyValue Property="Data"><Collection>
          ${records.join("")}<Record>${apply}</Record></Collection></PropertyValue></Record>`,
        ) +
        annotate("my.shop.Supplier", "<Path>StreetAddress/Street</Path>"),
    );

    // The type is written beside the Value, or beside the parameter of an Apply. Released becomes
    // Edm.Date because the service gives it a display format of Date. The two paths across a
    // navigation get no type.
    expect(result["my.shop.Product"].T).toEqual({
      Data: [
        { Value: { Path: paths[0] }, EdmType: "Edm.Date" },
        { Value: { Path: paths[1] }, EdmType: "Edm.String" },
        { Value: { Path: paths[2] } },
        { Value: { Path: paths[3] } },
        { Value: { Apply: { Name: "f", Parameters: [{ Type: "Path", Value: "Stock", EdmType: "Edm.Int64" }] } } },
      ],
    });
    // A type whose paths cross no navigation still gets an entry, an empty one.
    expect(result.expand).toEqual({ "my.shop.Product": { Category: "Category" }, "my.shop.Supplier": {} });
  });

  test("cannot reach a prototype or break a selection", () => {
    const record = '<Record><PropertyValue Property="__proto__" polluted="yes"/></Record>';
    // The first four names exist on every plain object, so a careless lookup would find inherited
    // values and write into them. The quote in the last one could end a string literal inside a
    // selection expression.
    const targets = ["__proto__", "__proto__/polluted", "constructor", "constructor/prototype", "it's"];
    const result = parse(targets.map((target) => annotate(target, record)).join(""));

    // The first check looks at Object.prototype through an empty object, the second at the Object
    // function, which a lookup of "constructor" would reach.
    expect(["T", "polluted"].filter((name) => name in {} || name in Object)).toEqual([]);
    // The record has a property named __proto__, which must not replace the prototype of the
    // resulting object.
    expect(Object.getPrototypeOf(result["it's"].T)).toBe(Object.prototype);
    expect(Object.keys(result)).toContain("constructor");
  });
});

describe("values", () => {
  const record = '<Record><PropertyValue Property="A" Int="1"/></Record>';
  const A = { A: { Int: "1" } };

  // Element texts of String and Int stay untouched, spaces and aliases included, while a String
  // attribute gets its alias resolved. A Path that is the annotation's direct value is trimmed,
  // but one in a LabeledElement is not. A single Record gives an object, and the same Record
  // beside an Annotation gives a list. In a Collection an If is replaced by the record it holds,
  // and PropertyPath entries displace a String beside them. Apply has two shapes: Function with
  // plain members at the top, Name with Parameters inside a UrlRef.
  test.each([
    ["<String> Ui.x </String>", { String: " Ui.x " }],
    ["<Path>\n  To/@Ui.Label\n</Path>", { Path: "To/@Vocab.Ui.Label" }],
    ["<Int> 1\n2 </Int>", { Int: " 1\n2 " }],
    ['<Null/><Annotation Term="Ui.Note" String="Ui.x"/>', { Null: {}, "Vocab.Ui.Note": { String: "Vocab.Ui.x" } }],
    [record.replace("<Record>", '<Record Type="Ui.R">'), { ...A, RecordType: "Vocab.Ui.R" }],
    ['<Record Type="Ui.R"/>', { Type: "Vocab.Ui.R", RecordType: "Vocab.Ui.R" }],
    [`${record}<Annotation Term="X"/>`, [A]],
    [`<Collection><If><Bool>true</Bool>${record}</If>${record}</Collection>`, [A, A]],
    [`<If><Path>P</Path>${record}</If>`, { If: [A] }],
    [
      "<Collection><PropertyPath> Ui.a</PropertyPath><String>b</String></Collection>",
      [{ PropertyPath: " Vocab.Ui.a" }],
    ],
    ["<Collection><String>a</String><Int>1</Int></Collection>", { Collection: [{ String: "a" }, { Int: "1" }] }],
    ["<Not><Eq><Path>a</Path><Null/></Eq></Not>", { Not: { Eq: [{ Path: "a" }, { Null: {} }] } }],
    [
      '<Apply Function="f"><String>a</String><Path>b</Path></Apply>',
      { Apply: { Function: "f", String: "a", Path: "b" } },
    ],
    [
      '<String>x</String><UrlRef><Apply Function="f"><LabeledElement Name="k"><Path> p</Path></LabeledElement></Apply></UrlRef>',
      { UrlRef: { Apply: { Name: "f", Parameters: [{ Name: "k", Value: { Path: " p" } }] } } },
    ],
  ])("%s", (content, value) => {
    expect(parse(annotate("a.B", content))["a.B"].T).toEqual(value);
  });

  test("of two expressions of a name the last one stays", () => {
    const warnings = logged("warning");
    expect(parse(annotate("a.B", "<Path>a</Path><Path>b</Path>"))["a.B"].T).toEqual({ Path: "b" });
    expect(warnings).toEqual(["Annotation contained multiple Path values. Only the last one will be stored"]);
  });

  // An alias counts at the start of the text or after "/@", not within a longer name, and in "Ui.A
  // Ui.B" just the first one is replaced. The namespace contains "$&", which String.replace would
  // expand to the matched text if it were passed as a plain replacement string.
  test.each([
    ["Ui.A Ui.B", "$&.Ui.A Ui.B"],
    ["XUi.A/@Ui.B", "XUi.A/@$&.Ui.B"],
    ["ÄUi.A", "ÄUi.A"],
    ["Ns.Ui.A", "Ns.Ui.A"],
    ["Ui.A/Plain.B", "Ui.A/Plain.B"],
  ])("the alias in %s", (text, resolved) => {
    expect(new ODataAnnotations().replaceWithAlias(text, { Plain: "Plain", Ui: "$&.Ui" })).toBe(resolved);
  });
});

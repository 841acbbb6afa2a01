/*
 * Runs the XML model and its property, list and tree bindings against small documents parsed from
 * text, and once against a loaded file. Values go in through the model, a binding or the DOM
 * itself, and come out as text, context paths or counts of change events. Edits made directly on
 * nodes reach the bindings only once updateBindings is called.
 */
import { expect, it, vi } from "vitest";
import { changesOf, pathsOf } from "../../../test/support/bindings";
import { logged } from "../../../test/support/stage";
import Filter from "../Filter";
import Sorter from "../Sorter";
import XMLModel from "./XMLModel";

/**
 * Positions count only elements of the same name, so the comment and the map are skipped and
 * "/catalog/book/1" is the book with id 2.
 */
const CATALOG = `<catalog>
  <book id="007"><title>Beta</title><note/></book>
  <!-- a comment -->
  <map id="m"/>
  <book id="2"><title>Alpha</title></book>
</catalog>`;

function catalog(text = CATALOG): XMLModel {
  const model = new XMLModel();
  model.setXML(text);
  return model;
}

it.each([
  ["/catalog/book/1/title", "Alpha"],
  ["/catalog/book/@id", "007"],
  ["/catalog/book/2/title", undefined],
  ["/catalog/book/0/@missing", undefined],
  ["title", undefined],
])("reads %s as %j", (path, value) => {
  expect(catalog().getProperty(path)).toBe(value);
});

it("writes attributes and texts, but never over child elements or into nothing", () => {
  const model = catalog("<a><b>old</b></a>");
  // "/" has no segments and so selects the document itself, which is not an element and cannot be
  // written.
  const paths = ["/a/b", "/a/@new", "/a", "/a/c", "/"];
  expect(paths.map((path) => model.setProperty(path, "<x>"))).toEqual([true, true, false, false, false]);
  expect(model.getXML()).toBe('<a new="&lt;x&gt;"><b>&lt;x&gt;</b></a>');
});

// The empty note loosely equals 0 and false, yet its text "" differs from "0" and "false", so both
// are written. 2 and "2" are the same text, so nothing is.
it.each([
  ["/catalog/book/0/note", 0, true],
  ["/catalog/book/0/note", false, true],
  ["/catalog/book/0/@id", 7, true],
  ["/catalog/book/1/@id", 2, false],
])("compares %s with %j as texts before writing", (path, value, written) => {
  const model = catalog();
  const write = vi.spyOn(model, "setProperty");
  model.bindProperty(path).setValue(value);
  expect([write.mock.calls.length > 0, model.getProperty(path)]).toEqual([written, String(value)]);
});

it("sorts a list, and notices only that elements come, go or move", () => {
  const model = catalog();
  const list = model.bindList("/catalog/book", null, new Sorter("title"));
  const changes = changesOf(list);
  expect(pathsOf(list.getContexts())).toEqual(["/catalog/book/1", "/catalog/book/0"]);

  model.setProperty("/catalog/book/0/@id", "8");
  expect(changes).toEqual([]);
  // Parsing creates new nodes, so by identity every entry differs, even the unchanged book.
  model.setXML(CATALOG.replace("Alpha", "Omega"));
  expect(pathsOf(list.getContexts())).toEqual(["/catalog/book/0", "/catalog/book/1"]);
  model.getObject("/catalog")?.appendChild(model.getObject("/catalog/book")!.cloneNode(true));
  model.updateBindings();
  expect([changes.length, list.getLength()]).toEqual([2, 3]);
  // Prepending a node that is already in the document moves it, so the length stays 3 and only the
  // order differs.
  (model.getObject("/catalog") as Element).prepend(model.getObject("/catalog/book/1")!);
  model.updateBindings();
  expect([changes.length, list.getLength()]).toEqual([3, 3]);
});

it("reports an edited element under extended change detection", () => {
  const model = catalog();
  const list = model.bindList("/catalog/book");
  list.enableExtendedChangeDetection();
  list.getContexts();
  const changes = changesOf(list);
  model.updateBindings();
  model.setProperty("/catalog/book/1/@id", "3");
  expect(changes).toEqual(["change"]);
  expect(list.getContexts().diff?.map(({ index }) => index)).toEqual([1, 1]);
});

it.each([
  ["/catalog", [], ["/catalog/book/0", "/catalog/map/0", "/catalog/book/1"]],
  ["/catalog/book", [], ["/catalog/book/0", "/catalog/book/1"]],
  ["/catalog/book/0", [], ["/catalog/book/0/title/0", "/catalog/book/0/note/0"]],
  ["/catalog/book", [new Filter("@id", "EQ", "2")], ["/catalog/book/1"]],
  ["/missing", [], []],
])("finds the roots of a tree at %s", (path, filters, roots) => {
  expect(pathsOf(catalog().bindTree(path, null, filters).getRootContexts())).toEqual(roots);
});

it("finds nothing until its document has arrived, and keeps that over a malformed one", async () => {
  logged("error");
  const model = new XMLModel("/files/src/model/fixtures/catalog.xml");
  const binding = model.bindProperty("/catalog/book");
  changesOf(binding);
  expect([binding.getValue(), model.bindList("/catalog/book").getLength()]).toEqual([undefined, 0]);
  await expect.poll(() => binding.getValue()).toBe("Loaded");

  const onError = vi.fn();
  model.attachParseError(onError).setXML("<a>");
  expect([onError.mock.calls.length, binding.getValue()]).toEqual([1, "Loaded"]);
});

it("checks the bindings of all rows without going through the rows for each, and sees direct changes at once", () => {
  const rows = 200;
  // The second, empty shelf gives the "b" step two parents, so its result is remembered under the
  // list of parents, not under a single node.
  const model = catalog(`<a><shelf>${"<b><t>x</t></b>".repeat(rows)}</shelf><shelf/></a>`);
  for (let row = 0; row < rows; row++) changesOf(model.bindProperty("t", model.getContext(`/a/shelf/b/${row}`)));
  const steps = vi.spyOn(Node.prototype, "nextSibling", "get");
  model.setProperty("/a/shelf/b/7/t", "y");
  // One pass over 200 rows and their single children takes about 400 steps; searching all rows for
  // each binding would take 40,000.
  expect(steps.mock.calls.length).toBeLessThan(5 * rows);

  (model.getObject("/a/shelf/b/0") as Element).remove();
  // Row 7 has moved up to 6. This read comes before the observer's callback can run, so it depends
  // on the pending records being taken.
  expect(model.getProperty("/a/shelf/b/6/t")).toBe("y");
});

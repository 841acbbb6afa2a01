/*
 * Compares the CSV that exports produce from OData models of two generations and from in-memory
 * lists, and checks how a file is saved where a browser lacks the usual means. One helper builds
 * an export from column names, another catches the file at the click on its download link, and a
 * third replaces members of global objects until the test has finished. Several lists are sized
 * around the portions of 1000 in which entries are read and sorted.
 */
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { startService } from "../../../../test/support/odata";
import { logged, owned } from "../../../../test/support/stage";
import type { AggregationBindingSpec } from "../../../base/managed/bindingInfo";
import Device from "../../../kit/Device";
import Filter from "../../../model/Filter";
import JSONModel from "../../../model/json/JSONModel";
import type Model from "../../../model/Model";
import ODataModel from "../../../model/odata/v1/ODataModel";
import SecondModel from "../../../model/odata/v2/ODataModel";
import Sorter from "../../../model/Sorter";
import SorterProcessor from "../../../model/SorterProcessor";
import File from "../File";
import MockServer from "../mockServer/MockServer";
import Export from "./Export";
import ExportCell from "./ExportCell";
import ExportColumn from "./ExportColumn";
import ExportTypeCSV from "./ExportTypeCSV";

const FIXTURES = "/files/src/core/util/mockServer/fixtures";

function exportOf(model: Model, rows: AggregationBindingSpec, ...names: string[]): Export {
  // Each name is both the heading of a column and the path that its cells are bound to.
  const columns = names.map((name) => new ExportColumn({ name, template: new ExportCell({ content: `{${name}}` }) }));
  return owned(new Export({ exportType: new ExportTypeCSV(), columns }).bindRows(rows).setModel(model));
}

/** The name and the text, with any byte order mark, of the next download. */
function nextDownload(): Promise<string[]> {
  return new Promise((resolve) => {
    async function intercept(event: MouseEvent): Promise<void> {
      // Without this the browser would really download the file. The listener has to be in place
      // before the export clicks its link, so call nextDownload before saveFile.
      event.preventDefault();
      const { download, href } = event.target as HTMLAnchorElement;
      const bytes = await (await fetch(href)).arrayBuffer();
      // With ignoreBOM the decoder leaves the mark in the text; by default it would drop it, and
      // the test could not see it.
      resolve([download, new TextDecoder("utf-8", { ignoreBOM: true }).decode(bytes)]);
    }
    document.addEventListener("click", intercept, { once: true });
  });
}

function fake(owner: object, members: object): void {
  for (const [name, value] of Object.entries(members)) {
    const own = Object.getOwnPropertyDescriptor(owner, name);
    Object.defineProperty(owner, name, { value, configurable: true });
    onTestFinished(() => {
      // An inherited member, such as createElement of the document, has no descriptor here.
      // Deleting the replacement uncovers it again.
      if (own) Object.defineProperty(owner, name, own);
      else Reflect.deleteProperty(owner, name);
    });
  }
}

describe.each([
  ["first", (url: string) => new ODataModel(url)],
  ["second", (url: string) => new SecondModel(url)],
])("from an OData model of the %s generation", (_, createModel) => {
  function connect(): Model {
    logged("warning");
    const rootUri = `/mock/${crypto.randomUUID()}/`;
    owned(new MockServer({ rootUri }).simulate(`${FIXTURES}/metadata.xml`, FIXTURES).start());
    return owned(createModel(rootUri));
  }

  it("saves the filtered and sorted rows as a CSV file", async () => {
    const rows = { path: "/Orders", sorter: new Sorter("Total", true), filters: new Filter("Total", "LT", 50) };
    const download = nextDownload();
    await exportOf(connect(), rows, "ID", "Note").saveFile("orders");
    expect(await download).toEqual(["orders.csv", "\ufeffID,Note\r\n3,plain\r\n1,Tom and Jerry"]);
  });

  // 1100 rows need a second page. Exactly 1000 rows without a count fill one page and leave open
  // whether more follow, so the end must be found by reading on. With no rows, the line of column
  // names remains.
  it.each([
    ["Request", 0],
    ["Request", 1100],
    ["None", 1000],
  ])("with the count mode %s, reads all of %i rows", async (countMode, products) => {
    const model = owned(createModel(startService({ products }).url));
    const lines = (await exportOf(model, { path: "/Products", parameters: { countMode } }, "Name").generate()).split(
      "\r\n",
    );
    expect([lines.length, lines.at(-1)]).toEqual([products + 1, products ? `Product ${products}` : "Name"]);
  });

  it("fails, each time, when the rows cannot be read", async () => {
    logged("error");
    logged("fatal");
    const failing = exportOf(connect(), { path: "/Orders", filters: new Filter("Missing", "EQ", 1) }, "ID");
    await expect(failing.generate()).rejects.toThrow("could not be loaded");
    // Each call binds the list anew, so the first failure must not make the second one hang or
    // pass for an empty list.
    await expect(failing.generate()).rejects.toThrow("could not be loaded");
  });
});

it("exports beyond the model's size limit, or the window that is asked for", async () => {
  const model = new JSONModel(Array.from({ length: 2500 }, (_, n) => ({ n })));
  expect((await exportOf(model, { path: "/" }, "n").generate()).split("\r\n")).toHaveLength(2501);
  expect(await exportOf(model, { path: "/", startIndex: 7, length: 2 }, "n").generate()).toBe("n\r\n7\r\n8");
});

it("sorts a long list as its binding does, but never in one go", async () => {
  // Rows 0 and 900 have the same kind and the same text, as do all rows 900 apart, so the result
  // also shows that ties keep the order of the list. The 3500 rows make four sorted runs and thus
  // two rounds of merging.
  const model = new JSONModel(
    Array.from({ length: 3500 }, (_, n) => ({ n, text: `${(n * 7919) % 900} Weißtee`, kind: n % 3 })),
  );
  model.setSizeLimit(Infinity);
  const sorter = [new Sorter("kind", true), new Sorter("text")];
  const expected = model.bindList("/", null, sorter).getContexts();
  // The spy comes after the expected order has been made, because that binding does sort in one
  // go.
  const sort = vi.spyOn(SorterProcessor, "apply");
  const lines = (await exportOf(model, { path: "/", sorter }, "n").generate()).split("\r\n");
  expect(lines.slice(1)).toEqual(expected.map((context) => String(context.getProperty("n"))));
  expect(sort.mock.calls.filter(([, sorters]) => sorters?.length)).toEqual([]);
});

it("quotes what would break a line of CSV, and keeps a formula from running", () => {
  const csv = owned(new ExportTypeCSV({ separatorChar: "|" }));
  // The formula after the bar gets no apostrophe: the bar is the separator here, so the quotes
  // hold that text together for a reader that splits at it.
  expect(csv.generate(["a|b"], [['say "x"', "1\n2", "=SUM(A1)", "-1.5", "x|=1"]])).toBe(
    `"a|b"\r\n"say ""x"""|"1\n2"|'=SUM(A1)|-1.5|"x|=1"`,
  );
  expect(() => csv.setSeparatorChar('"')).toThrow("cannot separate");
});

it.each([";", "\t", "|"])(
  "holds no formula for a reader that splits at %j, and its numbers stay numbers",
  (separator) => {
    const texts = [
      "Thanks;=1+1;",
      'a|"=1+1"|',
      "b\t@SUM(1)|+cmd|-2+3",
      "c\n=1+1",
      "d;-",
      "e;-1",
      "-1,234.5",
      "-7.25 €",
      "-1’234.5",
      "-5%",
      "5,-",
      "a - b",
    ];
    const csv = owned(new ExportTypeCSV()).generate(["=n"], [texts, texts.toReversed(), ["-4"], ["1;-2.5;3"]]);
    // This reader ignores quotes, so it also cuts within quoted texts, which is why the pattern
    // below skips leading quotes.
    const cells = csv.split(/\r?\n/).flatMap((line) => line.split(separator));
    // In "1;-2.5;3" a semicolon ends the inner number, which can thus be recognised and stays. In
    // "e;-1" nothing ends it, and what follows in the line could join it, so it gets an
    // apostrophe.
    expect(cells.filter((cell) => /^"*[=+@-]/.test(cell))).toEqual(separator === ";" ? ["-4", "-2.5"] : ["-4"]);
    expect(csv).toContain(',"-1,234.5",-7.25 €,-1’234.5,-5%,"5,-",a - b');
  },
);

it("lets the page react while it writes many rows, and mixes no two states of the list", async () => {
  const model = new JSONModel(Array.from({ length: 2000 }, (_, n) => ({ n })));
  const generated = exportOf(model, { path: "/" }, "n").generate();
  // An export without a pause would be finished before this timer fires, and would give 2001 lines
  // instead of 2002.
  await new Promise((resolve) => setTimeout(resolve));
  // The new first entry moves all others by one place. The export notices that an entry is no
  // longer where it was, and reads the new list from the start.
  model.setData([{ n: -1 }, ...model.getData()]);
  const lines = (await generated).split("\r\n");
  expect([lines.length, ...lines.slice(0, 3)]).toEqual([2002, "n", "-1", "0"]);
});

describe("saving in old browsers", () => {
  it("prefers the browser's own operation", () => {
    const msSaveOrOpenBlob = vi.fn();
    fake(navigator, { msSaveOrOpenBlob });
    // The byte order mark is added for the extension "csv" in lower case only, hence a size of 3.
    File.save("abc", "f", "CSV", "text/csv", "utf-8");
    expect(msSaveOrOpenBlob.mock.calls).toMatchObject([[{ size: 3, type: "data:text/csv;charset=utf-8" }, "f.CSV"]]);
  });

  it("opens a data URI, without the byte order mark, where links cannot download", () => {
    const open = vi.fn();
    // A span has no download property, which makes the attempt with a link give up. It is created
    // before createElement is replaced.
    const span = document.createElement("span");
    fake(window, { open });
    fake(document, { createElement: () => span });
    File.save("€", "f", "csv", "text/csv", "utf-8");
    expect(open).toHaveBeenCalledWith("data:text/csv;charset=utf-8;base64,4oKs");
  });

  it.each([
    [0, ["f.csv", "f.csv.txt"]],
    [10, ["f.csv"]],
  ])("without blobs, after a SaveAs that fails in %i ms, has tried %j", (delay, expected) => {
    let now = 0;
    const names: string[] = [];
    // Returns undefined, which counts as a failure, and moves the clock by the delay. After 0 ms
    // the name is tried again with ".txt"; 10 ms is no longer below the limit, so there is no
    // second attempt.
    const execCommand = (_command: string, _dialog: boolean, name: string) => void (names.push(name), (now += delay));
    const frame = document.createElement("div");
    fake(frame, { contentWindow: { document: { open() {}, write() {}, close() {}, execCommand } } });
    fake(document, { createElement: () => frame });
    fake(Date, { now: () => now });
    fake(window, { Blob: undefined });
    fake(Device.browser, { internet_explorer: true, version: 9 });
    File.save("a", "f", "csv", "text/csv");
    expect([names, frame.isConnected]).toEqual([expected, false]);
  });
});

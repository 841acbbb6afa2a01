/*
 * Checks what LibraryInfo makes of a descriptor. The descriptors are mostly parsed from strings
 * and handed over by a replaced `_loadLibraryMetadata`, while the JSON requests still go out to
 * `ROOT`, where the query of the URL sets the answer.
 */
import { expect, it } from "vitest";
import { logged } from "../../../../test/support/stage";
import { parseXML } from "../../../kit/xml";
import LibraryInfo from "./LibraryInfo";

const ROOT = "/services/mirror";

function infoWith(appData: string): LibraryInfo {
  const info = new LibraryInfo();
  const data = parseXML(`<library xmlns="urn:demo"><appData>${appData}</appData></library>`);
  // The URL has no closing slash, so a `resolve="lib"` address such as `?body=x` becomes
  // `/services/mirror?body=x`.
  info._loadLibraryMetadata = (name, callback) => callback({ name, url: ROOT, data });
  return info;
}

/**
 * Resolves with the whole argument list, so `[{}]` also proves that no version was passed.
 */
const answerOf = (ask: (callback: (...args: unknown[]) => void) => void) =>
  new Promise((resolve) => ask((...args) => resolve(args)));

it.each([
  ["1.27.1-SNAPSHOT", "1.28.0"],
  ["1.28.1-SNAPSHOT", "1.28.1"],
  ["1.27.3", "1.27.3"],
])("fetches the release notes of %s as %s", async (version, release) => {
  // The second `{minor}` comes back unfilled because `replace` with a string pattern changes only
  // the first match.
  const info = infoWith(`<releasenotes resolve="lib" url='?body=["{major}.{minor}.{patch}","{minor}"]'/>`);
  expect(await answerOf((done) => info._getReleaseNotes("demo", version, done))).toEqual([
    [release, "{minor}"],
    release,
  ]);
});

it("delivers the documentation index, and empty results for what is missing or broken", async () => {
  const [warnings, errors] = [logged("warning"), logged("error")];
  const indexOf = (info: LibraryInfo) => answerOf((done) => info._getDocuIndex("demo", done));
  const broken = infoWith(`<documentation indexUrl="${ROOT}?status=404"/><releasenotes url="${ROOT}?body=x"/>`);

  expect(await indexOf(infoWith(`<documentation resolve="lib" indexUrl='?body={"a":1}'/>`))).toEqual([
    { a: 1, library: "demo", libraryUrl: ROOT },
  ]);
  expect(await indexOf(new LibraryInfo())).toEqual([{ docu: {}, library: "demo", libraryUrl: "/www/resources/demo/" }]);
  expect(await indexOf(broken)).toMatchObject([{ docu: {} }]);
  expect(await answerOf((done) => broken._getReleaseNotes("demo", "1", done))).toEqual([{}]);
  // The one warning stems from the descriptor that could not be loaded. The body `x` is no JSON,
  // which counts as an error.
  expect(warnings).toHaveLength(1);
  expect(errors).toEqual([
    `failed to load library docu from '${ROOT}?status=404': error, 404 Not Found`,
    expect.stringContaining("release notes for library demo"),
  ]);
});

it("finds the component that owns a module", () => {
  const info = new LibraryInfo();
  // `Rest` wins as the last component without child elements, `None` drops out for lack of
  // modules, and the empty `<module/>` is skipped.
  const components = info._getLibraryComponentInfo(
    parseXML(`<ownership><component>Old</component><component>Rest</component><component><name>None</name></component>
      <component><name>A</name><modules><module>qel/m/Button</module><module/><module>qel/m/Input</module></modules></component>
    </ownership>`),
  );
  expect(components).toEqual({
    defaultComponent: "Rest",
    specialCases: [{ component: "A", modules: "qel.m.Button,qel.m.Input" }],
  });
  // `qel.m.In` is merely the beginning of a listed name, so it falls back to the default.
  const owners = ["qel.m.Input", "qel.m.In", "other.Input"].map((name) =>
    info._getActualComponent({ "qel.m": components }, name),
  );
  expect(owners).toEqual(["A", "Rest", undefined]);
});

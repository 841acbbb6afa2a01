/*
 * Exercises the readers and writers of JSON, Atom and multipart bodies directly on texts, without
 * a service. A small metadata document, itself read by `readEdmx`, supplies the types, and `at`
 * resolves a path against it to the resource that the JSON and Atom functions take. Some tests pin
 * the exact text or data, others write and read back.
 */
import { expect, test } from "vitest";
import { readAtom } from "./atomReader";
import { writeAtom } from "./atomWriter";
import { readEdmx } from "./edmx";
import { readJson, writeJson } from "./json";
import { readBatch, writeBatch } from "./multipart";
import { findResource } from "./resources";
import { Namespace } from "./xml";

/**
 * Names without a prefix are Atom elements in the samples below.
 */
const XMLNS = `xmlns="${Namespace.atom}" xmlns:d="${Namespace.data}" xmlns:m="${Namespace.metadata}"`;

/**
 * `Post` inherits both mapped properties from `Item`, so finding them means following `BaseType`.
 * Types are named by alias and by full namespace, and `Replies` leads through the association back
 * to `Post`, which gives nested entries the same type.
 */
const metadata = readEdmx(`<Edmx xmlns="${Namespace.edmx}" xmlns:m="${Namespace.metadata}"><DataServices>
  <Schema Namespace="news.feed" Alias="Self" xmlns="http://schemas.microsoft.com/ado/2009/11/edm">
    <EntityType Name="Item">
      <Property Name="Title" Type="Edm.String" m:FC_TargetPath="SyndicationTitle" m:FC_KeepInContent="false"/>
      <Property Name="Rank" Type="Edm.Int16" m:FC_TargetPath="a/b/@rank" m:FC_NsUri="urn:r" m:FC_KeepInContent="false"/>
    </EntityType>
    <EntityType Name="Post" BaseType="Self.Item">
      <Property Name="Seen" Type="Edm.DateTimeOffset"/>
      <Property Name="Fee" Type="Edm.Decimal"/>
      <NavigationProperty Name="Replies" Relationship="Self.Thread" ToRole="Reply"/>
    </EntityType>
    <Association Name="Thread"><End Role="Reply" Type="Self.Post"/></Association>
    <EntityContainer Name="News"><EntitySet Name="Posts" EntityType="news.feed.Post"/></EntityContainer>
  </Schema></DataServices></Edmx>`);

/**
 * The service root has a segment `Posts` too, so a search that stopped at the first name of an
 * entity set would find the wrong resource.
 */
const at = (path: string) => findResource(`http://host/Posts/v1/${path}`, metadata);

// The offset is in minutes and is taken off: 3600000 ms less 60 minutes is 0. A declared text
// stays text even if it looks like a date; only where the type is unknown does the look decide.
test.each([
  ["a bare list", "Posts", '[{"Replies":[]}]', { results: [{ Replies: { results: [] } }] }],
  ["a date with an offset", "Posts(1)", '{"Seen":"/Date(3600000+0060)/"}', { Seen: new Date(0) }],
  ["an ISO date", "Posts(1)/Replies(2)", '{"Seen":"1970-01-01T01:00:00+01:00"}', { Seen: new Date(0) }],
  ["an inherited text that looks like a date", "Posts(1)/Title", '{"Title":"/Date(0)/"}', { Title: "/Date(0)/" }],
  ["a date of an unknown type", "Other", '{"When":"/Date(-5)/"}', { When: new Date(-5) }],
])("JSON: reads %s", (_, path, json, data) => {
  expect(readJson(`{"d":${json}}`, at(path))).toEqual(data);
});

// `When` is undeclared and gets the escaped form, while `Seen` is a declared `DateTimeOffset` and
// gets the ISO form. JavaScript would print the decimal as 1e-7, so it has to be written out.
// `JSON.parse` creates `__proto__` as an ordinary member, but assigning it to another object would
// replace that object's prototype.
test("JSON: only dates get escaped slashes, decimals are texts, and no member reaches a prototype", () => {
  const data = { When: new Date(5), Title: "/Date(5)/", Seen: new Date(0), Far: -Infinity, Rank: 2, Fee: 1e-7 };
  expect(writeJson(data, at("Posts"))).toBe(
    String.raw`{"When":"\/Date(5)\/","Title":"/Date(5)/","Seen":"1970-01-01T00:00:00Z","Far":"-INF","Rank":2,"Fee":"0.0000001"}`,
  );
  expect(Object.getPrototypeOf(readJson('{"d":{"__proto__":{"admin":true}}}', at("Posts")))).toBe(Object.prototype);
});

test.each([
  [
    "a media entry that has no address as its id",
    `<feed ${XMLNS} xml:base="../v2/"><link rel="next" href="Files?$skiptoken=1"/><entry>
      <id>urn:file:1</id><link rel="edit" href="Files(1)"/><content type="image/png" src="Files(1)/$value"/>
      <m:properties><d:Size m:type="Edm.Double">INF</d:Size><d:Name/></m:properties></entry></feed>`,
    {
      __next: "http://host/Posts/v2/Files?$skiptoken=1",
      results: [
        {
          __metadata: {
            uri: "http://host/Posts/v2/Files(1)",
            media_src: "http://host/Posts/v2/Files(1)/$value",
            content_type: "image/png",
          },
          Size: Infinity,
          Name: "",
        },
      ],
    },
  ],
  ["a property", `<d:Total ${XMLNS} m:type="Edm.Int32">7</d:Total>`, { Total: 7 }],
  ["a list of values", `<d:Tags ${XMLNS}><d:element>a</d:element></d:Tags>`, { results: ["a"] }],
  ["links", `<d:links ${XMLNS}><d:uri>Posts(2)</d:uri></d:links>`, { results: [{ uri: "Posts(2)" }] }],
  [
    "a service document",
    `<service xmlns="${Namespace.app}"><workspace><collection href="Posts"/></workspace></service>`,
    { EntitySets: ["Posts"] },
  ],
])("Atom: reads %s", (_, xml, data) => {
  expect(readAtom(xml, at("Files"))).toEqual(data);
});

// An error amid a feed must not pass for a shorter list, nor a malformed number or month for a
// value.
test.each([
  `<feed ${XMLNS}><entry/><m:error/></feed>`,
  `<d:Total ${XMLNS} m:type="Edm.Int32">seven</d:Total>`,
  `<d:When ${XMLNS} m:type="Edm.DateTime">2015-13-01T00:00</d:When>`,
])("Atom: refuses %s", (xml) => {
  expect(() => readAtom(xml, at("Files"))).toThrow();
});

// The mapped values are absent from the content, so reading them back proves that both directions
// use the same places, in the nested entry as well.
test("Atom: properties that the service maps into the entry, and nested entries, travel both ways", () => {
  const post = { Title: "Hello", Rank: 3, Replies: { results: [{ Title: "Re", Seen: new Date(0) }] } };
  const xml = writeAtom(post, at("Posts"));
  expect(xml).toContain("<title>Hello</title>");
  expect(xml).not.toMatch(/d:Title|d:Rank/);
  expect(readAtom(xml, at("Posts"))).toMatchObject(post);
});

// An entry that has only a `uri` becomes a link without inline content. A single property is the
// root element itself, so its feed mapping does not apply. XML 1.0 has no way to express a NUL,
// not even as a character reference.
test("Atom: writes links and single properties, and refuses what XML cannot carry", () => {
  const linked = writeAtom({ Replies: [{ __metadata: { uri: "Posts(2)" } }] }, at("Posts"));
  expect(linked).toMatch(/related\/Replies"[^>]* href="Posts\(2\)"\/>/);
  expect(writeAtom({ uri: "Posts(2)" }, at("Posts(1)/$links/Replies"))).toMatch(/\?><(d:)?uri .*>Posts\(2\)</);
  expect(writeAtom({ Rank: 1 }, at("Posts(1)/Rank"))).toMatch(/\?><d:Rank .*m:type="Edm.Int16".*>1<\/d:Rank>$/);
  expect(() => writeAtom({ Title: "\0" }, at("Posts"))).toThrow();
  expect(() => writeAtom({ "a><b": 1 }, at("Posts"))).toThrow();
});

test("a batch is read as leniently as the format allows", () => {
  const headers = { "content-type": 'Multipart/Mixed; charset=utf-8; boundary="b (1)+"' };
  // Covers bare line feeds, a preamble, a space after the delimiter and a folded header. "--b
  // (1)+x" goes on after the boundary and is therefore body text. The line break before a
  // delimiter belongs to the delimiter, and the header `A` describes the part, not the message in
  // it.
  const body =
    "preamble\n--b (1)+ \n\nHTTP/1.1 200 OK\nX-Long: a\n b\n\n--b (1)+x\n--b (1)+\nA: b\n\nHTTP/1.1 204\n--b (1)+--";
  expect(readBatch({ headers, body })).toEqual([
    { startLine: "HTTP/1.1 200 OK", headers: { "X-Long": "a b" }, body: "--b (1)+x" },
    { startLine: "HTTP/1.1 204", headers: {}, body: "" },
  ]);
});

// The inner list is a change set. Its body begins and ends with line breaks that must not be lost
// to the delimiters, and its length counts bytes: 2 + 2 + 2 = 6, though it has 5 characters.
test("a written batch reads back the same, with requests as with responses", () => {
  const items = [
    { startLine: "GET Posts HTTP/1.1", headers: {}, body: "" },
    [{ startLine: "HTTP/1.1 201 Created", headers: { "Content-Length": "6" }, body: "\r\nü\r\n" }],
  ];
  expect(readBatch(writeBatch(items))).toEqual(items);
});

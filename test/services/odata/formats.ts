/*
 * Translates between entities and the two wire formats of OData version 2, JSON and Atom. For
 * answers, the Accept header picks the format, and one recursive writer per format descends into
 * expanded navigations. For request bodies, the Content-Type picks the parser, and both parsers
 * lead to the same check against the shape, which yields rows with ISO dates. The shape decides
 * how a value is written, because the row alone does not tell a date or a decimal from a text.
 */
import { type Answer, type Received, Refusal, type Row } from "./protocol";
import { type Shape, SHAPES } from "./schema";

/** An entity as it is to be sent. A navigation that is not expanded is `undefined`. */
export interface Entity {
  shape: Shape;
  key: string;
  etag?: string;
  values: Row;
  navigations: Record<string, Entity | Entity[] | null | undefined>;
}

const DATA = "http://schemas.microsoft.com/ado/2007/08/dataservices";
const XMLNS = `xmlns="http://www.w3.org/2005/Atom" xmlns:d="${DATA}" xmlns:m="${DATA}/metadata"`;
const ENTITIES: Record<string, string> = { "&lt;": "<", "&gt;": ">", "&amp;": "&", "&quot;": '"' };

const wantsJson = ({ headers }: Received) => !!headers.accept?.includes("json");
/**
 * A carriage return is written as a character reference because an XML parser would turn a bare
 * one into a line feed.
 */
const escape = (value: unknown) => String(value).replace(/[<>&"\r]/g, (char) => `&#${char.charCodeAt(0)};`);
/**
 * A named entity is looked up in the table, and a decimal reference is turned into its character:
 * "&#38;" becomes "&".
 */
const unescape = (text: string) =>
  text.replace(/&#(\d+);|&\w+;/g, (entity, code) => ENTITIES[entity] ?? String.fromCharCode(Number(code)));

/** What a feed says besides its entries. */
interface FeedInfo {
  count?: number;
  next?: string;
}

export function answerWith(request: Received, root: string, data: Entity | Entity[], info?: FeedInfo): Answer {
  if (wantsJson(request)) return jsonAnswer(200, { d: toJson(data, root, info) });
  // The writer leaves the namespaces out, as it also writes nested feeds and entries. They are
  // added once to the outermost element, from which the others inherit them, and xml:base gives
  // the relative links their root.
  const body = toAtom(data, root, info).replace(/^<\w+/, `$& ${XMLNS} xml:base="${root}"`);
  return { status: 200, headers: { "Content-Type": "application/atom+xml;charset=utf-8" }, body };
}

export function answerRefusal(request: Received, { status, message, target = "" }: Refusal): Answer {
  if (wantsJson(request))
    return jsonAnswer(status, { error: { code: `E${status}`, message: { value: message }, target } });
  const content = `<code>E${status}</code><message>${escape(message)}</message><target>${target}</target>`;
  const body = `<error xmlns="${DATA}/metadata">${content}</error>`;
  return { status, headers: { "Content-Type": "application/xml;charset=utf-8" }, body };
}

export function jsonAnswer(status: number, value: unknown): Answer {
  // JSON allows an escaped slash, and a parser reads the same text. It gives dates the form that
  // this protocol uses, with a backslash before both slashes.
  const body = JSON.stringify(value).replaceAll("/", "\\/");
  return { status, headers: { "Content-Type": "application/json" }, body };
}

/**
 * Members that are undefined, such as the count, the next link or the ETag, vanish in
 * JSON.stringify. The count is sent as a text.
 */
function toJson(data: Entity | Entity[], root: string, { count, next }: FeedInfo = {}): unknown {
  if (Array.isArray(data)) {
    return { results: data.map((entity) => toJson(entity, root)), __count: count?.toString(), __next: next };
  }
  const { shape, key, etag, values, navigations } = data;
  const json: Row = { __metadata: { uri: root + key, type: shape.name, etag }, ...values };
  for (const [name, value] of Object.entries(values)) {
    // The date is replaced in the new object, so the row keeps its ISO text.
    // "2015-03-01T00:00:00.000Z" is sent as /Date(1425168000000)/, and null stays null.
    if (value && shape.properties[name] === "Edm.DateTime") json[name] = `/Date(${Date.parse(String(value))})/`;
  }
  for (const [name, target] of Object.entries(navigations)) {
    // Undefined means not expanded and gives a deferred link, whereas null means expanded but
    // empty and is sent as null.
    json[name] =
      target === undefined ? { __deferred: { uri: `${root}${key}/${name}` } } : target && toJson(target, root);
  }
  return json;
}

function toAtom(data: Entity | Entity[], root: string, { count, next }: FeedInfo = {}): string {
  if (Array.isArray(data)) {
    const total = count === undefined ? "" : `<m:count>${count}</m:count>`;
    const link = next === undefined ? "" : `<link rel="next" href="${escape(next)}"/>`;
    return `<feed>${total}${data.map((entity) => toAtom(entity, root)).join("\n")}${link}</feed>`;
  }
  const { shape, key, etag, values, navigations } = data;
  const links = Object.entries(navigations).map(([name, target]) => {
    // An empty m:inline element says that the navigation was expanded and leads nowhere. Without
    // the element, the link is merely not expanded.
    const inline = target === undefined ? "" : `<m:inline>${target ? toAtom(target, root) : ""}</m:inline>`;
    return `<link rel="${DATA}/related/${name}" href="${key}/${name}">${inline}</link>`;
  });
  return `<entry${etag ? ` m:etag="${escape(etag)}"` : ""}>
    <id>${root}${key}</id><category term="${shape.name}" scheme="${DATA}/scheme"/><link rel="edit" href="${key}"/>
    ${links.join("")}
    <content type="application/xml"><m:properties>${toXml(values, shape)}</m:properties></content>
  </entry>`;
}

function toXml(values: Row, shape: Shape): string {
  const elements = Object.entries(values).map(([name, value]) => {
    const type = shape.properties[name] ?? "Edm.String";
    if (value === null) return `<d:${name} m:null="true"/>`;
    if (type in SHAPES) return `<d:${name}>${toXml(value as Row, SHAPES[type])}</d:${name}>`;
    // Edm.DateTime has no time zone, so the Z of the stored text is dropped here; reading adds it
    // again.
    const text = type === "Edm.DateTime" ? String(value).replace("Z", "") : escape(value);
    return `<d:${name}${type === "Edm.String" ? "" : ` m:type="${type}"`}>${text}</d:${name}>`;
  });
  return elements.join("");
}

/** The values in the body of a request. Dates become ISO texts, and a member that the type lacks is refused. */
export function readValues({ headers, body }: Received, shape: Shape): Row {
  if (headers["content-type"]?.includes("json")) return checked(JSON.parse(body) as Row, shape);
  const content = /<m:properties[^>]*>(.*)<\/m:properties>/s.exec(body)?.[1];
  if (!headers["content-type"]?.includes("atom") || !content) throw new Refusal(415, "Neither JSON nor Atom");
  return checked(fromXml(content), shape);
}

function fromXml(text: string): Row {
  // The back reference makes an element end at the closing tag of its own name, so the children of
  // a complex value stay together in its content. A self-closing element has empty content.
  const elements = Array.from(text.matchAll(/<d:(\w+)([^>]*?)(?:\/>|>(.*?)<\/d:\1>)/gs));
  const members = elements.map(([, name, attributes, content = ""]) => {
    if (attributes.includes('m:null="true"')) return [name, null];
    // These types are written alike in XML and JSON, so "0.5" becomes a number and "true" a
    // boolean. Other types, decimals among them, remain texts.
    if (/Edm\.(Int32|Double|Boolean)/.test(attributes)) return [name, JSON.parse(content)];
    // Markup within text is escaped, so a "<" here can only begin a child element.
    return [name, content.includes("<") ? fromXml(content) : unescape(content)];
  });
  return Object.fromEntries(members);
}

function checked(values: Row, shape: Shape): Row {
  // Metadata and navigations may come back with an entity that was read before. They are dropped
  // instead of being refused as unknown properties.
  const members = Object.entries(values).filter(([name]) => name !== "__metadata" && !shape.navigations.includes(name));
  return Object.fromEntries(members.map(([name, value]) => [name, checkedValue(name, value, shape.properties[name])]));
}

function checkedValue(name: string, value: unknown, type?: string): unknown {
  if (!type) throw new Refusal(400, `No property ${name}`);
  if (value === null) return null;
  if (type in SHAPES) return checked(value as Row, SHAPES[type]);
  if (!type.startsWith("Edm.DateTime")) return value;
  const milliseconds = /^\/Date\((-?\d+)\)\/$/.exec(String(value))?.[1];
  // A text without a zone would be read as local time. Adding the Z, unless it is there, makes the
  // result the same on every machine: "2015-03-01T00:00:00" becomes "2015-03-01T00:00:00.000Z".
  return new Date(milliseconds ? Number(milliseconds) : String(value).replace(/Z?$/, "Z")).toISOString();
}

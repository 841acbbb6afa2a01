/*
 * Turns the result of a mocked OData request into a body with its media type, and reads a request
 * body back into one entry. Two objects of the same shape, one for JSON and one for XML, do the
 * writing, and the request's `$format` option or Accept header decides between them. The XML side
 * builds DOM elements below a temporary holder; its append functions take the parent to write into
 * and call one another for feeds, entries and expanded navigations. Unreadable request bodies end
 * in a refusal with status 400.
 */
import { isFeed } from "../../../model/odata/entityCache";
import { memberOf } from "../../../model/paths";
import { messageOf } from "../../../platform/errors";
import { readAtom } from "../../../platform/odata/atomReader";
import { appendAtom, appendHead, appendProperty, serialize } from "../../../platform/odata/atomWriter";
import { getHeader, getMediaType } from "../../../platform/odata/headers";
import { readJson, writeJson } from "../../../platform/odata/json";
import { type Resource, ValueType } from "../../../platform/odata/resources";
import type { Entry, Feed } from "../../../platform/odata/types";
import { isEntry } from "../../../platform/odata/values";
import { appendElement, Namespace, NAVIGATION_REL, TYPE_SCHEME } from "../../../platform/odata/xml";
import type { PageRequest } from "../../../platform/pageServer";
import { ERROR_MESSAGES, refuse } from "./refusal";

export interface Content {
  type: string;
  body: string;
}

/** Writes the bodies of answers. */
export interface Format {
  /** Writes data that has the shape in which the OData client delivers it. */
  data(data: Entry | Feed, resource: Resource): Content;
  /**
   * The root matters to the XML form alone; the JSON form lists just the names.
   */
  serviceDocument(entitySets: string[], root: string): Content;
  error(code: string, message: string): Content;
}

const json: Format = {
  data: (data, resource) => jsonContent(`{"d":${writeJson(data, resource)}}`),
  serviceDocument: (EntitySets) => jsonContent(JSON.stringify({ d: { EntitySets } })),
  error: (code, value) => jsonContent(JSON.stringify({ error: { code, message: { lang: "en", value } } })),
};

const atom: Format = {
  data(data, { uri, kind, type }) {
    if (kind === "entries") {
      return xmlContent((holder) => appendEntries(holder, data, type, uri), "application/atom+xml");
    }
    if (kind === "links") return xmlContent((holder) => appendLinks(holder, data));
    // What remains is a single property, which arrives as an object with one member, such as {
    // City: "Bonn" }. The first member is the one written, so the object must not be empty.
    const [[name, value]] = Object.entries(data);
    return xmlContent((holder) => appendProperty(holder, name, value, type.member(name)));
  },

  serviceDocument: (entitySets, root) =>
    xmlContent((holder) => {
      const service = appendElement(holder, Namespace.app, "service");
      // The hrefs below are bare entity set names, so a client resolves them against this base.
      service.setAttribute("xml:base", root);
      const workspace = appendElement(service, Namespace.app, "workspace");
      appendAtom(workspace, "title").textContent = "Default";
      for (const name of entitySets) {
        const collection = appendElement(workspace, Namespace.app, "collection");
        collection.setAttribute("href", name);
        appendAtom(collection, "title").textContent = name;
      }
    }, "application/atomsvc+xml"),

  error: (code, message) =>
    xmlContent((holder) => {
      const error = appendElement(holder, Namespace.metadata, "error");
      appendElement(error, Namespace.metadata, "code").textContent = code;
      // The message quotes the request, which may hold characters that XML cannot carry.
      appendElement(error, Namespace.metadata, "message").textContent = message.replace(/\p{C}/gu, " ");
    }),
};

/** Chooses the format of the answer: JSON, unless the request asks for XML alone. */
export function formatOf({ url, headers }: PageRequest): Format {
  // The option wins over the header. An Accept header that names both XML and JSON gets JSON, and
  // so does a request with neither option nor header.
  const wanted = url.searchParams.get("$format") ?? getHeader(headers, "Accept") ?? "";
  return /atom|xml/.test(wanted) && !wanted.includes("json") ? atom : json;
}

export function readBody({ url, headers, body }: PageRequest, type = new ValueType()): Entry {
  // The suffix test covers application/xml as well as application/atom+xml; other media types, or
  // none, are read as JSON.
  const read = getMediaType(headers).endsWith("xml") ? readAtom : readJson;
  let data: unknown;
  try {
    data = read(body, { uri: url.href, kind: "entries", type });
  } catch (error) {
    refuse(400, ERROR_MESSAGES.INVALID_BODY, messageOf(error));
  }
  // A body that parses can still have the wrong shape: a list or a plain value is refused like a
  // syntax error, so callers get exactly one entry.
  return isEntry(data) && !isFeed(data) ? data : refuse(400, ERROR_MESSAGES.INVALID_BODY);
}

function jsonContent(body: string): Content {
  return { type: "application/json", body };
}

function xmlContent(fill: (holder: Element) => void, type = "application/xml"): Content {
  // The holder gives `fill` a parent to append to and stays out of the result. Since the first
  // child alone is serialized, `fill` must append one root element.
  const holder = document.implementation.createDocument(null, "holder").documentElement;
  fill(holder);
  return { type, body: serialize(holder.children[0]) };
}

/**
 * Writes one entry or a whole feed, depending on the data. Expanded navigations come back here
 * through `appendNavigation`, so nesting goes as deep as the data does.
 */
function appendEntries(parent: Element, data: Entry | Feed, type: ValueType, uri: string): void {
  if (!isFeed(data)) return appendEntry(parent, data, type);
  const feed = appendAtom(parent, "feed");
  appendHead(feed, uri);
  appendCount(feed, data);
  for (const entry of data.results) appendEntry(feed, entry, type);
}

function appendEntry(parent: Element, { __metadata = {}, ...members }: Entry, expectedType: ValueType): void {
  // An entry may name a type derived from the expected one, and its members are then looked up in
  // that type.
  const type = expectedType.refine(__metadata.type);
  const entry = appendAtom(parent, "entry");
  appendHead(entry, __metadata.uri);
  appendAtom(entry, "category", { term: type.name ?? "", scheme: TYPE_SCHEME });
  const content = appendAtom(entry, "content", { type: "application/xml" });
  const properties = appendElement(content, Namespace.metadata, "m:properties");

  for (const [name, value] of Object.entries(members)) {
    // Navigations become links beside the content element, while other members go inside it. The
    // link's address extends that of the entry, as in Orders(1)/Customer.
    if (type.findNavigation(name)) appendNavigation(entry, name, value, type.member(name), `${__metadata.uri}/${name}`);
    else appendProperty(properties, name, value, type.member(name));
  }
}

function appendNavigation(entry: Element, name: string, value: unknown, type: ValueType, href: string): void {
  const link = appendAtom(entry, "link", { rel: NAVIGATION_REL + name, title: name, href });
  // A deferred navigation ends as a bare link. An expanded one that leads nowhere still gets an
  // inline element, left empty, which lets a reader tell null from "not expanded".
  if (memberOf(value, "__deferred")) return;
  const inline = appendElement(link, Namespace.metadata, "m:inline");
  if (isEntry(value)) appendEntries(inline, value, type, href);
}

function appendLinks(parent: Element, data: Entry | Feed): void {
  if (!isFeed(data)) {
    appendElement(parent, Namespace.data, "uri").textContent = String(data.uri);
    return;
  }
  const links = appendElement(parent, Namespace.data, "links");
  appendCount(links, data);
  for (const link of data.results) appendLinks(links, link);
}

function appendCount(parent: Element, { __count }: Feed): void {
  // The count is a text, so "0" passes this test and is written; the element is left out when no
  // count was asked for.
  if (__count) appendElement(parent, Namespace.metadata, "m:count").textContent = __count;
}

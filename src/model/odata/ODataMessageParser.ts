import { declareClass, published } from "../../base/classes";
import { MessageType } from "../message/messageType";
import Message from "../message/Message";
import MessageParser from "../message/MessageParser";
import { memberOf, segmentsOf } from "../paths";
import { log } from "../../kit/log";
import { getOwn, isObject } from "../../kit/objects";
import { parseXML } from "../../kit/xml";
import { getHeader, type HeaderMap } from "../../platform/odata/headers";
import type ODataMetadata from "./ODataMetadata";

/** What is read of a response. */
export interface MessageSource {
  statusCode: number | string;
  headers?: HeaderMap;
  body?: string;
  requestUri?: string;
}

export interface SentRequest {
  requestUri: string;
  data?: unknown;
  /** The properties that it was sent for; all of its data by default. */
  _givenNames?: readonly string[];
  /** All requests of its change set. */
  _changeSet?: readonly SentRequest[];
}

/** One message as a service sends it. */
interface ServerError {
  target?: string;
  propertyref?: string;
  message?: string | { value?: string };
  code?: string;
  "@qel.severity"?: string;
  severity?: string;
  details?: ServerError[];
  innererror?: { errordetails?: ServerError[] };
}

type EntityKeys = Record<string, boolean> | null;

const UNREADABLE_BODY = "Error message returned by server could not be parsed";
const UNREQUESTED_TARGET =
  "Service returned messages for entities that were not requested. This might lead to wrong message processing and loss of messages";

const MESSAGE_TYPES: Record<string, MessageType> = {
  error: MessageType.Error,
  warning: MessageType.Warning,
  success: MessageType.Success,
  info: MessageType.Information,
};

const LOG_LEVELS: Record<string, "error" | "warning" | "debug"> = {
  [MessageType.Error]: "error",
  [MessageType.Warning]: "warning",
  [MessageType.Success]: "debug",
};

/** The children of an error element that hold further errors. */
const ERROR_LISTS = ["errordetails", "details", "innererror"];

/**
 * Reads the messages of an OData service: from a header of a successful answer, and from the body of a failed one.
 * It tells its processor which messages are new and which earlier ones they replace.
 */
@published
export default class ODataMessageParser extends declareClass(MessageParser, "qel.ui.model.odata.ODataMessageParser", {
  publicMethods: ["parse", "setProcessor", "getHeaderField", "setHeaderField"],
}) {
  _serviceUrl: string;
  _metadata: ODataMetadata;
  _headerField = "qel-message";
  _lastMessages: Message[] = [];
  /** For each message of a refusal: the requests that this was about. */
  private readonly _changeSets = new WeakMap<Message, readonly SentRequest[]>();

  constructor(serviceUrl: string, metadata: ODataMetadata) {
    super();
    this._serviceUrl = withoutQueryAndFragment(serviceUrl);
    this._metadata = metadata;
  }

  getHeaderField(): string {
    return this._headerField;
  }

  /** Sets the header that messages are read from. Case matters, and browsers report response headers in lower case. */
  setHeaderField(name: string): this {
    this._headerField = name;
    return this;
  }

  /**
   * Reads the messages of an answer and reports them. The two maps hold the keys of the entities that the request read
   * and changed.
   */
  override parse(
    response: MessageSource,
    request?: SentRequest | null,
    getEntities?: EntityKeys,
    changeEntities?: EntityKeys,
  ): void {
    const requestUri = (request ?? response).requestUri ?? "";
    const status = Number(response.statusCode);
    let messages: Message[] = [];
    if (status >= 200 && status < 300) this._parseHeader(messages, response, requestUri);
    else if (status >= 400 && status < 600) this._parseBody(messages, response, requestUri);
    else log.warning(`No rule to parse OData response with status ${response.statusCode} for messages`);

    if (request && status >= 400) messages = this._pickOwn(messages, request);
    if (request?._changeSet) for (const message of messages) this._changeSets.set(message, request._changeSet);
    if (messages.length === 0) return;
    if (this._processor) this._propagateMessages(messages, getEntities, changeEntities);
    else messages.forEach(logMessage);
  }

  _parseHeader(messages: Message[], { headers }: MessageSource, requestUri: string): void {
    const text = headers && getOwn(headers, this._headerField);
    if (!text) return;
    try {
      const main: ServerError = JSON.parse(text);
      const details = Array.isArray(main.details) ? main.details : [];
      for (const error of [main, ...details]) messages.push(this._createMessage(error, requestUri, false));
    } catch {
      log.error("The message string returned by the back-end could not be parsed");
    }
  }

  _parseBody(messages: Message[], response: MessageSource, requestUri: string): void {
    const isXml = getHeader(response.headers, "content-type")?.includes("xml");
    if (isXml) this._parseBodyXML(messages, response, requestUri);
    else this._parseBodyJSON(messages, response, requestUri);
  }

  _parseBodyXML(messages: Message[], { body = "" }: MessageSource, requestUri: string): void {
    const xml = parseXML(body);
    if (xml.parseError.errorCode !== 0) return log.error(UNREADABLE_BODY);
    for (const element of [...xml.getElementsByTagName("*")].filter(isErrorElement)) {
      messages.push(this._createMessage(readErrorElement(element), requestUri, true));
    }
  }

  _parseBodyJSON(messages: Message[], { body = "" }: MessageSource, requestUri: string): void {
    try {
      const parsed: Record<string, ServerError | null | undefined> = JSON.parse(body);
      const main = parsed.error ?? parsed["odata.error"];
      if (!main) return log.error("Error message returned by server did not contain error-field");

      main.severity = MessageType.Error;
      const details = [main.details, main.innererror?.errordetails].find(Array.isArray) ?? [];
      for (const error of [main, ...details]) messages.push(this._createMessage(error, requestUri, true));
    } catch {
      log.error(UNREADABLE_BODY);
    }
  }

  /** Makes a message from a service's error. A severity that the protocol does not define becomes the type as it is. */
  _createMessage(error: ServerError, requestUri: string, technical: boolean): Message {
    const severity = error["@qel.severity"] || error.severity;
    return new Message({
      type: (getOwn(MESSAGE_TYPES, severity ?? "") ?? severity) as MessageType | undefined,
      code: error.code || "",
      message: textOf(error),
      target: this._createTarget(error, requestUri),
      processor: this._processor,
      technical,
    });
  }

  /** Returns the target as a path from the service root. */
  _createTarget(error: ServerError, requestUri: string): string {
    const target = error.target || error.propertyref || "";
    if (target.startsWith("/")) return target;

    const path = this._pathOf(requestUri);
    // Behind a collection, a target begins with the key predicate of a member.
    const isEntity = path.includes("(", path.lastIndexOf("/"));
    return isEntity ? `${path}/${target}` : path + target;
  }

  _propagateMessages(messages: Message[], getEntities?: EntityKeys, changeEntities?: EntityKeys): void {
    const targets = this._getAffectedTargets(messages, { "": true, ...getEntities, ...changeEntities });
    const oldMessages = this._lastMessages.filter((message) => targets.has(message.getTarget()));
    const remaining = this._lastMessages.filter((message) => !targets.has(message.getTarget()));
    this._processor?.fireMessageChange({ oldMessages, newMessages: messages });
    this._lastMessages = [...remaining, ...messages];
  }

  /**
   * Takes back the messages with which the service refused earlier changes of an entity, or of one of its properties. The
   * same message may stand at other entries of the change set, since it did not say which was meant.
   * @internal
   */
  _withdrawRefusals(...path: string[]): void {
    const refusals = this._lastMessages.filter((message) => message.technical);
    const answered = refusals.filter((message) => isBelow(message.getTarget() ?? "", `/${path.join("/")}`));
    if (answered.length === 0) return;
    const isSame = (one: Message, other: Message) => {
      const changeSet = this._changeSets.get(one);
      return changeSet && changeSet === this._changeSets.get(other) && one.getMessage() === other.getMessage();
    };
    const oldMessages = refusals.filter((message) => answered.some((one) => one === message || isSame(one, message)));
    this._lastMessages = this._lastMessages.filter((message) => !oldMessages.includes(message));
    this._processor?.fireMessageChange({ oldMessages, newMessages: [] });
  }

  private _pathOf(requestUri: string): string {
    const uri = withoutQueryAndFragment(requestUri);
    return `/${uri.startsWith(this._serviceUrl) ? uri.slice(this._serviceUrl.length + 1) : uri}`;
  }

  /**
   * Picks what a refusal says of one request. A change set has one error for all its requests. What that says of a property
   * is about those that have given it, and what it says in general is about those that its details are about.
   */
  private _pickOwn(messages: Message[], request: SentRequest): Message[] {
    const path = this._pathOf(request.requestUri);
    const pointsAt = (target: string, other: SentRequest) => {
      if (!isBelow(target, path)) return isBelow(target, this._pathOf(other.requestUri));
      const [name] = segmentsOf(target.slice(path.length));
      return !!name && (other._givenNames?.includes(name) ?? memberOf(other.data, name) !== undefined);
    };
    const verdicts = messages.map((message) => {
      const target = message.getTarget() ?? "";
      return request._changeSet?.some((other) => pointsAt(target, other)) ? pointsAt(target, request) : undefined;
    });
    const isMeant = verdicts.includes(true) || !verdicts.includes(false);
    return messages.filter((_, index) => verdicts[index] ?? isMeant);
  }

  private _getAffectedTargets(messages: Message[], requested: Record<string, boolean>): Set<string | undefined> {
    const targets = new Set<string | undefined>(Object.keys(requested).filter((key) => requested[key]));
    const firstTarget = messages.at(0)?.getTarget();
    const entitySet = firstTarget && this._metadata._getEntitySetByPath(firstTarget);
    if (entitySet) targets.add(entitySet.name);

    for (const message of messages) {
      if (targets.has(message.getTarget())) continue;
      log.error(UNREQUESTED_TARGET);
      targets.add(message.getTarget());
    }
    return targets;
  }
}

function isBelow(target: string, path: string): boolean {
  return `${target}/`.startsWith(`${path}/`);
}

function withoutQueryAndFragment(url: string): string {
  return url.split(/[?#]/, 1)[0];
}

function textOf({ message }: ServerError): string | undefined {
  return isObject(message) ? message.value : message;
}

function isErrorElement({ localName, parentElement }: Element): boolean {
  return localName === "error" || (localName === "errordetail" && parentElement?.localName === "errordetails");
}

function readErrorElement(element: Element): ServerError {
  const members = [...element.children]
    .filter((child) => !ERROR_LISTS.includes(child.nodeName))
    .map((child) => [child.nodeName, child.nodeName === "message" ? readMessageElement(child) : child.textContent]);
  return { severity: MessageType.Error, ...Object.fromEntries(members) };
}

function readMessageElement(element: Element): string | undefined {
  if (!element.firstChild || element.firstChild instanceof Text) return element.textContent;
  return [...element.children].findLast((child) => child.nodeName === "value")?.textContent;
}

function logMessage(message: Message): void {
  const level = getOwn(LOG_LEVELS, message.getType() ?? "") ?? "info";
  log[level](`[OData Message] ${message.getMessage()} - ${message.getDescription() ?? ""} (${message.getTarget()})`);
}

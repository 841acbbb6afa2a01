import type MessageParser from "../../message/MessageParser";
import type { HeaderMap } from "../../../platform/odata/headers";
import type BindingMode from "../../BindingMode";
import type CountMode from "../CountMode";
import type ODataMetadata from "../ODataMetadata";
import type { UrlParameters } from "../ODataUtils";
import type OperationMode from "../OperationMode";

export interface ModelSettings {
  /** Read when the settings are the constructor's only argument. */
  serviceUrl?: string;
  /** False exchanges Atom instead of JSON. */
  json?: boolean;
  user?: string;
  password?: string;
  headers?: HeaderMap;
  /** False leaves out the exchange of a security token. */
  tokenHandling?: boolean;
  /** True sends credentials with cross-origin requests. */
  withCredentials?: boolean;
  maxDataServiceVersion?: string;
  /** False sends requests one by one, unless the service's metadata asks for batches. */
  useBatch?: boolean;
  /** False keeps bindings from reading their data again after a change. */
  refreshAfterChange?: boolean;
  annotationURI?: string | string[];
  /** False lets "metadataLoaded" go ahead without waiting for the annotations. */
  loadAnnotationsJoined?: boolean;
  /** For every request but that of the metadata. */
  serviceUrlParams?: UrlParameters;
  metadataUrlParams?: UrlParameters;
  /** "OneWay" by default. */
  defaultBindingMode?: BindingMode;
  /** "Request" by default. */
  defaultCountMode?: CountMode;
  /** "Server" by default. */
  defaultOperationMode?: OperationMode;
  /** The prefixes that "/#" paths may use, with their namespaces. */
  metadataNamespaces?: Record<string, string>;
  messageParser?: MessageParser;
}

/** What all models on one service share, for as long as the page lives. */
export interface ServiceData {
  oMetadata?: ODataMetadata;
  securityToken?: string;
}

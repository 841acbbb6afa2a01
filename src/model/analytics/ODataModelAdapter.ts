/*
 * Gives a single ODataModel instance its own bindList, bindTree and getAnalyticalExtensions, which
 * shadow the methods of the prototype. Calls without analyticalInfo are passed on to the
 * prototype, the others create an AnalyticalBinding. The constructor of that binding calls
 * getAnalyticalExtensions without a URI, which builds the query model if there is none yet. An
 * annotation document therefore has to be named in a call before the first analytical binding.
 */
import { syncGetText } from "../../kit/http";
import { log } from "../../kit/log";
import { messageOf } from "../../platform/errors";
import type Context from "../Context";
import type { Filters } from "../Filter";
import type Model from "../Model";
import type ODataListBinding from "../odata/v1/ODataListBinding";
import ODataModel from "../odata/v1/ODataModel";
import type ODataTreeBinding from "../odata/v1/ODataTreeBinding";
import type { Sorters } from "../Sorter";
import AnalyticalBinding, { type AnalyticalParameters } from "./AnalyticalBinding";
import queryModel, { type AnalyticalQueryModel } from "./QueryModel";
import TreeBindingAdapter, { type AnalyticalRows } from "./TreeBindingAdapter";

/**
 * Parameters that lack analyticalInfo don't fit the signatures below, so overload resolution goes
 * on to those of ODataModel, which come second in AnalyticalModel.
 */
type Analytical = AnalyticalParameters & Required<Pick<AnalyticalParameters, "analyticalInfo">>;

interface AnalyticalOperations {
  oAnalyticalQueryModel?: AnalyticalQueryModel;
  bindList(
    path: string,
    context: Context | null | undefined,
    sorters: Sorters | undefined,
    filters: Filters | undefined,
    parameters: Analytical,
  ): AnalyticalRows;
  bindTree(
    path: string,
    context: Context | null | undefined,
    filters: Filters | undefined,
    parameters: Analytical,
  ): AnalyticalBinding;
  /** Returns the query model. The first call builds it, with the JSON document at the URI if that can be loaded. */
  getAnalyticalExtensions(documentUri?: string): AnalyticalQueryModel;
}

/** A model to which the adapter has been applied. */
export type AnalyticalModel = AnalyticalOperations & ODataModel;

/**
 * Makes a first-generation OData model answer bindings that have the parameter `analyticalInfo` with analytical ones:
 * `ODataModelAdapter.apply(model)`. Any other model stays as it is.
 */
export default function ODataModelAdapter(this: Model): void {
  // The second test makes a repeated application do nothing.
  if (!(this instanceof ODataModel) || "getAnalyticalExtensions" in this) return;
  Object.assign(this, { bindList, bindTree, getAnalyticalExtensions });
  if (!this.isCountSupported()) return;
  log.info("ODataModelAdapter: switched ODataModel to use inlinecount (mandatory for analytical bindings)");
  this.setCountSupported(false);
}

function bindList(
  this: AnalyticalModel,
  path: string,
  context?: Context | null,
  sorters?: Sorters,
  filters?: Filters,
  parameters?: AnalyticalParameters,
): AnalyticalBinding | ODataListBinding {
  // Goes through the prototype because this.bindList is this very function and would recurse
  // without end. An empty analyticalInfo array is truthy and still leads to an analytical binding.
  if (!parameters?.analyticalInfo)
    return ODataModel.prototype.bindList.call(this, path, context, sorters, filters, parameters);
  const binding = new AnalyticalBinding(this, path, context, sorters, filters, parameters);
  TreeBindingAdapter.apply(binding);
  return binding;
}

function bindTree(
  this: AnalyticalModel,
  path: string,
  context?: Context | null,
  filters?: Filters,
  parameters?: AnalyticalParameters,
): AnalyticalBinding | ODataTreeBinding {
  if (!parameters?.analyticalInfo) return ODataModel.prototype.bindTree.call(this, path, context, filters, parameters);
  // A tree binding takes no sorters here; they can be set later with sort.
  return new AnalyticalBinding(this, path, context, [], filters, parameters);
}

function getAnalyticalExtensions(this: AnalyticalModel, ...uris: (string | undefined)[]): AnalyticalQueryModel {
  if (this.oAnalyticalQueryModel) return this.oAnalyticalQueryModel;
  // A failed load is not an error: the document becomes null, which the query model reads as an
  // empty object, so the metadata alone counts.
  const loaded = uris.length === 1 && uris[0] ? syncGetText(uris[0]) : undefined;
  const settings = { sAnnotationJSONDoc: loaded?.success ? loaded.data : null };
  try {
    // The field is set only once the constructor has succeeded. If it throws, as it does before
    // the metadata is loaded, the next call tries again.
    return (this.oAnalyticalQueryModel = new queryModel.Model(new queryModel.Model.ReferenceByModel(this), settings));
  } catch (error) {
    throw new Error(`Failed to instantiate analytical extensions for given OData model: ${messageOf(error)}`, {
      cause: error,
    });
  }
}

/*
 * Fills an input's suggestion list from the value list that the service's metadata attaches to the
 * property behind its value, and can write the chosen row's other values back to the edited
 * entity. Each call finds the subject anew, then turns the local values and the typed text into
 * filters, replaces the columns and binds the rows. The module keeps no state of its own: the
 * subject reaches the selection listener as the data it was attached with.
 */
import { type EventOf, isA } from "../../base/classes";
import type { PropertyBindingInfo } from "../../base/managed/bindingInfo";
import { log } from "../../kit/log";
import Filter from "../../model/Filter";
import type ODataMetaModel from "../../model/odata/ODataMetaModel";
import type Input from "../input/Input";
import Column from "../table/Column";
import ColumnListItem from "../table/ColumnListItem";
import Label from "../text/Label";
import Text from "../text/Text";
import { type MetaProperty, readValueList, type ValueList } from "./valueList";

type SuggestEvent = EventOf<"qel.m.Input", "suggest">;
type SelectionEvent = EventOf<"qel.m.Input", "suggestionItemSelected">;

/** An input whose value is bound to a property with a value list. */
interface Subject {
  input: Input;
  modelName?: string;
  metaModel: ODataMetaModel;
  valueList: ValueList;
}

const describeProperty = (metaModel: ODataMetaModel, path: string) =>
  metaModel.getMetaContext(path)?.getObject() as MetaProperty | undefined;

async function findSubject(input: Input): Promise<Subject | undefined> {
  // An input without a bound value yields an empty object here, so path and meta model stay
  // undefined and the function returns early.
  const { binding, parts } = input.getBindingInfo<PropertyBindingInfo>("value") ?? {};
  const path = binding?.getModel()?.resolve(binding.getPath(), binding.getContext());
  const metaModel = binding?.getModel()?.getMetaModel();
  if (!path || !isA(metaModel, "qel.ui.model.odata.ODataMetaModel")) return undefined;

  // The annotations can only be looked up once the metadata is there. The input may be destroyed
  // during this wait, which the caller has to check.
  await metaModel.loaded();
  const property = describeProperty(metaModel, path);
  const valueList = property && readValueList(property);
  return valueList && { input, modelName: parts?.[0].model, metaModel, valueList };
}

/** Returns the parameters that are tied to other properties than the input's own, each with the path of that property. */
function neighbours({ input, modelName, valueList }: Subject) {
  const context = input.getBindingContext(modelName);
  // The key parameter is left out because the input itself handles that value: the typed text
  // filters by it and the input's own binding stores it. Parameters without a local property have
  // nothing to read or write.
  return valueList.parameters.flatMap(({ localProperty, ...parameter }) =>
    context && localProperty && parameter.listProperty !== valueList.keyProperty
      ? [{ ...parameter, model: context.getModel(), localPath: context.getPath(localProperty) }]
      : [],
  );
}

function inputFilters(subject: Subject): Filter[] {
  return neighbours(subject).flatMap(({ isInput, listProperty, model, localPath }) => {
    // Null and undefined count as empty and do not restrict the list, whereas 0 and false still
    // become filters.
    const value = model.getProperty(localPath) ?? "";
    return isInput && value !== "" ? [new Filter(listProperty, "EQ", value)] : [];
  });
}

function writeOutput(event: SelectionEvent, subject: Subject): void {
  const chosen = event.getParameter("selectedRow")?.getBindingContext(subject.modelName);
  if (!chosen) return;
  for (const { isOutput, listProperty, model, localPath } of neighbours(subject)) {
    // In any other binding mode the entity is left as it is, even for output parameters.
    if (!isOutput || model.getDefaultBindingMode() !== "TwoWay") continue;
    model.bindProperty(localPath).setValue(chosen.getProperty(listProperty));
  }
}

function showColumns({ input, metaModel, valueList }: Subject): void {
  // This runs at each suggest event, so without the removal the columns would pile up.
  input.destroySuggestionColumns();
  for (const { listProperty } of valueList.parameters) {
    // For the path "/Cities" and the property "Name" this looks up "/Cities/Name". Without a label
    // in the metadata, the property name becomes the header.
    const label = describeProperty(metaModel, `${valueList.path}/${listProperty}`)?.["qel:label"];
    const header = new Label().setText(typeof label === "string" ? label : listProperty);
    input.addSuggestionColumn(new Column({ header }));
  }
}

function showRows({ input, modelName: model, valueList }: Subject, filters: Filter[], length?: number): void {
  const createRow = (id: string) => {
    // The cells follow the order of the parameters, as the columns do; both must keep it for
    // values to stand under their headers.
    const cells = valueList.parameters.map(({ listProperty: path }) => new Text({ text: { path, model } }));
    return new ColumnListItem(id, { cells });
  };
  // The service has done the filtering.
  input.setFilterSuggests(false);
  input.setRowResultFunction((row) => String(row.getBindingContext(model)?.getProperty(valueList.keyProperty) ?? ""));
  input.bindAggregation("suggestionRows", { path: valueList.path, model, filters, length, factory: createRow });
}

/** Suggestions for an input that is bound to an OData property with a value list. */
const InputODataSuggestProvider = {
  /**
   * Binds the value list as the input's suggestions; call it from the `suggest` handler.
   * With `resolveInput`, the entity's other values restrict the list; with
   * `resolveOutput`, the chosen entry fills them in, provided that the model binds both ways.
   */
  async suggest(
    event: SuggestEvent,
    resolveInput?: boolean,
    resolveOutput?: boolean,
    maxCount?: number,
  ): Promise<void> {
    const input = event.getSource();
    const typed = event.getParameter("suggestValue");
    const subject = await findSubject(input);
    // Nothing may touch the input if it was destroyed while the metadata was loading.
    if (input.bIsDestroyed) return;
    if (!subject) {
      log.warning(`The value of ${input.toString()} is not bound to a property with a value list`);
      return;
    }

    // Detaching first keeps at most one listener, however often suggestions are requested, and
    // drops the one from an earlier call when output is no longer wanted.
    input.detachEvent("suggestionItemSelected", writeOutput);
    if (resolveOutput) input.attachEvent("suggestionItemSelected", subject, writeOutput);

    const filters = resolveInput ? inputFilters(subject) : [];
    // Empty text adds no filter, so the list is then restricted by the neighbouring values at
    // most.
    if (typed) filters.push(new Filter(subject.valueList.keyProperty, "Contains", typed));
    showColumns(subject);
    showRows(subject, filters, maxCount);
  },
};

export default InputODataSuggestProvider;

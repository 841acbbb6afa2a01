import type { Formatter, PropertyBindingInfo } from "../../base/ManagedObject";
import type Control from "../../core/Control";
import { load } from "../../kit/load";
import { getOwn } from "../../kit/objects";
import type Context from "../../model/Context";
import type ODataModel from "../../model/odata/v1/ODataModel";
import { QvContent, QvItem } from "./attributeList";
import { classNamed } from "./classes";
import { safeUrl } from "./links";
import type MatrixLayout from "./standIns/MatrixLayout";
import type QuickView from "./standIns/QuickView";

/** Formatters, by the name of the attribute whose value they format. */
export type Formatters = Record<string, Formatter>;

/** A column's text and link address. Each is a plain text or, more often, a binding string relative to the row. */
export interface Column {
  value: string;
  href?: string;
}

export type Columns = Column[] | Record<string, Column>;

const EXPAND = "Thing,QVAttributes/Attribute,QVActions/Action";

/** Fills quick views from an OData service. Each call creates a model of its own. */
const QuickViewUtils = {
  /** Creates a quick view that shows a thing as the service's entity set `QuickviewConfigs` describes it. */
  createQuickView(serviceUrl: string, configName: string, thingKey: string, formatters?: Formatters): QuickView {
    const model = createModel(serviceUrl);
    const quickView = new (classNamed("qel.ui.vq7.QuickView"))({
      firstTitle: "{title}",
      firstTitleHref: { path: "titleLinkURL", formatter: safeUrl },
      type: "{Thing/text}",
      icon: "{imageURL}",
    });
    showConfiguration(quickView.setModel(model), configName, thingKey, formatters);
    return quickView;
  },

  /** Fills an existing quick view as `createQuickView` does. Its former content is removed but not destroyed. */
  createQuickViewData(
    quickView: QuickView,
    serviceUrl: string,
    configName: string,
    thingKey: string,
    formatters?: Formatters,
  ): void {
    const model = createModel(serviceUrl);
    quickView.removeAllContent();
    quickView.setModel(model);
    quickView.bindProperty("firstTitle", "title");
    quickView.bindProperty("firstTitleHref", "titleLinkURL", safeUrl);
    quickView.bindProperty("type", "Thing/text");
    quickView.bindProperty("icon", "imageURL");
    showConfiguration(quickView, configName, thingKey, formatters);
  },

  /** Creates a quick view that shows a row for each entity of a collection. */
  createDataSetQuickView(
    serviceUrl: string,
    collection: string,
    type: string,
    columns: Columns,
    sizeLimit?: number,
  ): QuickView {
    const quickView = new (classNamed("qel.ui.vq7.QuickView"))();
    QuickViewUtils.createDataSetQuickViewData(quickView, serviceUrl, collection, type, columns, sizeLimit);
    return quickView;
  },

  /** Fills an existing quick view as `createDataSetQuickView` does. Its former content is removed but not destroyed. */
  createDataSetQuickViewData(
    quickView: QuickView,
    serviceUrl: string,
    collection: string,
    type: string,
    columns: Columns,
    sizeLimit?: number,
  ): void {
    const model = createModel(serviceUrl);
    if (sizeLimit) model.setSizeLimit(sizeLimit);
    quickView.removeAllContent();
    // After showing a configuration, the view would take its type from the service again.
    quickView.unbindProperty("type");
    quickView.setType(type);
    quickView.setShowActionBar(false);
    quickView.setModel(model);
    quickView.addContent(QuickViewUtils._createDSContent(quickView, collection, columns));
  },

  _createDSContent(_quickView: QuickView, collection: string, columns: Columns): MatrixLayout {
    const layout = new (classNamed("qel.ui.brallow.layout.MatrixLayout"))();
    const row = new (classNamed("qel.ui.brallow.layout.MatrixLayoutRow"))();
    for (const column of Object.values(columns)) {
      const cell = new (classNamed("qel.ui.brallow.layout.MatrixLayoutCell"))({ content: [createCellContent(column)] });
      cell.addStyleClass("quickViewDS");
      row.addCell(cell);
    }
    layout.bindAggregation("rows", collection, row);
    return layout;
  },
};

function createModel(serviceUrl: string): ODataModel {
  return new (classNamed("qel.ui.model.odata.ODataModel"))(serviceUrl, false);
}

function toKeyValue(text: string): string {
  return encodeURIComponent(load("qel/ui/model/odata/ODataUtils").formatValue(text, "Edm.String"));
}

function showConfiguration(quickView: QuickView, name: string, thingKey: string, formatters?: Formatters): void {
  const path = `/QuickviewConfigs(name=${toKeyValue(name)},thingKey=${toKeyValue(thingKey)})`;
  quickView.bindElement(path, { expand: EXPAND });
  const factory = (id: string, context: Context) => createItem(id, context, formatters);
  quickView.addContent(new QvContent().bindAggregation("items", { path: "QVAttributes", factory }));
}

function createItem(id: string, context: Context, formatters?: Formatters): QvItem {
  const item = new QvItem(id, { label: "{Attribute/label}", link: "{valueLinkURL}", order: "{order}" });
  return item.bindProperty(
    "value",
    "value",
    formatters && getOwn(formatters, String(context.getProperty("Attribute/name"))),
  );
}

function createCellContent({ value: text, href }: Column): Control {
  if (!href) return new (classNamed("qel.ui.brallow.TextView"))({ text });
  const link = new (classNamed("qel.ui.brallow.Link"))({ text, href });
  const binding = link.getBindingInfo<PropertyBindingInfo>("href");
  if (binding) binding.formatter = withSafeResult(binding.formatter);
  return link;
}

function withSafeResult(formatter: Formatter | undefined): Formatter {
  return function (this: unknown, ...values: unknown[]) {
    return safeUrl(formatter ? Reflect.apply(formatter, this, values) : values.join(" "));
  };
}

export default QuickViewUtils;

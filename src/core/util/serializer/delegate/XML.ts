import { declareClass, published } from "../../../../base/classes";
import type ManagedObject from "../../../../base/ManagedObject";
import Delegate from "./Delegate";
import { type ControlIdCallback, type HandlerNameCallback, SettingsWriter } from "./settingsWriter";

/** Hears of the package of each written control, which the root element has to declare. */
export type PackageReport = (control: ManagedObject, packageName: string) => void;

/** Writes controls as the elements of an XML view. The prefix of an element is the name of its package. */
@published
export default class XML extends declareClass(Delegate, "qel.ui.core.util.serializer.delegate.XML") {
  private readonly _sDefaultNamespace?: string | null;
  private readonly _oSettings: SettingsWriter;
  private readonly _fnReportPackage?: PackageReport;

  constructor(
    defaultNamespace?: string | null,
    getControlId?: ControlIdCallback,
    getEventHandlerName?: HandlerNameCallback,
    reportPackage?: PackageReport,
  ) {
    super();
    this._sDefaultNamespace = defaultNamespace;
    this._oSettings = new SettingsWriter((name) => name, getControlId, getEventHandlerName);
    this._fnReportPackage = reportPackage;
  }

  override start(control: ManagedObject): string {
    this._fnReportPackage?.(control, splitClassName(control).packageName);
    return `<${this._getTag(control)}${this._oSettings.write(control)}`;
  }

  override middle(): string {
    return ">";
  }

  override end(control: ManagedObject): string {
    return `</${this._getTag(control)}>`;
  }

  override startAggregation(control: ManagedObject, aggregation: string): string {
    return this._isDefaultAggregation(control, aggregation) ? "" : `<${this._getTag(control, aggregation)}>`;
  }

  override endAggregation(control: ManagedObject, aggregation: string): string {
    return this._isDefaultAggregation(control, aggregation) ? "" : `</${this._getTag(control, aggregation)}>`;
  }

  /** Returns the tag of a control, or of one of its aggregations, which is in the control's namespace. */
  private _getTag(control: ManagedObject, aggregation?: string): string {
    const { packageName, simpleName } = splitClassName(control);
    const prefix = packageName === this._sDefaultNamespace ? "" : `${packageName}:`;
    return prefix + (aggregation ?? simpleName);
  }

  private _isDefaultAggregation(control: ManagedObject, aggregation: string): boolean {
    return control.getMetadata().getDefaultAggregationName() === aggregation;
  }
}

function splitClassName(control: ManagedObject): { packageName: string; simpleName: string } {
  const className = control.getMetadata().getName();
  const dot = className.lastIndexOf(".");
  return { packageName: className.slice(0, Math.max(dot, 0)), simpleName: className.slice(dot + 1) };
}

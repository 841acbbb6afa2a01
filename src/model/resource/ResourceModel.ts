import { declareClass, published } from "../../base/classes";
import { getCore } from "../../kit/core";
import { getModulePath } from "../../kit/modulePaths";
import { type ResourceBundle, resources } from "../../kit/resources";
import BindingMode from "../BindingMode";
import Model from "../Model";
import ResourcePropertyBinding from "./ResourcePropertyBinding";

export interface BundleSource {
  /** The URL of the `.properties` file without a locale in its name. */
  bundleUrl?: string;
  /** The same file as a dotted module name. It wins over the URL. */
  bundleName?: string;
  /** By default the configured language, and then the model follows its changes. */
  bundleLocale?: string;
  async?: boolean;
}

/** Makes the texts of a resource bundle available for binding. A path is a text's key. */
@published
export default class ResourceModel extends declareClass(Model, "qel.ui.model.resource.ResourceModel", {
  publicMethods: ["getResourceBundle"],
}) {
  declare oData: BundleSource;
  override mSupportedBindingModes = { OneWay: true, TwoWay: false, OneTime: true };
  readonly bAsync: boolean;
  _oResourceBundle?: ResourceBundle;
  /** The latest load, while it is under way. */
  _oPromise?: Promise<ResourceBundle>;

  constructor(source: BundleSource) {
    super();
    if (!source || !urlOf(source)) {
      throw new Error("Neither bundleUrl nor bundleName are given. One of these is mandatory.");
    }
    this.oData = source;
    this.bAsync = !!source.async;
    this.sDefaultBindingMode = this.bAsync ? BindingMode.OneWay : BindingMode.OneTime;
    this._load();
  }

  /** Creates the model's own bundle and those that enhance it. Override it to get them from elsewhere. */
  loadResourceBundle(source: BundleSource): ResourceBundle | Promise<ResourceBundle> {
    const configuration = getCore().getConfiguration();
    return resources({
      url: urlOf(source),
      locale: source.bundleLocale || configuration.getLanguage(),
      includeInfo: configuration.getOriginInfo(),
      async: !!source.async,
    });
  }

  /**
   * Adds a bundle whose texts take precedence until the language changes. Bindings show them after their next check.
   * An asynchronous model answers with a promise.
   */
  enhance(source: BundleSource): Promise<true> | undefined {
    source.async = this.bAsync;
    if (this._oPromise) return this._whenLoaded().then(() => this._addBundle(source));
    const added = this._addBundle(source);
    return this.bAsync ? Promise.resolve(added) : undefined;
  }

  /** Returns the bundle or, from an asynchronous model, a promise of it. */
  getResourceBundle(): ResourceBundle | Promise<ResourceBundle> {
    return this.bAsync ? this._whenLoaded() : this._oResourceBundle!;
  }

  /**
   * Returns the text for a key, with its placeholders; the key itself when it is unknown; null while there is no
   * bundle.
   */
  override getProperty(key = ""): string | null {
    return this._oResourceBundle?.getText(key) ?? null;
  }

  override bindProperty(key: string): ResourcePropertyBinding {
    return new ResourcePropertyBinding(this, key);
  }

  override _handleLocalizationChange(): void {
    if (urlOf(this.oData)) this._load();
  }

  private _load(): void {
    const bundle = this.loadResourceBundle(this.oData);
    if (!("then" in bundle)) {
      this._oResourceBundle = bundle;
      return;
    }

    const request = { url: urlOf(this.oData), async: true };
    this._oPromise = bundle;
    void bundle.then((loaded) => {
      if (this._oPromise === bundle) this._adopt(loaded);
      this.fireRequestCompleted(request);
    });
    this.fireRequestSent(request);
  }

  private _adopt(bundle: ResourceBundle): void {
    this._oResourceBundle = bundle;
    this._oPromise = undefined;
    this.checkUpdate(true);
  }

  /** Waits for the bundle, and goes on waiting when a newer load takes the place of the pending one. */
  private async _whenLoaded(): Promise<ResourceBundle> {
    while (this._oPromise) await this._oPromise;
    return this._oResourceBundle!;
  }

  /** Loads a bundle and lays it over the model's own. One that fails to load is left out. */
  private _addBundle(source: BundleSource): true | Promise<true> {
    const add = (bundle: ResourceBundle): true => {
      this._oResourceBundle?._enhance(bundle);
      return true;
    };
    const bundle = this.loadResourceBundle(source);
    return "then" in bundle ? bundle.then(add, () => true) : add(bundle);
  }
}

function urlOf({ bundleName, bundleUrl }: BundleSource): string | undefined {
  return bundleName ? getModulePath(bundleName, ".properties") : bundleUrl;
}

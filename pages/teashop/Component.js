// The application: its models, its service and its router. manifest.json has the routes, and index.html shows it.
qel.ui.define(
  [
    "qel/ui/core/UIComponent",
    "qel/ui/core/util/MockServer",
    "qel/ui/model/json/JSONModel",
    "qel/ui/model/odata/v2/ODataModel",
    "qel/ui/model/resource/ResourceModel",
    "qel/ui/Device",
    "qel/m/MessageBox",
    "qel/m/routing/Router", // The descriptor names it.
  ],
  (UIComponent, MockServer, JSONModel, ODataModel, ResourceModel, Device, MessageBox) =>
    UIComponent.extend("teashop.Component", {
      metadata: { manifest: "json" },

      init() {
        const { serviceUrl } = this.getMetadata().getConfig();
        this.startMockServer(serviceUrl);

        const shop = new ODataModel(serviceUrl, {
          defaultBindingMode: "TwoWay",
          defaultCountMode: "Inline",
          refreshAfterChange: false, // The service computes nothing that would have to be read again.
        });
        shop.attachRequestFailed(this.onRequestFailed, this);
        shop.attachRequestCompleted(this.onRequestCompleted, this);
        this.setModel(shop);
        this.setModel(new ResourceModel({ bundleName: "teashop.i18n.texts" }), "i18n");
        this.setModel(new JSONModel({ isPhone: Device.system.phone, isOffline: false, hasFailed: false }), "app");
        this.setModel(qel.ui.getCore().getMessageManager().getMessageModel(), "messages");

        UIComponent.prototype.init.call(this);
        this.getRouter().initialize();
      },

      exit() {
        this.server.destroy();
      },

      /** Answers the service's requests inside the page. Leave this out to reach a real service. */
      startMockServer(rootUri) {
        const folder = qel.kit.getModulePath("teashop.mock");
        this.server = new MockServer({ rootUri }).simulate(`${folder}/metadata.xml`, folder).start();
      },

      /** Stops or restarts the mock server, to show how the application takes a failing service. */
      setOffline(isOffline) {
        if (isOffline) {
          this.server.stop();
        } else {
          this.server.start();
          this.getModel().refresh();
        }
      },

      getText(key, ...values) {
        return this.getModel("i18n").getResourceBundle().getText(key, values);
      },

      /** Lets an empty list tell a failure from a service that has nothing to list. */
      onRequestCompleted(event) {
        this.getModel("app").setProperty("/hasFailed", !event.getParameter("success"));
      },

      /** Leads to a page if a tea does not exist. Else shows one message, however many requests fail together. */
      onRequestFailed(event) {
        const { statusCode, statusText, message } = event.getParameter("response");
        // Without the mock server, this page's own server knows none of the addresses.
        if (Number(statusCode) === 404 && !this.getModel("app").getProperty("/isOffline")) {
          this.getRouter().getTargets().display("notFound");
          return;
        }
        if (this.isShowingFailure) return;
        this.isShowingFailure = true;
        MessageBox.show(this.getText("serviceFailed", statusText || message), {
          icon: MessageBox.Icon.ERROR,
          title: this.getText("serviceFailedTitle"),
          onClose: () => (this.isShowingFailure = false),
        });
      },
    }),
);

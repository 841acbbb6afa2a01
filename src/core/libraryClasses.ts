// prettier-ignore
export const controls = [
  "qel.ui.core.ComponentContainer",
  "qel.ui.core.Control",
  "qel.ui.core.HTML",
  "qel.ui.core.Icon",
  "qel.ui.core.InvisibleText",
  "qel.ui.core.LocalBusyIndicator",
  "qel.ui.core.ScrollBar",
  "qel.ui.core.TooltipBase",
  "qel.ui.core.mvc.HTMLView",
  "qel.ui.core.mvc.JSONView",
  "qel.ui.core.mvc.JSView",
  "qel.ui.core.mvc.TemplateView",
  "qel.ui.core.mvc.View",
  "qel.ui.core.mvc.XMLView",
  "qel.ui.core.tmpl.DOMElement",
  "qel.ui.core.tmpl.TemplateControl",
];

// prettier-ignore
export const elements = [
  "qel.ui.core.CustomData",
  "qel.ui.core.Element",
  "qel.ui.core.Item",
  "qel.ui.core.LayoutData",
  "qel.ui.core.ListItem",
  "qel.ui.core.Message",
  "qel.ui.core.SeparatorItem",
  "qel.ui.core.Title",
  "qel.ui.core.VariantLayoutData",
  "qel.ui.core.search.OpenSearchProvider",
  "qel.ui.core.search.SearchProvider",
  "qel.ui.core.tmpl.DOMAttribute",
];

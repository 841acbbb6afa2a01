// prettier-ignore
export const controls: string[] = [
  "qel.ui.layout.FixFlex",
  "qel.ui.layout.Grid",
  "qel.ui.layout.HorizontalLayout",
  "qel.ui.layout.ResponsiveFlowLayout",
  "qel.ui.layout.Splitter",
  "qel.ui.layout.VerticalLayout",
  "qel.ui.layout.form.Form",
  "qel.ui.layout.form.FormLayout",
  "qel.ui.layout.form.GridLayout",
  "qel.ui.layout.form.ResponsiveGridLayout",
  "qel.ui.layout.form.ResponsiveLayout",
  "qel.ui.layout.form.SimpleForm",
];

// prettier-ignore
export const elements: string[] = [
  "qel.ui.layout.GridData",
  "qel.ui.layout.ResponsiveFlowLayoutData",
  "qel.ui.layout.SplitterLayoutData",
  "qel.ui.layout.form.FormContainer",
  "qel.ui.layout.form.FormElement",
  "qel.ui.layout.form.GridContainerData",
  "qel.ui.layout.form.GridElementData",
];

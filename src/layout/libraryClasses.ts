// prettier-ignore
export const controls: string[] = [
  "qel.ui.layout.FixFlex",
  "qel.ui.layout.Grid",
  "qel.ui.layout.HorizontalLayout",
  "qel.ui.layout.ResponsiveFlowLayout",
  "qel.ui.layout.Splitter",
  "qel.ui.layout.VerticalLayout",
];

// prettier-ignore
export const elements: string[] = [
  "qel.ui.layout.GridData",
  "qel.ui.layout.ResponsiveFlowLayoutData",
  "qel.ui.layout.SplitterLayoutData",
];

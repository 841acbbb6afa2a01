// prettier-ignore
export const controls: string[] = [
  "qel.ui.layout.HorizontalLayout",
  "qel.ui.layout.VerticalLayout",
];

// prettier-ignore
export const elements: string[] = [
];

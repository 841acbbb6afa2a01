// prettier-ignore
export const controls = [
  "qel.ui.core.Control",
];

// prettier-ignore
export const elements = [
  "qel.ui.core.CustomData",
  "qel.ui.core.Element",
];

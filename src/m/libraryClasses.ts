// prettier-ignore
export const controls: string[] = [
  "qel.m.Button",
  "qel.m.Image",
  "qel.m.Label",
  "qel.m.Link",
  "qel.m.Text",
  "qel.m.Title",
  "qel.m.ToggleButton",
];

// prettier-ignore
export const elements: string[] = [
];

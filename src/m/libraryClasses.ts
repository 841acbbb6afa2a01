// prettier-ignore
export const controls: string[] = [
  "qel.m.App",
  "qel.m.Bar",
  "qel.m.Button",
  "qel.m.Image",
  "qel.m.Label",
  "qel.m.Link",
  "qel.m.NavContainer",
  "qel.m.Page",
  "qel.m.Panel",
  "qel.m.Shell",
  "qel.m.Text",
  "qel.m.Title",
  "qel.m.ToggleButton",
  "qel.m.Toolbar",
  "qel.m.ToolbarSeparator",
  "qel.m.ToolbarSpacer",
];

// prettier-ignore
export const elements: string[] = [
  "qel.m.ToolbarLayoutData",
];

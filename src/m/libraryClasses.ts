// prettier-ignore
export const controls: string[] = [
  "qel.m.App",
  "qel.m.ActionListItem",
  "qel.m.Bar",
  "qel.m.Button",
  "qel.m.CheckBox",
  "qel.m.CustomListItem",
  "qel.m.DisplayListItem",
  "qel.m.GroupHeaderListItem",
  "qel.m.GrowingList",
  "qel.m.Image",
  "qel.m.InputListItem",
  "qel.m.Label",
  "qel.m.Link",
  "qel.m.NavContainer",
  "qel.m.Page",
  "qel.m.Panel",
  "qel.m.Shell",
  "qel.m.List",
  "qel.m.ListBase",
  "qel.m.ListItemBase",
  "qel.m.RadioButton",
  "qel.m.StandardListItem",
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

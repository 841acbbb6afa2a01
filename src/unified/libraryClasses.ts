// prettier-ignore
export const controls: string[] = [
  "qel.ui.unified.Menu",
];

// prettier-ignore
export const elements: string[] = [
  "qel.ui.unified.MenuItem",
  "qel.ui.unified.MenuItemBase",
  "qel.ui.unified.MenuTextFieldItem",
];

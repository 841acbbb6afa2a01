// prettier-ignore
export const controls: string[] = [
  "qel.ui.suite.TaskCircle",
  "qel.ui.suite.VerticalProgressIndicator",
];

/**
 * Handed to initLibrary next to the controls; no elements are listed.
 */
export const elements: string[] = [];

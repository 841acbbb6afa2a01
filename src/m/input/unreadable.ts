/**
 * Stands for the text of a native field in which the browser can read no value, such as 02/30/2026. Scripts do not get that
 * text, and an empty one would tell that the field is empty. No property, model or event ever has it.
 */
export const UNREADABLE = "\ufffd";

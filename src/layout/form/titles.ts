import type Title from "../../core/items/Title";
import Parameters from "../../core/theming/Parameters";
import type Form from "./Form";
import type FormContainer from "./FormContainer";

export type FormTitle = Title | string | null | undefined;

export const CONTAINER_TITLE_LEVEL = "H4";

export const formTitleLevel = (): string | undefined => Parameters.get("qel.ui.layout.FormLayout:qelUiFormTitleSize");

/** Returns a title's heading level: its own, or else the given one, or else the theme's. */
export function titleLevel(title: Title | string, defaultLevel?: string | false): string {
  if (typeof title !== "string" && title.getLevel() !== "Auto") return title.getLevel();
  return defaultLevel || Parameters.get("qel.ui.layout.FormLayout:qelUiFormSubTitleSize") || CONTAINER_TITLE_LEVEL;
}

/** Returns the id of the node that shows the title, if there is one. */
export function titleIdOf(owner: Form | FormContainer): string | undefined {
  const title = owner.getTitle();
  return typeof title === "string" ? `${owner.getId()}--title` : title?.getId();
}

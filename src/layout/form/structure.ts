// What the layouts ask about a form's tree.

import type Control from "../../core/Control";
import { pixelsPerRem } from "../../kit/dom";
import type Form from "./Form";
import type FormContainer from "./FormContainer";
import type FormElement from "./FormElement";

type Owner = Partial<Pick<Form, "toggleContainerExpanded" | "contentOnAfterRendering" | "onLayoutDataChange">>;

/** Returns the parent to which a container or element reports. Outside a form, that may have none of the methods. */
export const ownerOf = (part: FormContainer | FormElement): Owner | undefined => part.getParent<Form>();

/** The least width in pixels that a container gets beside others: room for a label and a field. */
export const CONTAINER_MIN_WIDTH = 280;

/** Converts pixels that are meant for texts of the usual size. Larger ones need as much more room. */
export const scaled = (pixels: number) => pixels * Math.max(1, pixelsPerRem() / 16);

/** Returns the pixels in which a rendered field can still be used, if its sheet says that. */
export function leastWidth(field: Control): number {
  const node = field.getDomRef();
  return node ? parseFloat(getComputedStyle(node).flexBasis) || 0 : 0;
}

export const visibleContainers = (form: Form): FormContainer[] =>
  form.getFormContainers().filter((container) => container.getVisible());

export const visibleElements = (container: FormContainer): FormElement[] =>
  container.getFormElements().filter((element) => element.getVisible());

export const isCollapsed = (container: FormContainer): boolean => container.getExpandable() && !container.getExpanded();

/** Returns whether the responsive layouts frame the container with a panel. */
export const needsPanel = (container: FormContainer): boolean => !!container.getTitle() || container.getExpandable();

export function withLabel(element: FormElement, contents: Control[] = element.getFields()): Control[] {
  const label = element.getLabelControl();
  return label ? [label, ...contents] : contents;
}

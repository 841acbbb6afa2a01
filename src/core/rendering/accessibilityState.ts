import type Element from "../Element";
import LabelEnablement from "../LabelEnablement";

type StateValue = string | number | boolean | null | undefined;

/** ARIA states by name, without the prefix "aria-"; `role` is one of them. Null and "" suppress a state. */
export type AccessibilityState = Record<string, StateValue>;

/** States as a renderer gives them. With `append`, ids are added to those that the element's associations hold. */
export type AccessibilityProperties = Record<string, StateValue | { value: StateValue; append?: boolean }>;

/** A parent with this hook has the last word on the states of its children. */
interface StateEnhancer {
  enhanceAccessibilityState?(child: Element, state: AccessibilityState): unknown;
}

const PROPERTY_STATES = [
  { property: "editable", when: false, state: "readonly" },
  { property: "enabled", when: false, state: "disabled" },
  { property: "visible", when: false, state: "hidden" },
  { property: "required", when: true, state: "required" },
  { property: "selected", when: true, state: "selected" },
  { property: "checked", when: true, state: "checked" },
];

/** Returns the states that follow from an element's settings, overlaid with `properties`. Its parent may change them. */
export function collectAccessibilityState(
  element: Element | null | undefined,
  properties: AccessibilityProperties | null | undefined,
): AccessibilityState {
  const state = element ? deriveState(element) : {};
  if (properties) overlay(state, properties);
  if (element) (element.getParent() as StateEnhancer | undefined)?.enhanceAccessibilityState?.(element, state);
  return state;
}

function deriveState(element: Element): AccessibilityState {
  const metadata = element.getMetadata();
  const state: AccessibilityState = {};

  for (const { property, when, state: name } of PROPERTY_STATES) {
    if (metadata.getProperty(property) && element.prop(property) === when) state[name] = "true";
  }
  if (metadata.getAssociation("ariaDescribedBy")?.multiple) {
    setIds(state, "describedby", element.prop("ariaDescribedBy") as string[]);
  }
  if (metadata.getAssociation("ariaLabelledBy")?.multiple) {
    const labels = LabelEnablement.getReferencingLabels(element);
    setIds(state, "labelledby", labels.concat(element.prop("ariaLabelledBy") as string[]));
  }
  return state;
}

function setIds(state: AccessibilityState, name: string, ids: string[]): void {
  if (ids.length > 0) state[name] = Array.from(new Set(ids)).join(" ");
}

function overlay(state: AccessibilityState, properties: AccessibilityProperties): void {
  for (const name of Object.keys(properties)) {
    const given = properties[name];
    const { value, append } = given && typeof given === "object" ? given : { value: given, append: false };
    if (!isStateValue(value)) continue;

    const extendsIds = append && (name === "describedby" || name === "labelledby") && state[name];
    state[name] = extendsIds ? `${state[name]} ${value ?? ""}`.trimEnd() : value;
  }
}

function isStateValue(value: unknown): boolean {
  return value === null || typeof value === "string" || typeof value === "number" || typeof value === "boolean";
}

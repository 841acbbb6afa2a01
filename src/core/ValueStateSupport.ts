import { assert } from "../kit/assert";
import { getCore } from "../kit/core";
import Element from "./Element";
import { ValueState } from "./enums";

const STATES_BY_NUMBER = new Map<unknown, ValueState>([
  [1, ValueState.Warning],
  [2, ValueState.Success],
  [3, ValueState.Error],
]);

/** Read on first use. They keep the language of that moment. */
let texts: Map<unknown, string> | undefined;

function readTexts(): Map<unknown, string> {
  const bundle = getCore().getLibraryResourceBundle("qel.ui.core");
  return new Map([
    [ValueState.Error, bundle.getText("VALUE_STATE_ERROR")],
    [ValueState.Warning, bundle.getText("VALUE_STATE_WARNING")],
    [ValueState.Success, bundle.getText("VALUE_STATE_SUCCESS")],
  ]);
}

function hasValueState(subject: unknown): subject is { getValueState(): ValueState } {
  return subject instanceof Object && "getValueState" in subject;
}

/** The one wording of the value states, for tooltips, messages and screen readers. */
const ValueStateSupport = {
  /** Returns the tooltip text with the element's state appended. Nothing if the element has a rich tooltip instead. */
  enrichTooltip(element: Element, tooltipText?: string | null): string | null | undefined {
    assert(element instanceof Element, "oElement must be an Element");
    if (!tooltipText && element?.getTooltip?.()) return undefined;

    const stateText = ValueStateSupport.getAdditionalText(element);
    if (!stateText) return tooltipText;
    return tooltipText ? `${tooltipText} - ${stateText}` : stateText;
  },

  /** Returns the text of a state, or of an element's state. `None` has no text. */
  getAdditionalText(subject: Element | ValueState | null | undefined): string | null {
    const state = hasValueState(subject) ? subject.getValueState() : subject;
    if (typeof state !== "string" || state === ValueState.None || !Object.hasOwn(ValueState, state)) return null;
    return (texts ??= readTexts()).get(state) ?? null;
  },

  /** Formats a state that is stored as a number: 1 is a warning, 2 a success and 3 an error. */
  formatValueState(state: unknown): ValueState {
    return STATES_BY_NUMBER.get(state) ?? ValueState.None;
  },
};

export default ValueStateSupport;

import { getCore } from "../../kit/core";
import { sendRequest } from "../../kit/http";
import { measure } from "../../kit/measure";
import { createArchive, type LogEntry, toLogEntries } from "./httpArchive";

/** A trigger is "UIUpdated", or the name of an event handler ("onclick") together with the id of its element. */
export interface MeasuringStep {
  id: string;
  /** May also be "immediate". */
  startTriggerEvent?: string;
  startTriggerId?: string;
  stopTriggerEvent?: string;
  stopTriggerId?: string;
}

export interface InteractionStep {
  /** An id that ends with "_page" makes the interaction a page of the log. */
  id: string;
  description?: string;
  steps: MeasuringStep[];
}

const UI_UPDATED = "UIUpdated";

const currentInteraction = (): InteractionStep => Recorder.interactionSteps[Recorder.interactionPointer];
const currentStep = (): MeasuringStep => currentInteraction().steps[Recorder.stepPointer];

function addTrigger(elementId: string | undefined, handlerName: string | undefined, act: () => void): void {
  if (!elementId || !handlerName) return;
  Recorder.oTriggerEvent = { [handlerName]: act };
  getCore().byId(elementId)!.addDelegate(Recorder.oTriggerEvent, true);
}

function removeTrigger(elementId: string | undefined): void {
  if (Recorder.oTriggerEvent) getCore().byId(elementId)?.removeDelegate(Recorder.oTriggerEvent);
  Recorder.oTriggerEvent = undefined;
}

function beginStep(): void {
  const { id, description } = currentInteraction();
  if (Recorder.stepPointer === 0) measure.start(id, description);
  measure.start(currentStep().id, id);
  Recorder.processStepStop();
}

function concludeInteraction(): void {
  measure.end(currentInteraction().id);
  if (Recorder.interactionPointer === Recorder.interactionSteps.length - 1) return Recorder.endRecording();
  Recorder.interactionPointer++;
  Recorder.stepPointer = 0;
  Recorder.processStepStart();
}

/** Measures a scripted sequence of interactions, and posts all measurements as an HTTP archive. One recording at a time. */
const Recorder = {
  config: { beaconUrl: "" },
  interactionSteps: [] as InteractionStep[],
  interactionPointer: 0,
  stepPointer: 0,
  /** The delegate that is waiting on an element. */
  oTriggerEvent: undefined as Record<string, () => void> | undefined,

  start(config: { beaconUrl: string }, interactionSteps: InteractionStep[]): void {
    Object.assign(Recorder, { config, interactionSteps, interactionPointer: 0, stepPointer: 0 });
    measure.setActive(true);
    Recorder.processStepStart();
  },

  processStepStart(): void {
    const { startTriggerEvent, startTriggerId } = currentStep();
    if (startTriggerEvent === "immediate") beginStep();
    else if (startTriggerEvent === UI_UPDATED) getCore().attachEventOnce(UI_UPDATED, beginStep);
    else addTrigger(startTriggerId, startTriggerEvent, beginStep);
  },

  processStepStop(): void {
    const { startTriggerId, stopTriggerEvent, stopTriggerId } = currentStep();
    removeTrigger(startTriggerId);
    if (stopTriggerEvent === UI_UPDATED) getCore().attachEvent(UI_UPDATED, Recorder.concludeStep);
    else addTrigger(stopTriggerId, stopTriggerEvent, Recorder.concludeStep);
  },

  concludeStep(): void {
    const { id, stopTriggerId } = currentStep();
    measure.end(id);
    getCore().detachEvent(UI_UPDATED, Recorder.concludeStep);
    removeTrigger(stopTriggerId);

    if (Recorder.stepPointer === currentInteraction().steps.length - 1) return concludeInteraction();
    Recorder.stepPointer++;
    Recorder.processStepStart();
  },

  /** Posts the log as nested form fields. A failure is not reported. */
  endRecording(): void {
    const data = createArchive(Recorder.getAllMeasurementsAsHAR());
    sendRequest({ method: "POST", url: Recorder.config.beaconUrl, data });
  },

  getAllMeasurementsAsHAR(): LogEntry[] {
    return toLogEntries(measure.getAllMeasurements());
  },
};

export default Recorder;

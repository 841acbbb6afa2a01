import { declareClass, published } from "../../base/classes";
import type Event from "../../base/Event";
import EventProvider, { type AttachArguments, type EventHandler } from "../../base/EventProvider";
import type ManagedObject from "../../base/ManagedObject";
import type { LocalizationChanges } from "./Configuration";
import type { Library } from "./libraries";

export interface LibraryChange {
  name: string;
  stereotype: "library";
  operation: "add";
  metadata: Library;
}

/** A browser event that a UI area is about to hand to a control. */
export interface ControlEventNotice {
  browserEvent: object;
  uiArea: ManagedObject;
}

/** What became of a value on its way between a bound property and its model. */
export interface ValidationNotice {
  element: ManagedObject;
  property: string;
  type?: unknown;
  newValue?: unknown;
  oldValue?: unknown;
  exception?: unknown;
  message?: string;
}

type Attach<Parameters> = AttachArguments<Event<Parameters>>;
type Detach = [handler: EventHandler<never>, listener?: object | null];

/** The events of the core. The four validation events bubble up to it from every object in a UI area. */
@published
export default class CoreEvents extends declareClass(EventProvider, "qel.ui.core.CoreEvents", { abstract: true }) {
  static readonly M_EVENTS = {
    ControlEvent: "ControlEvent",
    UIUpdated: "UIUpdated",
    ThemeChanged: "ThemeChanged",
    LocalizationChanged: "localizationChanged",
    LibraryChanged: "libraryChanged",
    ValidationError: "validationError",
    ParseError: "parseError",
    FormatError: "formatError",
    ValidationSuccess: "validationSuccess",
  } as const;

  fireUIUpdated(): this {
    return this.fireEvent("UIUpdated");
  }

  /** Attaches a handler for when the rules of a new theme, or of a library that was loaded late, are in force. */
  attachThemeChanged(...registration: Attach<{ theme: string }>): this {
    return this.attachEvent("ThemeChanged", ...registration);
  }

  detachThemeChanged(...registration: Detach): this {
    return this.detachEvent("ThemeChanged", ...registration);
  }

  /**
   * Attaches a handler for when the language, the text direction or a format has changed, and all bindings have
   * followed.
   */
  attachLocalizationChanged(...registration: Attach<{ changes: LocalizationChanges }>): this {
    return this.attachEvent("localizationChanged", ...registration);
  }

  detachLocalizationChanged(...registration: Detach): this {
    return this.detachEvent("localizationChanged", ...registration);
  }

  attachLibraryChanged(...registration: Attach<LibraryChange>): this {
    return this.attachEvent("libraryChanged", ...registration);
  }

  detachLibraryChanged(...registration: Detach): this {
    return this.detachEvent("libraryChanged", ...registration);
  }

  fireLibraryChanged(parameters: LibraryChange): this {
    return this.fireEvent("libraryChanged", parameters);
  }

  attachControlEvent(...registration: Attach<ControlEventNotice>): this {
    return this.attachEvent("ControlEvent", ...registration);
  }

  detachControlEvent(...registration: Detach): this {
    return this.detachEvent("ControlEvent", ...registration);
  }

  fireControlEvent(parameters: ControlEventNotice): this {
    return this.fireEvent("ControlEvent", parameters);
  }

  attachParseError(...registration: Attach<ValidationNotice>): this {
    return this.attachEvent("parseError", ...registration);
  }

  detachParseError(...registration: Detach): this {
    return this.detachEvent("parseError", ...registration);
  }

  fireParseError(parameters: ValidationNotice): this {
    return this.fireEvent("parseError", parameters);
  }

  attachValidationError(...registration: Attach<ValidationNotice>): this {
    return this.attachEvent("validationError", ...registration);
  }

  detachValidationError(...registration: Detach): this {
    return this.detachEvent("validationError", ...registration);
  }

  fireValidationError(parameters: ValidationNotice): this {
    return this.fireEvent("validationError", parameters);
  }

  attachFormatError(...registration: Attach<ValidationNotice>): this {
    return this.attachEvent("formatError", ...registration);
  }

  detachFormatError(...registration: Detach): this {
    return this.detachEvent("formatError", ...registration);
  }

  fireFormatError(parameters: ValidationNotice): this {
    return this.fireEvent("formatError", parameters);
  }

  attachValidationSuccess(...registration: Attach<ValidationNotice>): this {
    return this.attachEvent("validationSuccess", ...registration);
  }

  detachValidationSuccess(...registration: Detach): this {
    return this.detachEvent("validationSuccess", ...registration);
  }

  fireValidationSuccess(parameters: ValidationNotice): this {
    return this.fireEvent("validationSuccess", parameters);
  }
}

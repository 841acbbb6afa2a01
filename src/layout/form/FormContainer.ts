import { declareClass, type Optional, published } from "../../base/classes";
import type ManagedObject from "../../base/ManagedObject";
import type Control from "../../core/Control";
import Element from "../../core/Element";
import Parameters from "../../core/theming/Parameters";
import { getCore } from "../../kit/core";
import type { ControlEvent } from "../../kit/events";
import { log } from "../../kit/log";
import { getModulePath } from "../../kit/modulePaths";
import { libraryText } from "../shared/texts";
import type FormElement from "./FormElement";
import { getFormHelper } from "./formHelper";
import { ownerOf } from "./structure";

/** What the expander shows: the stem of its images' theme parameters, a sign for themes without them, and a tooltip. */
const COLLAPSE_FACE = { images: "qelUiFormContainerCol", sign: "-", tooltipKey: "FORM_COLLAPSE" };
const EXPAND_FACE = { images: "qelUiFormContainerExp", sign: "+", tooltipKey: "FORM_EXPAND" };

/** A section of a form: some elements under a common title. The form's layout renders it. */
@published
export default class FormContainer extends declareClass(Element, "qel.ui.layout.form.FormContainer", {
  library: "qel.ui.layout",
  properties: {
    /** Whether the elements are shown. Only counts while the container is expandable. */
    expanded: { type: "boolean", group: "Misc", defaultValue: true },
    /**
     * Whether the user can collapse the container. The expander stands in the title, so a container without a title has
     * none.
     */
    expandable: { type: "boolean", group: "Misc", defaultValue: false },
    visible: { type: "boolean", group: "Misc", defaultValue: true },
  },
  defaultAggregation: "formElements",
  aggregations: {
    formElements: { type: "qel.ui.layout.form.FormElement", multiple: true, singularName: "formElement" },
    title: { type: "qel.ui.core.Title", altTypes: ["string"], multiple: false },
  },
}) {
  /** The expander button, made when the container first becomes expandable. */
  declare _oExpandButton?: Control;

  override exit(): void {
    this._oExpandButton?.destroy();
    this._oExpandButton = undefined;
  }

  override setExpandable(expandable: Optional<boolean>): this {
    super.setExpandable(expandable);
    if (!this.getExpandable()) return this;

    const toggle = () => this.setExpanded(!this.getExpanded());
    this._oExpandButton ??= getFormHelper().createButton(`${this.getId()}--Exp`, toggle, this).setParent(this);
    this._updateExpander();
    return this;
  }

  /** Expands or collapses the container. The form's layout shows the change, without a rendering if it can. */
  override setExpanded(expanded: Optional<boolean>): this {
    this.setProperty("expanded", expanded, true);
    this._updateExpander();
    ownerOf(this)?.toggleContainerExpanded?.(this);
    return this;
  }

  /** Ignores changes of the expander: it reports here only while it is not in the page, and then needs no rendering. */
  override invalidate(origin?: ManagedObject): void {
    if (!origin || origin !== this._oExpandButton) super.invalidate(origin);
  }

  contentOnAfterRendering(element: FormElement, control: Control): void {
    ownerOf(this)?.contentOnAfterRendering?.(element, control);
  }

  onLayoutDataChange(event: ControlEvent): void {
    ownerOf(this)?.onLayoutDataChange?.(event);
  }

  /** Warns of settings that contradict each other, and returns how many there are. */
  _checkProperties(): 0 | 1 {
    if (!this.getExpandable() || this.getTitle()) return 0;
    log.warning("Expander only displayed if title is set", this.getId(), "FormContainer");
    return 1;
  }

  private _updateExpander(): void {
    if (!this._oExpandButton) return;
    const { images, sign, tooltipKey } = this.getExpanded() ? COLLAPSE_FACE : EXPAND_FACE;
    const icon = themeImage(`${images}ImageURL`);
    const hoverIcon = themeImage(`${images}ImageDownURL`);
    getFormHelper().setButtonContent(this._oExpandButton, icon ? "" : sign, libraryText(tooltipKey), icon, hoverIcon);
  }
}

function themeImage(parameter: string): string | undefined {
  const path = Parameters.get(parameter);
  return path && `${getModulePath("qel.ui.layout", "/")}themes/${getCore().getConfiguration().getTheme()}${path}`;
}

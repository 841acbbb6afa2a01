/*
 * Lets the developer choose classes, see their methods and set or remove breakpoints, while the
 * work on the methods is done by the plugin on the application's side. Requests go out as events
 * that name the answering event in `callback`, and the answers come back to the two `Receive`
 * handlers. The selected class, the known classes and the added classes are the shared state from
 * which both containers are redrawn. A change to a breakpoint is not applied to the page directly:
 * the page waits for the answer with the new method list.
 */
import { declareClass, published } from "../../../../base/classes";
import type Event from "../../../../base/Event";
import { domById } from "../../../../kit/dom";
import { startsWithIgnoreCase } from "../../../../kit/strings";
import { fill, tag } from "../../markup";
import Plugin from "../../Plugin";
import type Support from "../../Support";
import type { MethodRecord, MethodType } from "./breakpoints";
import { type AddedClasses, classView, methodView } from "./debuggingViews";

const ID = "qelUiSupportDebugging";
/**
 * Added to each event type when binding, so that `exit` can take off all of these handlers with
 * one call.
 */
const EVENT_NAMESPACE = `.${ID}`;

interface AreaEvent<Target = HTMLElement> {
  currentTarget: Target;
  key?: string;
}

// In a chooser the selection list, the text field and the button follow one another.
const listBefore = (field: Element) => field.previousElementSibling as HTMLSelectElement;
const fieldAfter = (list: Element) => list.nextElementSibling as HTMLInputElement;

/** Finds the option that a chooser's text field names. Of two with one name, it prefers the selected one. */
function chosenOption(field: HTMLInputElement): HTMLOptionElement | undefined {
  const { selectedOptions, options } = listBefore(field);
  // The selected option comes first because a static and an instance method may have the same
  // name, and the text alone can't tell them apart. The test for `text` skips the empty first
  // option, so an empty field names nothing.
  return [...selectedOptions, ...options].find(({ text }) => text && text === field.value.trim());
}

const chosenBeside = (button: Element) => chosenOption(button.previousElementSibling as HTMLInputElement);
const classNameAround = (node: Element) => node.closest("li")!.dataset.className!;

/** The page on which the developer picks classes of the application and sets breakpoints on their methods. */
@published
export default class Debugging extends declareClass(Plugin, "qel.ui.core.support.plugins.Debugging") {
  private readonly _breakpointId = "qelUiSupportBreakpoint";
  private _aClasses: string[] = [];
  /**
   * The keys are the classes in the developer's list. A value has no `bpCount` until the answer
   * with the methods arrives.
   */
  private _mAddedClasses: AddedClasses = {};
  private _sSelectedClass = "";

  constructor(stub: Support) {
    super(ID, "Debugging", stub);
    if (!this.isToolPlugin()) throw new Error();
    this._listenFor("ReceiveClasses", "ReceiveClassMethods");
  }

  override init(stub: Support): void {
    super.init(stub);
    this._bindControls();
    // The containers must exist before the request goes out, since the answers are drawn into them
    // by id.
    this.renderContainer();
    this._oStub.sendEvent(`${this._breakpointId}RequestClasses`, { callback: `${ID}ReceiveClasses` });
  }

  override exit(stub: Support): void {
    super.exit(stub);
    this.$().off(EVENT_NAMESPACE);
  }

  renderContainer(): void {
    const container = (name: string) => tag("div", { id: ID + name, class: "qelUiSupportDottedContainer" });
    fill(this.$()[0], container("ClassContainer"), container("MethodContainer"));
  }

  renderClasses(): void {
    fill(domById(`${ID}ClassContainer`), classView(this._aClasses, this._mAddedClasses, this._sSelectedClass));
  }

  renderMethods(methods?: MethodRecord[]): void {
    fill(domById(`${ID}MethodContainer`), methodView(methods));
  }

  onqelUiSupportDebuggingReceiveClasses(event: Event<{ classes: string[] }>): void {
    this._aClasses = event.getParameter("classes");
    // Selecting the current class again redraws the list and asks for its methods anew. With no
    // selection yet, it shows the hint in place of methods.
    this._select(this._sSelectedClass);
  }

  /** Shows the methods of a class. Adds the class if it is new, as when a breakpoint was set in the control tree. */
  onqelUiSupportDebuggingReceiveClassMethods(event: Event<{ className: string; methods: MethodRecord[] }>): void {
    const { className, methods } = event.getParameters();
    // For 14 methods of which 2 have a breakpoint this gives active 2 and all 14. An answer with
    // active 0 for a class that is not in the list is dropped, so it can't bring a removed class
    // back.
    const bpCount = { active: methods.filter(({ active }) => active).length, all: methods.length };
    if (bpCount.active === 0 && !Object.hasOwn(this._mAddedClasses, className)) return;

    if (!this._aClasses.includes(className)) this._aClasses = [...this._aClasses, className].sort();
    this._mAddedClasses[className] = { bpCount };
    this.renderClasses();
    // Answers may concern a class other than the selected one; those update the counts but leave
    // the shown methods alone.
    if (className === this._sSelectedClass) this.renderMethods(methods);
  }

  private _bindControls(): void {
    const fields = `#${ID}ClassInput, #${ID}MethodInput`;
    // The handlers sit on the plugin's root and are matched by selector, so they keep working when
    // the lists below are redrawn. `Reflect.apply` supplies the plugin as `this`, which the
    // unbound methods need.
    const bind = (type: string, selector: string, handler: (event: AreaEvent<never>) => void) =>
      this.$().on(type + EVENT_NAMESPACE, selector, (event) => Reflect.apply(handler, this, [event]));

    bind("keyup", fields, this._autoComplete);
    bind("blur", fields, this._updateSelectOptions);
    bind("change", `#${ID}ClassSelect, #${ID}MethodSelect`, this._selectOptionsChanged);
    bind("click", `#${ID}AddClass`, this._onAddClassClicked);
    // The image for removal is a sibling of this `div`, not inside it, so a click on the image
    // does not also select the class.
    bind("click", `#${ID}ClassList li > div`, this._onSelectClass);
    bind("click", `#${ID}ClassList li img.remove-class`, this._onRemoveClass);
    bind("click", `#${ID}AddBreakpoint`, this._onAddBreakpointClicked);
    bind("click", `#${ID}BreakpointList li img.remove-breakpoint`, this._onRemoveBreakpoint);
    // The entries and images with this role are no native buttons, so Enter and the space key have
    // to be turned into clicks here.
    bind("keydown", "[role=button]", this._clickByKey);
  }

  private _clickByKey({ currentTarget, key }: AreaEvent): void {
    if (key === "Enter" || key === " ") currentTarget.click();
  }

  /** Completes what was typed and selects the added text, so that typing on replaces it. Enter presses the button. */
  private _autoComplete({ currentTarget: field, key = "" }: AreaEvent<HTMLInputElement>): void {
    if (key === "Enter") return (field.nextElementSibling as HTMLElement).click();

    const typed = field.value;
    // Keys such as "Backspace" have names longer than one character, so deleting does not bring
    // the completion straight back. The caret must also stand at the end, or the completion would
    // disturb an edit in the middle.
    if (key.length !== 1 || !typed || field.selectionStart !== typed.length) return;
    const match = [...listBefore(field).options].find(({ text }) => startsWithIgnoreCase(text, typed));
    if (!match) return;
    field.value = match.text;
    // After typing "qel" with "qel.ui.core.Core" as the first match, the field holds the full name
    // with characters 3 to 16 selected.
    field.setSelectionRange(typed.length, match.text.length);
  }

  private _updateSelectOptions({ currentTarget: field }: AreaEvent<HTMLInputElement>): void {
    // Index 0 is the empty option, so text that names no option clears the selection.
    listBefore(field).selectedIndex = chosenOption(field)?.index ?? 0;
  }

  private _selectOptionsChanged({ currentTarget: list }: AreaEvent<HTMLSelectElement>): void {
    // The options carry no value of their own, so `value` is their text.
    fieldAfter(list).value = list.value;
  }

  private _onAddClassClicked({ currentTarget }: AreaEvent): void {
    const className = chosenBeside(currentTarget)?.text;
    if (!className) return;
    // The entry must be made before the request, because the answer for a class without
    // breakpoints is dropped unless the class is already here.
    this._mAddedClasses[className] = {};
    this._select(className);
  }

  private _onSelectClass({ currentTarget }: AreaEvent): void {
    this._select(classNameAround(currentTarget));
  }

  private _onRemoveClass({ currentTarget }: AreaEvent): void {
    const className = classNameAround(currentTarget);
    delete this._mAddedClasses[className];
    this._oStub.sendEvent(`${this._breakpointId}RemoveAll`, { className });
    // Removing the selected class clears the selection; removing another keeps it. Either way the
    // list is redrawn from the reduced record, as `RemoveAll` sends no answer.
    this._select(className === this._sSelectedClass ? "" : this._sSelectedClass);
  }

  private _onAddBreakpointClicked({ currentTarget }: AreaEvent): void {
    const option = chosenBeside(currentTarget);
    if (option) this._changeBreakpoint(option, true);
  }

  private _onRemoveBreakpoint({ currentTarget }: AreaEvent): void {
    this._changeBreakpoint(currentTarget.closest("li")!, false);
  }

  /**
   * Takes an option of the chooser or an item of the breakpoint list. Both have the method's name
   * as their whole text, the item's image adding none, and both carry `data-method-type`.
   */
  private _changeBreakpoint({ textContent, dataset }: HTMLElement, active: boolean): void {
    const method: MethodRecord = { name: textContent, type: dataset.methodType as MethodType, active };
    this._askAboutSelectedClass("Change", { method });
  }

  /** Selects a class, or none for the empty text. */
  private _select(className: string): void {
    this._sSelectedClass = className;
    this.renderClasses();
    if (className) this._askAboutSelectedClass("RequestClassMethods");
    else this.renderMethods();
  }

  /**
   * The class is always the selected one, so `_select` sets `_sSelectedClass` before it calls
   * this.
   */
  private _askAboutSelectedClass(name: string, more?: object): void {
    const parameters = { className: this._sSelectedClass, callback: `${ID}ReceiveClassMethods`, ...more };
    this._oStub.sendEvent(this._breakpointId + name, parameters);
  }
}

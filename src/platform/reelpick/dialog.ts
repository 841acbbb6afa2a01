/*
 * Builds a picker around one shared value: wheels that turn its parts, a header that shows its
 * text, and buttons. The constructor creates and draws everything, `open` places the dialog and
 * starts listening, and `remove` ends it for good. The now button and `turnTo` first change the
 * value and then call `update`, which redraws from it; the wheels get the same method as their
 * callback. Selecting and cancelling are left to the caller's actions, so neither closes the
 * dialog here.
 */
import { $ } from "../dom";
import { position } from "../position";
import type DateWheels from "./DateWheels";
import { createNode } from "./nodes";
import type { Settings } from "./settings";
import Wheel from "./Wheel";

export interface Actions {
  select(): void;
  cancel(): void;
}

/**
 * Counts up for the life of the page and is never reset, so ids stay distinct even when dialogs
 * overlap.
 */
let dialogCount = 0;

/** The wheels and their buttons, in the page from construction until `remove`. */
export class Dialog {
  readonly root = createNode("reel");
  private readonly body = createNode("reelBody");
  private readonly header = createNode("reelHeader");
  private readonly wheels: Wheel[] = [];
  private readonly listening = new AbortController();
  private readonly sizeWatch = new ResizeObserver(() => this.place());

  constructor(
    private field: HTMLElement,
    readonly value: DateWheels,
    private readonly settings: Settings,
    actions: Actions,
  ) {
    const { root, body } = this;
    // Comes before the header and the wheels are set up, since their ids are built from it:
    // "reel-1" leads to "reel-1-header" and "reel-1-wheel0".
    root.id = `reel-${++dialogCount}`;
    root.dataset.display = settings.display;
    root.style.position = this.isBubble() ? "absolute" : "fixed";
    root.style.setProperty("--reel-row", `${settings.height}px`);
    $(root).addClass(settings.theme);

    Object.assign(body, { role: "dialog", tabIndex: -1, ariaModal: String(!this.isBubble()) });
    body.setAttribute("aria-labelledby", (this.header.id = `${root.id}-header`));
    this.header.hidden = !settings.headerText;
    body.append(this.header, this.createWheels(), this.createButtons(actions));
    if (!this.isBubble()) root.append(onClick(createNode("reelScrim"), actions.cancel));
    root.append(body);
    // Fills the wheels and the header before the root enters the page, so the first drawing
    // happens while nothing has a layout yet.
    this.update();
    document.body.append(root);
  }

  /** Places the dialog, keeps it at its field, and takes the focus. */
  open(): void {
    // Scroll events of inner elements don't bubble, so only capturing lets the window notice when
    // a scrolling container moves the field. The signal ties both listeners to `remove`.
    const options = { signal: this.listening.signal, capture: true, passive: true };
    for (const type of ["resize", "scroll"]) window.addEventListener(type, () => this.place(), options);
    // The style sheet may still be on its way.
    this.sizeWatch.observe(this.body);
    this.place();
    this.body.focus({ preventScroll: true });
  }

  /** Gives the focus back to the field, unless it has gone elsewhere. */
  remove(): void {
    // An aborted signal can't be used again: listeners added with it later would be ignored, so a
    // removed dialog can't be reopened.
    this.listening.abort();
    this.sizeWatch.disconnect();
    for (const wheel of this.wheels) wheel.destroy();
    const { activeElement } = document;
    // When the page's body is the active element, nothing holds the focus, and the field gets it
    // then too. An input that the user has moved on to keeps it.
    if (activeElement === document.body || this.root.contains(activeElement)) this.field.focus({ preventScroll: true });
    $(this.root).remove();
  }

  moveTo(field: HTMLElement): void {
    // Matters for every display, not just the bubble: `remove` gives the focus back to this field.
    this.field = field;
    this.place();
  }

  turnTo(date: Date): void {
    this.value.setDate(date);
    this.update();
  }

  private isBubble(): boolean {
    return this.settings.display === "bubble";
  }

  private place(): void {
    if (!this.isBubble()) return;
    // Aligns the bubble with the side where the text starts. Its top goes 4 pixels below the
    // field, so a field ending at 200 puts it at 204 unless a collision moves it.
    const edge = getComputedStyle(this.root).direction === "rtl" ? "right" : "left";
    position(this.root, { my: `${edge} top+4`, at: `${edge} bottom`, of: this.field, collision: "fit flipfit" });
  }

  /** Redraws the header and all wheels, since one can change what another offers, as the month does for the day. */
  private update(): void {
    for (const wheel of this.wheels) wheel.draw();
    const { headerText } = this.settings;
    const text = this.value.getText();
    // Even a hidden header names the dialog.
    this.header.textContent = text;
    if (!headerText) return;
    // Reading the text back as markup escapes it. Splitting and joining replaces each placeholder
    // and, unlike a replacement string, gives "$" in the text no special meaning.
    const escaped = this.header.innerHTML;
    this.header.innerHTML =
      typeof headerText === "function" ? headerText(text) : headerText.split("{value}").join(escaped);
  }

  private createWheels(): HTMLElement {
    const container = createNode("reelWheels");
    for (const models of this.value.groups) {
      const group = container.appendChild(createNode("reelGroup"));
      for (const model of models) {
        // Numbers run on across groups: after a group of three wheels, the next group starts with
        // "wheel3".
        const id = `${this.root.id}-wheel${this.wheels.length}`;
        const wheel = new Wheel(id, model, this.settings, () => this.update());
        this.wheels.push(wheel);
        group.append(wheel.node);
      }
    }
    return container;
  }

  private createButtons({ select, cancel }: Actions): HTMLElement {
    const { setText, nowText, cancelText } = this.settings;
    // Turns the wheels to the present but doesn't confirm; the dialog stays open.
    const turnToNow = () => {
      this.value.setToNow();
      this.update();
    };
    const now = createButton("reelNow", nowText, turnToNow);
    // Enter confirms the dialog before the button would be clicked.
    now.addEventListener("keydown", ({ key }) => key === "Enter" && turnToNow());

    const bar = createNode("reelButtons");
    bar.append(createButton("reelSet", setText, select), now, createButton("reelCancel", cancelText, cancel));
    return bar;
  }
}

function createButton(wrapperClass: string, markup: string, action: () => void): HTMLElement {
  // The listener sits on the wrapping span, which the button's clicks reach by bubbling. The label
  // is inserted as markup.
  return onClick(
    createNode(wrapperClass, `<button type="button" class="reelButton">${markup}</button>`, "span"),
    action,
  );
}

function onClick(node: HTMLElement, action: () => void): HTMLElement {
  $(node).on("click", () => action());
  return node;
}

import { isA } from "../../../base/classes";
import { owningControl } from "../../../kit/dom";
import { consume } from "../../../kit/events";
import { delayedCall } from "../../../kit/timers";
import type { DomEvent } from "../../../platform/dom";
import { followPress, type Hold, isWithoutPointer } from "../../../platform/gestures/press";
import { isEditable } from "../../shared/editing";
import type { SwipeEngine } from "./engine";
import { Utils } from "./utils";

/** These controls follow a sideways drag themselves. */
const DRAGGED_CONTROLS = ["qel.m.Slider", "qel.m.Switch", "qel.m.IconTabBar"];

/** These have no text to select. A drag on one that is no swipe would press it. */
const PRESSED_INPUTS = ["button", "submit", "reset", "image", "checkbox", "radio", "file", "color"]
  .map((type) => `[type=${type}]`)
  .join();

const repeatsTouch = (event: DomEvent) => event.isMarked("delayedMouseEvent");

/** Returns whether the mouse has gone down in a field, to select its text. */
const selectsText = ({ originalEvent, target }: DomEvent) =>
  originalEvent instanceof MouseEvent && isEditable(target) && !target.matches(PRESSED_INPUTS);

const isFromKey = ({ originalEvent: click }: DomEvent) =>
  click instanceof MouseEvent && click.isTrusted && isWithoutPointer(click);

/** Follows the presses on one engine's strip, and turns those that are swipes into moves. */
export class Drag {
  /** The width of the carousel, which a pull beyond either end never reaches. */
  dragLimit = 0;
  private dragging = false;
  private hold?: Hold;
  /** Whether the strip follows the pointer, or did so during the last press. */
  private dragThresholdMet = false;
  private lockLeft = false;
  private lockRight = false;
  private origin = { x: 0, y: 0 };
  /** Positive while the pointer is left of its origin. */
  private dx = 0;

  constructor(private readonly engine: SwipeEngine) {}

  start(event: DomEvent): void {
    if (repeatsTouch(event)) return;
    const { engine } = this;
    this.dragThresholdMet = false;
    const owner = owningControl(event.target);
    if (DRAGGED_CONTROLS.some((name) => isA(owner, name)) || engine._isNested(event.target)) return;

    event.setMarked();
    if (selectsText(event)) return;
    this.dragging = true;
    // A page that has become busy keeps the release from the carousel. Any other has let it through by then.
    this.hold = followPress({ axis: "x", end: (release) => void delayedCall(0, this, () => this.end(release)) });
    this.origin = Utils.getCursorPosition(event);
    this.dx = 0;
    this.begin();
  }

  /** Goes on with the press that an engine was following when a rendering put this one in its place. */
  goOnFrom(former: Drag): void {
    const { engine, dragLimit } = this;
    Object.assign(this, former, { engine, dragLimit });
    // The press still calls the former one.
    former.end = (release) => this.end(release);
    if (!this.dragging) return;
    this.begin();
    if (this.dragThresholdMet) this.follow();
  }

  private begin(): void {
    const { engine } = this;
    engine._disableAnimation();
    this.lockLeft = engine._index === 1;
    this.lockRight = engine._index === engine._length;
  }

  drag(event: DomEvent): void {
    if (!this.dragging || !this.hold?.isOurs || repeatsTouch(event)) return;
    event.setMarked();

    const { x, y } = Utils.getCursorPosition(event);
    const { dragRadius } = this.engine.options;
    this.dx = this.origin.x - x;
    const across = Math.abs(this.dx);
    const along = Math.abs(this.origin.y - y);

    this.dragThresholdMet ||= across > along && across > dragRadius;
    if (this.dragThresholdMet) this.follow();
    else if (along > across && along > dragRadius) this.hold.release();
  }

  private follow(): void {
    const { dx, dragLimit } = this;
    const isBeyondEnd = (this.lockLeft && dx < 0) || (this.lockRight && dx > 0);
    if (isBeyondEnd) this.dx = (dx * dragLimit) / (dragLimit + Math.abs(dx));
    this.engine._offsetDrag = -this.dx;
    this.engine.update();
  }

  end(event: DomEvent): void {
    if (!this.dragging || repeatsTouch(event)) return;
    // Tiles leave a marked tap alone, and a tap has the marks of its release.
    if (this.dragThresholdMet) event.setMarked();

    const { engine } = this;
    this.dragging = false;
    engine._enableAnimation();
    if (!this.hold?.isOurs || Math.abs(this.dx) <= engine.options.moveRadius) {
      engine._offsetDrag = 0;
      engine.update();
    } else if (engine.getRTL() ? this.dx < 0 : this.dx > 0) {
      engine.next();
    } else {
      engine.prev();
    }
  }

  /** Cancels the click that ends a swipe, so that it follows no link on the slide. */
  swallowClick(event: DomEvent): void {
    if (!this.dragThresholdMet || isFromKey(event)) return;
    consume(event);
    event.setMarked();
  }
}

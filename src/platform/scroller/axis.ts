import { clamp } from "../numbers";

/** The share of a drag that moves the content once it is past an end. */
const RESISTANCE = 0.4;
/** How many pixels a fling may carry the content past an end. */
const OVERSHOOT = 48;

/** One direction of a scroller. Positions are pixels from the start of the content. */
export class Axis {
  isEnabled = true;
  position = 0;
  /** The direction of the last step, even one that an end held back: 1 onward, -1 back, 0 none. */
  direction = 0;
  /** The content at rest keeps this many pixels out of sight; only a drag shows them. */
  lead = 0;
  viewSize = 0;
  contentSize = 0;

  end(): number {
    return Math.max(this.contentSize - this.viewSize, this.lead);
  }

  canScroll(): boolean {
    return this.isEnabled && this.end() > 0;
  }

  /** Returns the nearest place to rest. An axis without a size keeps whatever is asked for until it is measured. */
  restFor(position: number): number {
    return this.viewSize > 0 ? clamp(position, this.lead, this.end()) : position;
  }

  drag(distance: number, bounces: boolean): void {
    if (!this.isEnabled || distance === 0) return;
    this.direction = Math.sign(distance);

    const wanted = this.position + distance;
    const allowed = clamp(wanted, 0, this.end());
    if (wanted === allowed || !bounces || !this.canScroll()) this.position = allowed;
    else this.position += distance * RESISTANCE;
  }

  /** Returns where a fling over `distance` comes to a halt. */
  landing(distance: number, bounces: boolean): number {
    if (!this.canScroll() || this.position !== this.restFor(this.position)) return this.position;
    const overshoot = bounces ? OVERSHOOT : 0;
    return clamp(this.position + distance, this.lead - overshoot, this.end() + overshoot);
  }
}

import { clamp } from "../numbers";
import type { Axis } from "./axis";

export interface ScrollbarSettings {
  /** Shows a scrollbar only while the content moves. */
  hideScrollbars?: boolean;
  fadeScrollbars?: boolean;
  scrollbarClass?: string | false;
}

/** The thumb never gets shorter than this share of its track. */
const MIN_SHARE = 0.08;

/** Shows where the view lies in the content. It takes no input. */
export class Scrollbar {
  private readonly track = document.createElement("div");
  private readonly thumb = this.track.appendChild(document.createElement("div"));

  constructor(
    wrapper: HTMLElement,
    private readonly axis: Axis,
    private readonly isVertical: boolean,
    settings: ScrollbarSettings,
  ) {
    this.track.className = [
      "qelUiScrollerBar",
      isVertical ? "qelUiScrollerBarV" : "qelUiScrollerBarH",
      settings.hideScrollbars && "qelUiScrollerBarHiding",
      settings.fadeScrollbars && "qelUiScrollerBarFading",
      settings.scrollbarClass,
    ]
      .filter(Boolean)
      .join(" ");
    wrapper.append(this.track);
    this.update(false);
  }

  update(isMoving: boolean): void {
    const { position, viewSize } = this.axis;
    const range = this.axis.end();
    const share = Math.max(viewSize / (viewSize + range), MIN_SHARE);
    const progress = clamp(position / range, 0, 1);

    this.thumb.style[this.isVertical ? "height" : "width"] = `${share * 100}%`;
    this.thumb.style[this.isVertical ? "top" : "left"] = `${progress * (1 - share) * 100}%`;
    this.track.classList.toggle("qelUiScrollerBarActive", isMoving);
  }

  remove(): void {
    this.track.remove();
  }
}

import type { BrowserRecord } from "./browser";
import type { Features } from "./features";
import { type Handler, Handlers } from "./handlers";
import type { OsRecord } from "./os";
import { onWindow, viewportSize } from "./root";

interface Observable<Parameters> {
  attachHandler(handler: Handler<Parameters>, listener?: object | null): void;
  detachHandler(handler: Handler<Parameters>, listener?: object | null): void;
}

export interface Orientation extends Observable<{ landscape: boolean }> {
  landscape: boolean;
  portrait: boolean;
}

/** The viewport's size as of the last resize event. */
export interface Resize extends Observable<{ width: number; height: number }> {
  width: number;
  height: number;
}

interface Facts {
  os: OsRecord;
  browser: BrowserRecord;
  support: Features;
  system: { phone: boolean; tablet: boolean };
}

/** What a watcher reads and announces. */
interface Viewport {
  orientation: Orientation;
  fireOrientation(landscape: boolean): void;
  fireResize(): void;
}

const RESIZE_THROTTLE = 150;
/** A rotation is over when the size has not changed for this long. */
const ROTATION_PAUSE = 50;
/** Some tablets change the height twice within this time while they rotate with the keyboard open. */
const KEYBOARD_SETTLE = 300;

export function measureLandscape(support: Features): boolean {
  if (!support.touch && support.orientation && support.matchmedia)
    return matchMedia("(orientation: landscape)").matches;
  const { width, height } = viewportSize();
  return width > height;
}

function watchDesktop(viewport: Viewport, { support }: Facts): void {
  let resizePending = false;
  onWindow("resize", () => {
    const landscape = measureLandscape(support);
    if (landscape !== viewport.orientation.landscape) viewport.fireOrientation(landscape);
    if (resizePending) return;
    resizePending = true;
    setTimeout(() => {
      resizePending = false;
      viewport.fireResize();
    }, RESIZE_THROTTLE);
  });
}

/**
 * Recognises the devices that, with the keyboard open, send a resize with wrong sizes ahead of the orientation change.
 */
function resizesTooEarly({ os, browser, system }: Facts): boolean {
  return !!os.ios && browser.name === "sf" && os.version >= 7 && (system.tablet || (system.phone && os.version < 7.1));
}

/**
 * Takes a change of the height alone for the soft keyboard. Any other one is announced when it is over, whether or not the
 * browser has told of a rotation, and when.
 */
function watchTouchDevice(viewport: Viewport, facts: Facts): void {
  const skipsEarlyResize = resizesTooEarly(facts);
  let last = { ...viewportSize(), time: -Infinity };
  let [rotated, widened, keyboardOpen] = [false, false, false];
  let timer: number | undefined;

  function announce(): void {
    timer = undefined;
    rotated = false;
    // Above an open keyboard, a portrait viewport can be wider than high.
    const landscape = measureLandscape(facts.support) && (widened || !keyboardOpen);
    if (landscape !== viewport.orientation.landscape) viewport.fireOrientation(landscape);
    viewport.fireResize();
  }

  onWindow("orientationchange", () => {
    rotated = true;
  });

  onWindow("resize", () => {
    if (skipsEarlyResize && !rotated && /INPUT|TEXTAREA|SELECT/.test(document.activeElement?.tagName ?? "")) return;
    const now = { ...viewportSize(), time: Date.now() };
    if (now.width === last.width && now.height === last.height) return;

    const isKeyboard = now.width === last.width;
    if (!isKeyboard) widened = now.width > last.width;
    else {
      if (now.time - last.time > KEYBOARD_SETTLE) keyboardOpen = now.height < last.height;
      viewport.fireResize();
    }
    last = now;
    if (isKeyboard && !timer) return;
    clearTimeout(timer);
    timer = window.setTimeout(announce, ROTATION_PAUSE);
  });
}

function observable<Parameters>(handlers: Handlers<Parameters>): Observable<Parameters> {
  return {
    attachHandler: (handler, listener) => handlers.attach(handler, listener),
    detachHandler: (handler, listener) => handlers.detach(handler, listener),
  };
}

/** Makes the orientation and size records and keeps them up to date. */
export function watchViewport(facts: Facts): { orientation: Orientation; resize: Resize } {
  const orientationHandlers = new Handlers<{ landscape: boolean }>();
  const resizeHandlers = new Handlers<{ width: number; height: number }>();
  const landscape = measureLandscape(facts.support);
  const orientation = { landscape, portrait: !landscape, ...observable(orientationHandlers) };
  const resize = { ...viewportSize(), ...observable(resizeHandlers) };

  const viewport: Viewport = {
    orientation,
    fireOrientation(landscape) {
      Object.assign(orientation, { landscape, portrait: !landscape });
      orientationHandlers.fire({ landscape });
    },
    fireResize() {
      const size = viewportSize();
      Object.assign(resize, size);
      resizeHandlers.fire(size);
    },
  };
  if (facts.support.touch && facts.support.orientation) watchTouchDevice(viewport, facts);
  else watchDesktop(viewport, facts);
  return { orientation, resize };
}

const root = document.documentElement;

export function viewportSize(): { width: number; height: number } {
  return { width: root.clientWidth, height: root.clientHeight };
}

/** Drops the root element's classes that are `outdated`, and appends `added`. */
export function replaceRootClass(outdated: (name: string) => boolean, added = ""): void {
  const kept = root.className.split(" ").filter((name) => name && !outdated(name));
  root.className = [...kept, added].join(" ");
}

/** Listens to the window and returns the function that stops it. Older web views know "onresize" only. */
export function onWindow(type: "resize" | "orientationchange", listener: () => void): () => void {
  const legacy = window as Partial<Record<"attachEvent" | "detachEvent", (name: string, listener: () => void) => void>>;
  if (typeof window.addEventListener === "function") {
    window.addEventListener(type, listener);
    return () => window.removeEventListener(type, listener);
  }
  if (type === "resize") legacy.attachEvent?.("onresize", listener);
  return () => legacy.detachEvent?.("onresize", listener);
}

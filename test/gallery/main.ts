// Shows the list of pages, one page (?page=button), or one of its full-window scenes (&screen=Heading).
// With &long, all texts are three times as long; with &text=150, they are half as large again.
import { boot, sheetsLoaded } from "../support/boot";

await boot({ libs: "qel.m" });
const { isScreen, PAGES, showScene } = await import("./scenes");
const query = new URLSearchParams(location.search);
if (query.has("long")) (await import("./longTexts")).lengthenTexts();
document.documentElement.style.fontSize = `${query.get("text") ?? 100}%`;

function append(tag: string, parent: HTMLElement = document.body): HTMLElement {
  return parent.appendChild(document.createElement(tag));
}

function heading(textContent: string, linkTo?: Record<string, string>): void {
  const node = Object.assign(append("h2"), { className: "galleryHeading" });
  const href = `?${new URLSearchParams({ ...Object.fromEntries(query), ...linkTo })}`;
  if (linkTo) Object.assign(append("a", node), { textContent, href });
  else node.textContent = textContent;
}

const page = await PAGES.get(query.get("page") ?? "")?.();
const screen = page?.[query.get("screen") ?? ""];
await sheetsLoaded(document);

if (screen) {
  await showScene(screen, append("div"));
} else if (page) {
  for (const [title, scene] of Object.entries(page)) {
    heading(title, isScreen(scene) ? { screen: title } : undefined);
    if (!isScreen(scene)) await showScene(scene, append("div"));
  }
} else {
  for (const name of PAGES.keys()) heading(name, { page: name });
}
await sheetsLoaded(document);
await document.fonts.ready;
document.body.dataset.shown = "";

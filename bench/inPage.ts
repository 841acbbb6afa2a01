// The measured work. It runs in the todo app's own page, on the app's own rows.
import type Control from "../src/core/Control";
import type List from "../src/m/list/List";

// Only a plugin is handed the core itself, with its registry of elements.
let core = qel.ui.getCore();
// The functions below read this variable when they are called, so they work with the inner core
// once startPlugin has replaced the first one.
core.registerPlugin({ startPlugin: (inner) => (core = inner) });

const todoList = () => core.byId(document.querySelector(".qelMList")!.id) as List;

function modelOf(rows: number) {
  const todos = Array.from({ length: rows }, (_, id) => ({ id, title: `Item ${id}`, content: "Something to do" }));
  const model = new qel.ui.model.json.JSONModel({ todos });
  // The limit must exceed the number of entries for a list to show them all. Adding one also keeps
  // it above zero for modelOf(0).
  model.setSizeLimit(rows + 1);
  return model;
}

/**
 * A frame's callback runs before that frame is painted. The timeout set inside it runs later, so
 * the promise resolves after the browser had its turn to paint.
 */
const painted = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

/** Milliseconds of script that the work and the rendering it causes take. */
function script(work: () => unknown): number {
  const start = performance.now();
  work();
  // Renders at once what the work has invalidated. Otherwise the rendering would come later,
  // outside the measured time.
  core.applyChanges();
  return performance.now() - start;
}

async function untilPainted(work: () => unknown): Promise<number> {
  // Lets a frame that is still pending go by, so that earlier work does not count here.
  await painted();
  const start = performance.now();
  script(work);
  await painted();
  return performance.now() - start;
}

/** Milliseconds until the work is laid out, which is when the browser goes through the style rules. */
const laidOut = (work: () => unknown) => script(work) + script(() => document.body.offsetHeight);

/**
 * Milliseconds that content takes to be shown, or else ten changes in its nodes. Then the same in its markup without anything
 * that a style rule of ours knows.
 */
function againstBare(content: Control[], change?: (index: number) => void) {
  const page = new qel.m.Page({ content });
  const box = document.body.appendChild(document.createElement("div"));
  const time = (showIt: () => unknown) => {
    const shown = laidOut(showIt);
    if (!change) return shown;
    // With a change, the time to show the content is dropped and the sum of ten changes is
    // returned instead.
    return Array.from({ length: 10 }, (_, index) => laidOut(() => change(index))).reduce((sum, each) => sum + each);
  };
  const framework = time(() => page.placeAt("content"));
  // Keeps tags and text but drops what style rules could match: <span id="a"
  // class="b">Amount</span> becomes <span>Amount</span>.
  const html = page.getDomRef()!.outerHTML.replaceAll(/ (id|class|style)="[^"]*"/g, "");
  // The page must be gone before the bare markup is timed, because the change callbacks search the
  // whole document and would find its nodes first.
  script(() => page.destroy());
  const bare = time(() => (box.innerHTML = html));
  box.remove();
  return { framework, bare };
}

const show = (rows: number) => untilPainted(() => app!.setModel(modelOf(rows)));

export const work = {
  async paint(rows: number) {
    await show(0);
    // Built before the clock starts, so that only setting the model and painting count.
    const model = modelOf(rows);
    const framework = await untilPainted(() => app!.setModel(model));
    const html = todoList().getDomRef()!.outerHTML;
    await show(0);
    // The copy goes beside the emptied list, under the same parent, so both versions are laid out
    // in the same surroundings.
    const box = todoList().getDomRef()!.parentElement!.appendChild(document.createElement("div"));
    const plain = await untilPainted(() => (box.innerHTML = html));
    box.remove();
    return { framework, plain };
  },

  async life(rows: number) {
    await show(0);
    const [first, second, empty] = [modelOf(rows), modelOf(rows), modelOf(0)];
    // The order matters: create starts from an empty list, replace from the first model's rows,
    // and destroy from the second's.
    return {
      create: script(() => app!.setModel(first)),
      replace: script(() => app!.setModel(second)),
      destroy: script(() => app!.setModel(empty)),
    };
  },

  async select(rows: number) {
    const template = new qel.m.StandardListItem({ title: "{title}" });
    const list = new qel.m.List({ mode: "MultiSelect", items: { path: "/todos", template } }).setModel(modelOf(rows));
    script(() => list.placeAt("content"));
    const selectAll = script(() => list.selectAll());
    list.destroy();
    return { selectAll };
  },

  async changeTitle(rows: number) {
    const model = modelOf(rows);
    await untilPainted(() => app!.setModel(model));
    // The callback can stay empty: takeRecords fetches the records in the same task, before they
    // would be delivered.
    const observer = new MutationObserver(() => {});
    observer.observe(document.body, { subtree: true, childList: true, attributes: true, characterData: true });
    const time = script(() => model.setProperty(`/todos/${rows / 2}/title`, "Changed"));
    const changes = observer.takeRecords();
    observer.disconnect();
    const text = [...document.querySelectorAll(".qelMText")].find((node) => node.textContent === "Changed")!;
    // A change belongs to the text if it happens inside it, or if it only swaps nodes that bear
    // its id, as a new rendering does. The length check is needed because every() is true for
    // empty lists, which would let attribute changes elsewhere pass.
    const isOfText = ({ target, addedNodes, removedNodes }: MutationRecord) =>
      text.contains(target) ||
      (addedNodes.length + removedNodes.length > 0 &&
        [...addedNodes, ...removedNodes].every((node) => (node as Element).id === text.id));
    return { time, otherChanges: changes.filter((change) => !isOfText(change)).length };
  },

  async nextField(rows: number) {
    const cells = () => [new qel.m.Input(), new qel.m.Input()];
    const items = Array.from({ length: rows }, () => new qel.m.ColumnListItem({ cells: cells() }));
    const table = new qel.m.Table({ columns: [new qel.m.Column(), new qel.m.Column()], items });
    // Each row has two inputs, so 300 rows give 600, and the focus moves through numbers 300 to
    // 309, from the middle of the table on.
    return againstBare([table], (index) => document.querySelectorAll("input")[rows + index].focus());
  },

  async newText(rows: number) {
    const row = () => new qel.m.HBox({ items: [new qel.m.Text({ text: "Amount" }), new qel.m.Input()] });
    const box = new qel.m.VBox({ items: Array.from({ length: rows }, row) });
    return againstBare([box], (index) => {
      // A changed text no longer equals "Amount" and drops out, so each turn changes another node:
      // index 100 of 200 first, then index 99 of the 199 left.
      const texts = [...document.querySelectorAll("span")].filter((node) => node.textContent === "Amount");
      texts[texts.length >> 1].textContent = `Amount ${index}`;
    });
  },

  async icons(count: number) {
    const icon = () => new qel.ui.core.Icon({ src: "qel-icon://add" });
    return againstBare(Array.from({ length: count }, icon));
  },

  /** Fresh copies of all entries arrive beside the form of one of them, first while nobody works there and then amid a word. */
  async refresh(rows: number) {
    const model = modelOf(rows);
    // Overrides the limit from modelOf: the list shows at most 100 entries, while the model still
    // holds and replaces all of them.
    model.setSizeLimit(100);
    const list = new qel.m.List({
      items: { path: "/todos", template: new qel.m.StandardListItem({ title: "{title}" }) },
    });
    const field = new qel.m.Input({ value: "{title}" }).bindElement(`/todos/${rows / 2}`);
    for (const control of [list, field]) script(() => control.setModel(model).placeAt("content"));
    const refresh = () => {
      // Copied outside the clock. The entries are equal in content but are new objects.
      const copies = structuredClone(model.getData());
      return script(() => model.setData(copies));
    };
    // The first refresh in each state, idle and typing, is not recorded; the second one is.
    refresh();
    const idle = refresh();
    field.focus();
    document.execCommand("insertText", false, "x");
    refresh();
    const typing = refresh();
    for (const control of [list, field]) control.destroy();
    return { idle, typing };
  },

  async reload(times: number) {
    // Every round replaces a model of 100 entries by another, so the counts returned below should
    // not depend on the number of rounds.
    for (let round = 0; round < times; round++) script(() => app!.setModel(modelOf(100)));
    await painted();
    return { elements: Object.keys(core.mElements).length, nodes: document.querySelectorAll("*").length };
  },
};

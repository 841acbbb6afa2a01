/*
 * Drives the hash changer and its history in a booted page and checks which events come, in what
 * order, and which direction is told. Each test begins with `start`, which records before `init`
 * is called, so the report of the first hash is recorded too. After moves through the browser's
 * history the tests poll, since those changes arrive later.
 */
import { expect, it } from "vitest";
import { recordEvents } from "../../../test/support/events";
import { bootFrame } from "../../../test/support/frame";

/**
 * `events` is a live list that grows while a test acts. Its recorder sits on the first instance
 * and hears a successor only because listeners are handed over.
 */
async function start(query: string) {
  const frame = await bootFrame({ query });
  // Until its load event is over, a page replaces its history entry instead of adding one.
  await new Promise(requestAnimationFrame);
  const HashChanger = frame.load("qel/ui/core/routing/HashChanger");
  const changer = HashChanger.getInstance();
  const history = frame.load("qel/ui/core/routing/History").getInstance();
  const events = recordEvents(changer, "hashChanged", "hashSet", "hashReplaced");
  return { view: frame.window, HashChanger, changer, history, events };
}

it("reports the first hash and each change once, and knows the way through the history", async () => {
  // The two bytes begin a three-byte UTF-8 character, so this hash cannot be decoded and is
  // expected back as it stands.
  const { view, changer, history, events } = await start("#%E0%A4");
  expect([changer.init(), changer.init()]).toEqual([true, false]);

  changer.setHash("a b/ü?x=50%");
  expect([view.location.hash, history.getDirection()]).toEqual(["#a%20b/%C3%BC?x=50%25", "Forwards"]);
  // This overwrites the entry of the hash before, and setting `second` again adds none, so one
  // step back leads to the first hash.
  changer.replaceHash("second");
  changer.setHash("second");
  expect(history.getDirection()).toBe("Unknown");
  view.history.back();
  await expect.poll(() => history.getDirection()).toBe("Backwards");

  expect(events).toEqual([
    ["hashChanged", { newHash: "%E0%A4" }],
    ["hashSet", { sHash: "a b/ü?x=50%" }],
    ["hashChanged", { newHash: "a b/ü?x=50%", oldHash: "%E0%A4" }],
    ["hashReplaced", { sHash: "second" }],
    ["hashChanged", { newHash: "second", oldHash: "a b/ü?x=50%" }],
    ["hashSet", { sHash: "second" }],
    ["hashChanged", { newHash: "%E0%A4", oldHash: "second" }],
  ]);

  // The same hash before and after this entry must not be mistaken for a way back.
  view.history.forward();
  await expect.poll(() => changer.getHash() + history.getDirection()).toBe("secondForwards");
  view.location.hash = "%E0%A4";
  // Seven events so far, one for going forward, and one for the hash written directly, which
  // causes no `hashSet`.
  await expect.poll(() => events.length).toBe(9);
  expect(history.getDirection()).toBe("Forwards");
});

it.each(["setHash", "replaceHash"] as const)("%s takes a text that ends in half an emoji", async (operation) => {
  const { changer } = await start("");
  // Each emoji takes two UTF-16 units, so three units end in a lone surrogate, which
  // `encodeURIComponent` would refuse with an error.
  changer[operation]("🙂🙂".slice(0, 3));
  expect(changer.getHash()).toBe("🙂\uFFFD");
});

it("lets every listener hear of a redirection after the change that caused it", async () => {
  const { changer } = await start("");
  const heard: unknown[] = [];
  // Redirects while `old` is still being delivered; the next listener must get `old` before `new`.
  changer.attachEvent("hashChanged", (event) => event.getParameter("newHash") === "old" && changer.replaceHash("new"));
  changer.attachEvent("hashChanged", (event) => heard.push(event.getParameter("newHash")));
  changer.init();
  changer.setHash("old");
  expect(heard).toEqual(["", "old", "new"]);
});

it("leaves the page's hash alone when it is given none", async () => {
  const { view, changer } = await start("#a");
  changer.setHash(undefined);
  changer.replaceHash(undefined);
  expect(view.location.hash).toBe("#a");
});

it("hands its listeners to a successor, which is silent until it is initialised", async () => {
  const { HashChanger, changer, events } = await start("#a");
  changer.init();
  const successor = new HashChanger();
  HashChanger.replaceHashChanger(successor);
  changer.setHash("b");
  expect(events).toHaveLength(1);

  HashChanger.getInstance().init();
  expect(events.slice(1)).toEqual([["hashChanged", { newHash: "b" }]]);
});

it("lets a subclass change the hash that is reported", async () => {
  const { HashChanger, events } = await start("#a");
  const Shouting = HashChanger.extend("demo.Shouting", {
    fireHashChanged(hash: string) {
      // Passes on no old hash, which is why neither expected record has an `oldHash`.
      HashChanger.prototype.fireHashChanged.call(this, hash.toUpperCase());
    },
  });
  HashChanger.replaceHashChanger(new Shouting());
  HashChanger.getInstance().init();
  HashChanger.getInstance().replaceHash("b");
  expect(events.filter(([name]) => name === "hashChanged")).toEqual([
    ["hashChanged", { newHash: "A" }],
    ["hashChanged", { newHash: "B" }],
  ]);
});

// The benchmark weighs the requests too, which takes a minified build.
import { afterAll, expect, it } from "vitest";
import { JOURNEYS, travel } from "../../bench/journeys";
import { openSite } from "../support/site";

const site = await openSite();
afterAll(() => site.close());

it.each(JOURNEYS)("loads each screen of $name in a few requests", async (journey) => {
  for (const { screen, requests } of await travel(site, journey)) {
    // The limit belongs to the single screen, not to the whole journey. The list of addresses is
    // the failure message, so it shows which request was one too many.
    expect(requests.length, requests.map(({ url }) => url).join("\n")).toBeLessThanOrEqual(screen.requests);
  }
});

it("starts the todo app with no script beyond those that its page names", async () => {
  const [{ requests }] = await travel(site, JOURNEYS[0]);
  // Keeps what follows the last slash, so `a/b/index.js` becomes `index.js`.
  const scripts = requests.map(({ url }) => url.replace(/.*\//, "")).filter((file) => file.endsWith(".js"));
  // Sorting makes the order of loading irrelevant, and puts capitals before small letters.
  expect(scripts.sort()).toEqual(["TOLVIC-Storage.js", "index.js", "phone-bridge.js", "qel-ui-core.js"]);
});

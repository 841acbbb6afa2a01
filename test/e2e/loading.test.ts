// The benchmark weighs the requests too, which takes a minified build.
import { afterAll, expect, it } from "vitest";
import { JOURNEYS, travel } from "../../bench/journeys";
import { openSite } from "../support/site";

const site = await openSite();
afterAll(() => site.close());

it.each(JOURNEYS)("loads each screen of $name in a few requests", async (journey) => {
  for (const { screen, requests } of await travel(site, journey)) {
    expect(requests.length, requests.map(({ url }) => url).join("\n")).toBeLessThanOrEqual(screen.requests);
  }
});

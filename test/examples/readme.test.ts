/*
 * Runs the code examples of the README, so that the documentation fails a test when it stops
 * working. The text is fetched once, blocks are cut out by their heading, and they run in a frame
 * of their own. The lamp is the exception: its block is compared with the source file, and the
 * imported class is what gets tested.
 */
import { expect, it, onTestFinished, vi } from "vitest";
import { bootFrame } from "../support/frame";
import { click } from "../support/input";
import { startService } from "../support/odata";
import { render } from "../support/stage";
import Lamp from "./Lamp";

const read = async (file: string) => (await fetch(`/files/${file}`)).text();
const readme = await read("README.md");

/** The code block under a heading of the README. */
const example = (heading: string) => /```\w+\n([^]*?)```/.exec(readme.split(`## ${heading}\n`)[1])![1];

async function run(script: string): Promise<Document> {
  return (await bootFrame({ config: { libs: "qel.m" }, body: `<div id="content"></div><script>${script}</script>` }))
    .document;
}

it("shows the first page", async () => {
  const frame = document.body.appendChild(document.createElement("iframe"));
  onTestFinished(() => frame.remove());
  // The page's resource path is pointed at the place where the test server has the built files.
  // Only the first match is replaced.
  frame.srcdoc = example("A first page").replace('"resources/', '"/www/resources/');
  await expect.poll(() => frame.contentDocument?.body?.innerText).toMatch(/Teas\s+Sencha\s+Assam/);
});

it("switches the lamp", async () => {
  // The block must occur in the file character for character, so edit both together.
  expect(await read("test/examples/Lamp.ts")).toContain(example("A control of your own"));
  const flick = vi.fn();
  const lamp = render(new Lamp({ flick: (event) => flick(event.getParameter("lit")) }));
  await click(lamp);
  await expect.poll(() => lamp.$().text()).toBe("On");
  expect(flick.mock.calls).toEqual([[true]]);
});

it("routes to the view", async () => {
  const page = await run(example("A view with a route"));
  await expect.poll(() => page.body.innerText).toMatch(/Oolong\s+Steep/);
  expect(page.location.hash).toContain("tea/Oolong");
});

it("lists the service's products", async () => {
  const service = startService();
  // The example's service address gives way to that of the service just started, whose first
  // product must then appear in the page.
  const page = await run(example("A list from an OData service").replace("/shop.svc", service.url));
  await expect.poll(() => page.body.innerText).toContain(service.rows("Products")[0].Name);
});

// Plays generated sessions of a person at work while the data changes (test/robot/), and prints the shortest that fail.
// Arguments: how many sessions, the number of the first one, and the groups to play (all by default).
import { startVitest } from "vitest/node";
import type { Finding } from "../test/robot/run.ts";

const [sessions = "1000", from = "0", ...groups] = process.argv.slice(2);
const files = groups.length > 0 ? groups.map((group) => `test/robot/${group}`) : ["test/robot"];

process.env.VITE_ROBOT_FROM = from;
process.env.VITE_ROBOT_SESSIONS = sessions;
const vitest = await startVitest("test", files, { watch: false, reporters: [{}] });
const tests = vitest.state.getTestModules().flatMap((module) => [...module.children.allTests()]);
const findings = tests.flatMap((test) => test.meta().findings ?? []);
const errors = vitest.state.getTestModules().flatMap((module) => module.errors());
await vitest.close();

/** Names what may be the cause of a failure: its kind, the control, and the least that has to happen meanwhile. */
function causeOf({ fault, changes, field }: Finding): string {
  const kind = fault.replace(/"[^"]*"/g, "…").replace(/\b[A-Z][a-z]+( \d+)?\b/g, "X");
  return `${field}: ${kind}${changes.length > 0 ? "" : ", although nothing happens"}`;
}

const causes = new Map<string, Finding[]>();
for (const finding of findings) {
  const cause = causeOf(finding);
  causes.set(cause, [...(causes.get(cause) ?? []), finding]);
}

const describe = ({ name, fault, story }: Finding) => `${name}: ${fault}\n  ${story.join("\n  ")}\n`;

for (const [cause, alike] of [...causes].sort(([, one], [, other]) => other.length - one.length)) {
  const [shortest] = alike.sort((one, other) => one.story.length - other.story.length);
  console.log(`${alike.length} times: ${cause}\n${describe(shortest)}`);
}
for (const error of errors) console.error(error.stack ?? error.message);
const numbers: Record<string, number[]> = {};
for (const [group, number] of findings.map(({ name }) => name.split(" "))) (numbers[group] ??= []).push(Number(number));
for (const [group, failed] of Object.entries(numbers)) {
  console.log(`${group}: [${failed.sort((one, other) => one - other).join(", ")}],`);
}
console.log(`${findings.length} of ${Number(sessions) * tests.length} sessions fail.`);
process.exitCode = findings.length + errors.length > 0 || tests.length === 0 ? 1 : 0;

import type { Fault } from "./sight.ts";
import type { Finding } from "./run.ts";

export interface Cause {
  name: string;
  findings: Finding[];
}

export const nameOf = ({ control, inside, kind }: Fault) => `${control}${inside && ` in ${inside}`} ${kind}`;

/**
 * Sorts failing screens by what seems to be the cause, the most frequent first. Each screen counts once, since one fault
 * often leads to others.
 */
export function findCauses(findings: Finding[]): Cause[] {
  const causes: Cause[] = [];
  for (let rest = findings; rest.length > 0;) {
    const alike = new Map<string, Finding[]>();
    for (const finding of rest) {
      for (const name of new Set(finding.faults.map(nameOf))) alike.set(name, [...(alike.get(name) ?? []), finding]);
    }
    const [[name, most]] = [...alike].sort(([, one], [, other]) => other.length - one.length);
    causes.push({ name, findings: most });
    rest = rest.filter((finding) => !most.includes(finding));
  }
  return causes;
}

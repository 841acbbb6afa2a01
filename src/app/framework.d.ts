import type Core from "../core/Core";
import type { kit } from "../kit/global";

type Head<Path> = Path extends `${infer First}/${string}` ? First : Path;
type Below<Prefix extends string, Path = keyof QelModules> = Path extends `${Prefix}/${infer Rest}`
  ? Head<Rest>
  : never;

/** The public modules below a path, as nested members. */
type Namespace<Prefix extends string> = {
  [Name in Below<Prefix>]: `${Prefix}/${Name}` extends keyof QelModules
    ? QelModules[`${Prefix}/${Name}`]
    : Namespace<`${Prefix}/${Name}`>;
};

declare global {
  /** The framework, as a page's plain scripts reach it. */
  const qel: Namespace<"qel"> & { kit: typeof kit; ui: { getCore(): Core } };
}

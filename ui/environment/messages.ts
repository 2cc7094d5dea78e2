import type { EnglishTexts } from "#locales";
import type { LIFECYCLE_KEY_ALIASES, Locale } from "#sdk/locale";

/** What stands at a path; without one, everything. */
export type At<Tree, Path extends string> = Path extends ""
  ? Tree
  : Path extends `${infer Key}.${infer Rest}`
    ? Key extends keyof Tree
      ? At<Tree[Key], Rest>
      : never
    : Path extends keyof Tree
      ? Tree[Path]
      : never;

type Placed<Path extends string, Value> = Path extends `${infer Key}.${infer Rest}`
  ? { [Name in Key]: Placed<Rest, Value> }
  : { [Name in Path]: Value };

type Copies<Aliases> = Aliases extends readonly [
  readonly [infer Target extends string, infer Source extends string],
  ...infer Others,
]
  ? Placed<Target, At<EnglishTexts, Source>> & Copies<Others>
  : unknown;

/** Every text that a screen can ask for: the English ones, and the copies of how an order proceeds. */
export type DashboardMessages = EnglishTexts & Copies<(typeof LIFECYCLE_KEY_ALIASES)["dashboard"]>;

/** What stands at some paths alone, each where it was. */
export type Only<Tree, Path extends string> = (
  Path extends string
    ? (texts: Placed<Path, At<Tree, Path>>) => void
    : never
) extends (texts: infer Texts extends object) => void
  ? Texts
  : never;

declare module "use-intl" {
  interface AppConfig {
    Locale: Locale;
    Messages: DashboardMessages;
  }
}

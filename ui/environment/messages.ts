import type { EnglishTexts } from "#locales";
import type { LIFECYCLE_KEY_ALIASES, Locale } from "#sdk/locale";

type At<Tree, Path extends string> = Path extends `${infer Key}.${infer Rest}`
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

declare module "use-intl" {
  interface AppConfig {
    Locale: Locale;
    Messages: DashboardMessages;
  }
}

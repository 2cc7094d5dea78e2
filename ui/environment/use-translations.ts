import { createContext, use } from "react";
import { type createTranslator, type NamespaceKeys, type NestedKeyOf, useTranslations as useTexts } from "use-intl";
import type { At, DashboardMessages, Only } from "./messages";

/** Texts that come after the first screen. */
export type LateTexts = {
  /** Whether all texts at a path are there from the start; without a path, all that there are. */
  isFirst(path?: string): boolean;
  /** Brings all others; the same promise each time. */
  load(): Promise<void>;
};

/** Undefined where all texts are there from the start. */
export const LateTextsContext = createContext<LateTexts | undefined>(undefined);

/** A component whose texts have not come yet waits for them, as it would for its code. */
function useArrival(paths: (string | undefined)[]): void {
  const late = use(LateTextsContext);
  // Once it has waited, it has to ask again each time: so React wants it.
  if (late && !paths.every((path) => late.isFirst(path))) use(late.load());
}

/** The texts of a namespace; without one, all by their whole keys. */
export const useTranslations = ((namespace) => {
  useArrival([namespace]);
  return useTexts(namespace);
}) as typeof useTexts;

type Namespace = NamespaceKeys<DashboardMessages, NestedKeyOf<DashboardMessages>> | "";

/** Some texts of a large namespace, or of "" by their whole keys: the first screens do not wait for all. */
export function useSomeTranslations<Name extends Namespace, Path extends NestedKeyOf<At<DashboardMessages, Name>>>(
  namespace: Name,
  ...paths: Path[]
) {
  useArrival(paths.map((path) => (namespace ? `${namespace}.${path}` : path)));
  return useTexts(namespace as never) as unknown as ReturnType<
    typeof createTranslator<Only<At<DashboardMessages, Name>, Path>>
  >;
}

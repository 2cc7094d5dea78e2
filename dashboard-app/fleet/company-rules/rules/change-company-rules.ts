import { laidOver } from "#app/runtime/records";
import type { CompanyRules, CompanyRulesWrite, LoadingWindowRule, PreferredDriversRule } from "#sdk/forms";
import { changeRewritten } from "./change-rewritten";

type Rules = CompanyRulesWrite["rules"];

/**
 * A change of the rules, made to whatever they are by then. Null when the entry to change is no longer there: somebody else
 * has removed or rewritten it.
 */
export type RuleChange = (rules: CompanyRules) => Rules | null;

export type BlockedEntry =
  | ({ kind: "driver" } & Rules["blockedDrivers"][number])
  | ({ kind: "subcontractor" } & Rules["blockedCarriers"][number]);

/** The list with one entry replaced, removed (`next` is null) or added (`find` is null). */
function changed<Entry, Next extends Entry>(
  entries: readonly Next[],
  find: ((entry: Next) => boolean) | null,
  next: Entry | null,
): Entry[] | null {
  if (!find) return next === null ? [...entries] : [...entries, next];
  const index = entries.findIndex(find);
  if (index < 0) return null;
  return [...entries.slice(0, index), ...(next === null ? [] : [next]), ...entries.slice(index + 1)];
}

/** Blocks somebody, changes the reason (`before` is given) or lifts the block (`next` is null). */
export const changeBlock =
  (before: BlockedEntry | null, next: BlockedEntry | null): RuleChange =>
  (rules) => {
    const entry = next ?? before;
    if (entry?.kind === "driver") {
      const { kind: _kind, ...driver } = entry;
      const find = before && ((known: { driverId: string }) => known.driverId === driver.driverId);
      const blockedDrivers = changed<Rules["blockedDrivers"][number], CompanyRules["blockedDrivers"][number]>(
        rules.blockedDrivers,
        find,
        next && driver,
      );
      return blockedDrivers && { ...rules, blockedDrivers };
    }
    if (entry?.kind === "subcontractor") {
      const { kind: _kind, ...carrier } = entry;
      const find = before && ((known: { crmAccountId: string }) => known.crmAccountId === carrier.crmAccountId);
      const blockedCarriers = changed<Rules["blockedCarriers"][number], CompanyRules["blockedCarriers"][number]>(
        rules.blockedCarriers,
        find,
        next && carrier,
      );
      return blockedCarriers && { ...rules, blockedCarriers };
    }
    return rules;
  };

export const changePreferredDrivers =
  (before: PreferredDriversRule | null, next: PreferredDriversRule | null): RuleChange =>
  (rules) => {
    const find = before && (({ crmAccountId }: PreferredDriversRule) => crmAccountId === before.crmAccountId);
    const held = find && rules.preferredDrivers.find(find);
    const preferredDrivers = changed(rules.preferredDrivers, find, held && next ? laidOver(before, next, held) : next);
    return preferredDrivers && { ...rules, preferredDrivers };
  };

/** A customer can have several windows, so one is known by its days and its site. */
export const changeLoadingWindow =
  (before: LoadingWindowRule | null, next: LoadingWindowRule | null): RuleChange =>
  (rules) => {
    const loadingWindows = changeRewritten(
      rules.loadingWindows,
      ({ crmAccountId, customerName, site, weekdays }) => ({ crmAccountId, customerName, site, weekdays }),
      before,
      next,
    );
    return loadingWindows && { ...rules, loadingWindows };
  };

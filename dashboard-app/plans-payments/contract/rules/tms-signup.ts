import type { TmsPriceListPath } from "./tms-plan-quote";
import type { TmsContractTerm } from "./tms-price-list";

/** What a fleet chose when it signed up. */
export type TmsSignupSelection = {
  path?: TmsPriceListPath | undefined;
  /** The fleet also takes orders of the platform. */
  marketplace: boolean;
  term: TmsContractTerm | null;
  moduleIds: string[];
};

/** The selection with another path; what was chosen for the former one no longer fits. */
export function withTmsSignupPath(
  selection: TmsSignupSelection | null | undefined,
  path: TmsPriceListPath | null | undefined,
): TmsSignupSelection | undefined {
  if (!path) return undefined;
  if (selection?.path === path) return selection;
  return { path, marketplace: false, term: "annual", moduleIds: [] };
}

/** In which workspaces a selection lets the fleet work. */
export const tmsSignupWorkspaces = (selection: TmsSignupSelection | null | undefined) =>
  selection ? { platform: !selection.path || selection.marketplace, own: selection.path } : undefined;

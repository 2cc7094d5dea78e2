import { DashboardLink, type DashboardLinkProps } from "#app/runtime";
import { useFleetUpsellHref } from "../data/use-fleet-upsell-href";

export type FleetUpsellLinkProps = Omit<DashboardLinkProps, "href"> & {
  module: string;
  /** Where a fleet without a contract chooses its plan. */
  planChooserHref: string;
};

/** Leads to the plan that unlocks a module. */
export function FleetUpsellLink({ module, planChooserHref, ...props }: FleetUpsellLinkProps) {
  return <DashboardLink {...props} href={useFleetUpsellHref(module, planChooserHref)} />;
}

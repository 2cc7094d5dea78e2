import { createFileRoute } from "@tanstack/react-router";
import { MissionWorkspace } from "#app/fleet/missions";
import { useDashboardLocation } from "#app/runtime";
import { promotionsSectionOf } from "#app/session";
import { CustomerReferrals } from "#app/settings/referrals";

export const Route = createFileRoute("/$locale/_protected/business/_administration/promotions")({
  component: BusinessPromotionsPage,
});

function BusinessPromotionsPage() {
  const { searchParams } = useDashboardLocation();
  return promotionsSectionOf(searchParams) === "missions" ? <MissionWorkspace /> : <CustomerReferrals />;
}

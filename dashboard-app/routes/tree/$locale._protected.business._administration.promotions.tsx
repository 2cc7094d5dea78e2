/*
 * Shows missions or referrals as usePromotionsSection says, with referrals for every other
 * section; the surrounding administration layout supplies the frame.
 */
import { createFileRoute } from "@tanstack/react-router";
import { MissionWorkspace } from "#app/fleet/missions";
import { usePromotionsSection } from "#app/session";
import { CustomerReferrals } from "#app/settings/referrals";

export const Route = createFileRoute("/$locale/_protected/business/_administration/promotions")({
  component: BusinessPromotionsPage,
});

function BusinessPromotionsPage() {
  return usePromotionsSection() === "missions" ? <MissionWorkspace /> : <CustomerReferrals />;
}

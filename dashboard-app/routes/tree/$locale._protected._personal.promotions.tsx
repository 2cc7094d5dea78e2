/*
 * Chooses between missions and referrals: PersonalPromotionsPage calls its child with the section,
 * and whatever is not "missions" gets the referrals.
 */
import { createFileRoute } from "@tanstack/react-router";
import { MissionWorkspace } from "#app/fleet/missions";
import { PersonalPromotionsPage } from "#app/session";
import { CustomerReferrals } from "#app/settings/referrals";

export const Route = createFileRoute("/$locale/_protected/_personal/promotions")({
  component: () => (
    <PersonalPromotionsPage>
      {(section) => (section === "missions" ? <MissionWorkspace /> : <CustomerReferrals />)}
    </PersonalPromotionsPage>
  ),
});

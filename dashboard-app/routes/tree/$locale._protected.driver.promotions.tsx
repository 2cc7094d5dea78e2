import { createFileRoute } from "@tanstack/react-router";
import { DriverPromotionsWorkspace } from "#app/fleet/promotions";
import { Referrals } from "../screens/referrals";

export const Route = createFileRoute("/$locale/_protected/driver/promotions")({
  component: () => <DriverPromotionsWorkspace referrals={<Referrals />} />,
});

import { createFileRoute } from "@tanstack/react-router";
import { PersonalPromotionsPage } from "#app/session";
import { UnbuiltPage } from "../screens/unbuilt-page";

export const Route = createFileRoute("/$locale/_protected/_personal/promotions")({
  component: () => <PersonalPromotionsPage>{() => <UnbuiltPage />}</PersonalPromotionsPage>,
});

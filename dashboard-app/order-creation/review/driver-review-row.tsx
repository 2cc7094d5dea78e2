/*
 * Shows in one row who drives a fleet's own order, read from the draft alone. A partner comes
 * before an external assignee, and that one before the fleet's own driver.
 */
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { ReviewCard } from "../components/frame/review-card";
import { draftCarrier } from "../rules/draft-assignee";
import type { OrderDraft } from "../rules/order-draft";

/** Who drives a fleet's own order. */
export function DriverReviewRow({ draft }: { draft: OrderDraft }) {
  const t = useTranslations();
  const { internalExternalAssignee: external } = draft;
  const partner = draftCarrier(draft);
  // A partner brings a name and no detail; the other two bring a company or a vehicle label.
  // Without a driver's name the row says that one is still needed, yet a vehicle already chosen
  // stays visible beside it.
  const [driver, detail] = partner
    ? [partner.name]
    : draft.internalAssignmentMode === "external"
      ? [external?.name, external?.company]
      : [draft.internalDriverName, draft.internalFleetVehicleLabel];
  return (
    <ReviewCard className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2">
      <h3 className="font-medium text-[15px]">{t("fleetInternalOrders.create.assignedDriver")}</h3>
      <span className="text-sm text-trovela-grey">
        {joinFacts([driver || t("orderLifecycle.internalFleet.headline.needsAssignment"), detail])}
      </span>
    </ReviewCard>
  );
}

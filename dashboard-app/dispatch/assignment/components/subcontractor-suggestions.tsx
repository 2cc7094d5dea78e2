/*
 * Offers two ways to fill in an outside driver without typing: subcontractors from the same lane
 * and the fleet's directory. Both report through the same onChange, while a pick from the lane
 * list can also set the price and the directory can also yield a carrier.
 */
import {
  LaneSubcontractorList,
  SubcontractorDirectoryPicker,
  subcontractPlatesFromAssignee,
  useLaneSubcontractors,
} from "#app/dispatch/subcontractors";
import { useEffectiveFleetCompanyRules } from "#app/fleet/company-rules";
import type { CarrierRef } from "#app/orders/carriers";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { ExternalDriver } from "../rules/assignment-requests";

type SubcontractorSuggestionsProps = {
  order: Order;
  organizationId: string;
  onChange: (driver: ExternalDriver) => void;
  onPrice: (euros: number | "") => void;
  /** None where the order cannot be offered around. */
  onCarrier: ((carrier: CarrierRef) => void) | undefined;
};

/** Saves typing: who drove this way before, and whom the fleet knows. */
export function SubcontractorSuggestions({
  order: { id, pickup, dropoff },
  organizationId,
  onChange,
  onPrice,
  onCarrier,
}: SubcontractorSuggestionsProps) {
  // The order at hand is excluded, so that it does not count as its own precedent.
  const subcontractors = useLaneSubcontractors({ pickup, dropoff, excludeOrderId: id });
  const companyRules = useEffectiveFleetCompanyRules(organizationId);
  return (
    <>
      <LaneSubcontractorList
        subcontractors={subcontractors}
        companyRules={companyRules}
        onUse={(contact) => {
          const { name, phone, email, company, crmAccountId, crmContactId, agreedPrice } = contact;
          const plates = subcontractPlatesFromAssignee(contact);
          onChange({ name, phone, email, company, crmAccountId, crmContactId, plates });
          // Cents arrive as a bigint and are converted before dividing, since a bigint division
          // would cut off the fraction: 12550n becomes 125.5. Without an agreed price above zero,
          // the price already entered stays.
          if (agreedPrice && agreedPrice.amountCents > 0n) onPrice(Number(agreedPrice.amountCents) / 100);
        }}
      />
      <SubcontractorDirectoryPicker organizationId={organizationId} onSnapshot={onChange} onCarrier={onCarrier} />
    </>
  );
}

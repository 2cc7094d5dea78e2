/*
 * Shows the customers read from a list as a three-column table, where contact details and address
 * parts are each folded into one cell.
 */
import { useTranslations } from "#ui/environment";
import type { ListedCustomer } from "../data/read-fleet-setup-list";
import { ReviewTable } from "./review-table";

/**
 * Null and empty parts are dropped before joining, so a missing street with "10115" and "Berlin"
 * gives "10115 Berlin" without a stray comma.
 */
const joined = (separator: string, ...parts: (string | null)[]) => parts.filter(Boolean).join(separator);

/** The customers of a list as they would be added. */
export function CustomerReviewList({ rows }: { rows: readonly ListedCustomer[] }) {
  const t = useTranslations("onboarding.dashboard.fleet.setup.lists.customers");
  return (
    <ReviewTable
      heads={[t("name"), t("contact"), t("address")]}
      rows={rows.map(({ row, name, contactName, email, phone, street, postalCode, city }) => ({
        id: row,
        cells: [
          <span key="name" className="font-medium">
            {name}
          </span>,
          joined(" · ", contactName, email, phone) || "—",
          joined(", ", street, joined(" ", postalCode, city)) || "—",
        ],
      }))}
    />
  );
}

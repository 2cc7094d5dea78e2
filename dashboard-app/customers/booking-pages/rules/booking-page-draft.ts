/*
 * Builds the settings a fleet starts with before it has saved a booking page. The slug comes from
 * the given slug, else the organization's name, else a fixed word, and also supplies the title
 * when there is no name.
 */
import { normalizeBookingPageSlug } from "./booking-page-config";
import type { FleetBookingPageSettings } from "./booking-page-settings";

const UNNAMED = "fleet-booking";

/** "nord-kurier" as a headline: "Nord Kurier". */
const slugInWords = (slug: string) => slug.replace(/(?:^|-)(\w)/g, (_, letter) => ` ${letter.toUpperCase()}`).trim();

/** With what a booking page begins. Its introduction greets customers in the fleet's language. */
export function createBookingPageDraft(
  organizationName?: string,
  slug?: string,
  { enabled = true, intro = "" }: { enabled?: boolean; intro?: string } = {},
): FleetBookingPageSettings {
  // With ?? an empty slug counts as given and stays empty. "Nord Kurier & Co." becomes
  // "nord-kurier-co"; a name without Latin letters or digits gives an empty slug.
  const ownSlug = normalizeBookingPageSlug(slug ?? organizationName ?? UNNAMED);
  return {
    slug: ownSlug,
    enabled,
    title: organizationName?.trim() || slugInWords(ownSlug),
    intro,
    requireCustomerEmail: true,
    allowScheduledOrders: true,
    collectReference: true,
    allowVehicleSelection: true,
    transportInputMode: "vehicle",
    allowedVehicleTypeIds: [],
    quoteMode: "off",
    customerPaymentPolicy: "fleet_handles_payment",
    contactEmail: "",
    contactPhone: "",
    orderEmailIntakeEnabled: false,
    orderEmailIntakeSenderPolicy: "approved_senders",
    orderEmailIntakeApprovedSenders: [],
  };
}

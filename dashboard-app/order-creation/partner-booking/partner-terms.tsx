/*
 * Tells whether the partner fleet is paid online or by invoice, and adds a note when the order
 * holds a later pickup or a reference that the fleet's settings leave out. partnerBookingRequest
 * drops those fields by the same settings, so a change to one has to be matched in the other.
 */
import { CreditCard, ReceiptText } from "lucide-react";
import { platformNow } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { ReviewCard } from "../components/frame/review-card";
import type { OrderDraft } from "../rules/order-draft";
import { type Partner, partnerReference } from "./partner-request";

/** An order that begins so soon was meant to begin at once. */
const SOON_MS = 60 * 60_000;

/** How a partner fleet is paid, and what it does not take over from the order. */
export function PartnerTerms({ partner, draft }: { partner: Partner; draft: OrderDraft }) {
  const t = useTranslations("dispatchChoice.payment");
  const tCheckout = useTranslations("businessCarriers.checkout");
  const fleet = partner.fleetName || tCheckout("unnamedFleet");
  const { allowScheduledOrders, collectReference, customerPaymentPolicy } = partner.bookingSettings;
  // Every other policy is shown as an invoice.
  const isOnline = customerPaymentPolicy === "trovela_online_checkout";
  const Icon = isOnline ? CreditCard : ReceiptText;
  const reference = partnerReference(draft);
  // At 12:00, a pickup at 12:45 or at 13:00 sharp still counts as at once, and one at 13:30 as
  // later. A date that cannot be parsed gives NaN, which compares as false, so no note appears.
  const isLater = Date.parse(draft.scheduledAt) > platformNow() + SOON_MS;
  return (
    <ReviewCard className="flex flex-col gap-3 text-sm">
      <div className="flex items-start gap-3">
        <Icon aria-hidden="true" className="mt-0.5 size-5 shrink-0 text-trovela-grey" />
        <div>
          <p className="font-medium text-[15px]">{t(isOnline ? "onlineTitle" : "invoiceTitle", { fleet })}</p>
          <p className="text-trovela-grey">{t(isOnline ? "onlineHint" : "invoiceHint")}</p>
        </div>
      </div>
      {!allowScheduledOrders && isLater && <p role="status">{tCheckout("pickupAsSoonAsPossible", { fleet })}</p>}
      {!collectReference && reference && <p role="status">{tCheckout("referenceNotTaken", { fleet, reference })}</p>}
    </ReviewCard>
  );
}

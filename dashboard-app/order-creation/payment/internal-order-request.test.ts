/*
 * Checks the request for a fleet's own order where the work goes to somebody outside the fleet.
 * The first test follows the delivery methods of the upload invites, the second a draft that is
 * offered to a partner. Both start from one shared draft.
 */
import { expect, it } from "vitest";
import { externalAssigneeProblem } from "../pricing/internal-order-inputs";
import type { OrderDraft } from "../rules/order-draft";
import { orderSeriesBlocker } from "../rules/order-repetition";
import { internalOrderRequest, internalPodUploadInvites } from "./internal-order-request";

/**
 * Holds just a few fields and is cast to the full type, so code that begins to read another field
 * finds undefined here.
 */
const draft = {
  stops: [{ type: "pickup" }, { type: "dropoff" }],
  internalAssignmentMode: "external",
  internalExternalAssignee: { name: "Pavel Novák", phone: "+420601234567" },
  internalPodUploadInvite: { enabled: true, deliveryMethods: ["link", "sms", "whatsapp"] },
} as unknown as OrderDraft;

it.each([
  { whatsappEnabled: true, deliveryMethods: ["link", "sms", "whatsapp"] },
  { whatsappEnabled: false, deliveryMethods: ["link", "sms"] },
])("sends the link through WhatsApp only while the platform can: $whatsappEnabled", (expected) => {
  const invites = internalPodUploadInvites(draft, "en", expected.whatsappEnabled);
  expect(invites).toMatchObject([{ orderExecution: true, deliveryMethods: expected.deliveryMethods }]);
});

it("offers the order to a partner, who sends his own driver", () => {
  const carrier = { organizationId: "org-lahn", name: "Lahn Kurier GmbH", slug: "", logo: "", type: "fleet" } as const;
  const stop = { address: "Köln", latitude: 50.9, longitude: 7 };
  // The spread keeps the mode "external" and the enabled invite, so the partner has to win over
  // both.
  const offered = {
    ...draft,
    stops: [
      { ...stop, id: "a", type: "pickup" },
      { ...stop, id: "b", type: "dropoff" },
    ],
    vehicleTypeId: "van",
    extras: { selected: {} },
    internalExternalAssignee: { company: "Lahn Kurier", crmAccountId: "a1", carrier },
    internalFleetAgreedPrice: 130,
  } as unknown as OrderDraft;
  const request = internalOrderRequest(offered, { organizationId: "org-rheinland", locale: "en" });
  // The agreed price is in euros in the draft and in cents in the offer: 130 becomes 13_000n.
  expect(request.carrierOffer).toMatchObject({
    carrierOrganizationId: "org-lahn",
    agreedPrice: { amountCents: 13_000n, currency: "EUR" },
  });
  // A partner names his own driver, so neither an assignment nor an invite may go along with the
  // offer.
  expect([request.assignment, request.proofOfDeliveryUploadInvites]).toEqual([undefined, []]);
  expect(externalAssigneeProblem(offered)).toBeUndefined();
  expect(orderSeriesBlocker(offered)).toBe("carrierOffer");
});

import { expect, it } from "vitest";
import type { OrderDraft } from "../rules/order-draft";
import { internalPodUploadInvites } from "./internal-order-request";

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

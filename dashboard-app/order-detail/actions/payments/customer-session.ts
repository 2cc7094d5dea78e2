import { createClient } from "@connectrpc/connect";
import { paymentsTransport } from "#app/runtime";
import { PaymentService } from "#sdk/gen/payments/v1/checkout_pb";

const payments = createClient(PaymentService, paymentsTransport);

/** Lets the provider's form offer the cards that a customer has saved. */
export async function createCustomerSession(paymentIntentId: string): Promise<string> {
  return (await payments.createCustomerSession({ paymentIntentId })).customerSessionClientSecret;
}

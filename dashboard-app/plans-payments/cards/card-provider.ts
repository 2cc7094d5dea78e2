import type { Stripe } from "@stripe/stripe-js";
import { getDashboardPlatform, getDashboardRuntimeConfig } from "#app/runtime";

/** What the dashboard asks of its card provider. The provider's own forms take the card; we never see its number. */
export type CardProvider = Pick<
  Stripe,
  "elements" | "confirmPayment" | "confirmSetup" | "handleNextAction" | "retrievePaymentIntent" | "createToken"
>;

/** A connected account is that of a driver, for cards on which he is paid. */
export type CardProviderLoader = (publishableKey: string, connectedAccountId?: string) => Promise<CardProvider | null>;

let load: CardProviderLoader = async (publishableKey, stripeAccount) => {
  // The plain package loads the provider's script as soon as it is imported.
  const { loadStripe } = await import("@stripe/stripe-js/pure");
  return loadStripe(publishableKey, stripeAccount ? { stripeAccount } : undefined);
};
let loading: Promise<CardProvider | null> | undefined;

/** Takes another provider's place, for development and tests. */
export function installCardProvider(loader: CardProviderLoader): void {
  load = loader;
  loading = undefined;
}

export function isCardEntryAvailable(): boolean {
  return (
    getDashboardPlatform().capabilities.embeddedStripe && Boolean(getDashboardRuntimeConfig().stripePublishableKey)
  );
}

/** Loads the provider's forms when they are first needed. A failure can be tried again. */
export function loadCardProvider(connectedAccountId?: string): Promise<CardProvider | null> {
  const { stripePublishableKey } = getDashboardRuntimeConfig();
  if (!stripePublishableKey || !isCardEntryAvailable()) return Promise.resolve(null);
  if (connectedAccountId) return load(stripePublishableKey, connectedAccountId);
  loading ??= load(stripePublishableKey).catch((error) => {
    loading = undefined;
    throw error;
  });
  return loading;
}

import type { StripeConstructor } from "@stripe/stripe-js";
import { createEmulatedCardProvider } from "./emulated-card-provider";

// Stands where the desktop's pages load the provider's own script. What it asks of the provider reaches the platform on this machine.
window.Stripe = (() => createEmulatedCardProvider("https://api.stripe.com")) as unknown as StripeConstructor;

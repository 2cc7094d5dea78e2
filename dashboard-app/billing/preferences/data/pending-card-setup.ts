import { z } from "zod";
import type { PaymentAgreement } from "../rules/delivery-card";

const STORAGE_KEY = "trovela.dashboard.delivery_card_setup";
const storedSetup = z.object({
  setupIntentId: z.string(),
  agreement: z.object({
    version: z.string(),
    displayText: z.string(),
    termsUrl: z.string(),
    termsVersion: z.string(),
  }),
});

/** Keeps what was agreed to with a card, since the payer's bank may lead away from the page and back. */
export function rememberCardSetup(setupIntentId: string, agreement: PaymentAgreement): void {
  withTabStorage((storage) => storage.setItem(STORAGE_KEY, JSON.stringify({ setupIntentId, agreement })));
}

/** What was agreed to with this card, once; null when it was not entered here. */
export function takeCardSetup(setupIntentId: string): PaymentAgreement | null {
  const stored = withTabStorage((storage) => {
    const text = storage.getItem(STORAGE_KEY);
    storage.removeItem(STORAGE_KEY);
    return JSON.parse(text ?? "null") as unknown;
  });
  const { data } = storedSetup.safeParse(stored);
  return data?.setupIntentId === setupIntentId ? data.agreement : null;
}

function withTabStorage<Result>(use: (storage: Storage) => Result): Result | undefined {
  try {
    return use(sessionStorage);
  } catch {
    return undefined;
  }
}

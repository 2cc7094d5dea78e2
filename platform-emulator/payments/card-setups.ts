import { randomBytes, randomUUID } from "node:crypto";
import type { Backend } from "../backend";

type SavedCard = { brand: string; last4: string };
type Setup = { organizationId: string; card: SavedCard | null };

const keyOf = (setupIntentId: string) => `card-setup/${setupIntentId}`;

/** Begins to save a card, or an account for direct debit. Answers the secret with which the provider's form confirms it. */
export function beginCardSetup(
  { store }: Backend,
  organizationId: string,
  kind: "seti" | "seti_sepa" = "seti",
): string {
  const id = `${kind}_${randomUUID().replaceAll("-", "")}`;
  store.values.set(keyOf(id), { organizationId, card: null });
  return `${id}_secret_${randomBytes(12).toString("hex")}`;
}

/** The card that was confirmed with the provider, if it was and belongs to the fleet. */
export function savedCard({ store }: Backend, organizationId: string, setupIntentId: string): SavedCard | undefined {
  const setup = store.values.get(keyOf(setupIntentId)) as Setup | undefined;
  return (setup?.organizationId === organizationId && setup.card) || undefined;
}

/** What the provider's form tells the provider: `POST /pay/<setup>` with the last digits of the card. */
export async function answerCardSetup({ store }: Backend, request: Request): Promise<Response | null> {
  const [, id = ""] = /^\/pay\/(seti_(?:sepa_)?[0-9a-f]+)$/.exec(new URL(request.url).pathname) ?? [];
  const setup = store.values.get(keyOf(id)) as Setup | undefined;
  if (!setup || request.method !== "POST") return null;
  const last4 = new URLSearchParams(await request.text()).get("last4") ?? "";
  if (!/^\d{4}$/.test(last4)) return new Response("Name the card's last digits", { status: 400 });
  store.values.set(keyOf(id), { ...setup, card: { brand: last4 === "4444" ? "mastercard" : "visa", last4 } });
  return Response.json({ id, status: "succeeded" });
}

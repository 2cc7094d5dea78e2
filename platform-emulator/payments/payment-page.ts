/*
 * Plays the payment provider's part in the browser: it hands out the card script and the page on
 * which a payer pays or gives up. A POST first settles a payment that is still open and then runs
 * on into the same answer as a GET, so both report the status as it is by then. The purpose stored
 * with the payment supplies the price on the page.
 */
import { pageFrame } from "../auth/page-frame";
import type { Backend } from "../backend";
import { followPaidSurcharge } from "../orders/pending-change";
import { buildPageScript } from "../web/page-script";
import { OPEN_STATUSES, purposeOf } from "./open-payments";
import { settlePayment } from "./payment-intents";

const page = (title: string, body: string) =>
  new Response(pageFrame({ title, body }), { headers: { "content-type": "text/html; charset=utf-8" } });

let cardScript: Promise<string> | undefined;

/** The script that the desktop loads from the card provider. Nothing for other paths. */
export async function answerCardScript(request: Request): Promise<Response | undefined> {
  if (new URL(request.url).pathname !== "/card-provider.js") return undefined;
  // The promise is kept rather than its text, so requests that arrive during the build wait for
  // that one build.
  cardScript ??= buildPageScript("dashboard-app/plans-payments/cards/emulated/provider-script.ts");
  return new Response(await cardScript, { headers: { "content-type": "text/javascript; charset=utf-8" } });
}

/**
 * The payment provider's page at `/pay/<payment>`. A `POST` with `action` "pay" or "cancel" decides the payment, also for
 * whoever confirms a card inside the dashboard.
 */
export async function answerPaymentPage(backend: Backend, request: Request): Promise<Response | null> {
  // The id may hold letters, digits and underscores only. beginPayment strips the hyphens from its
  // UUID, so its ids match.
  const [, paymentIntentId = ""] = /^\/pay\/(pi_\w+)$/.exec(new URL(request.url).pathname) ?? [];
  const intent = backend.store.payments.get(paymentIntentId);
  const purpose = purposeOf(backend.store, paymentIntentId);
  if (!intent || !purpose) return null;

  if (request.method === "POST") {
    const action = new URLSearchParams(await request.text()).get("action");
    if (action !== "pay" && action !== "cancel") return new Response("Say pay or cancel", { status: 400 });
    // Whoever presses twice has paid once.
    if (OPEN_STATUSES.includes(intent.status)) {
      settlePayment(backend, paymentIntentId, action === "pay");
      followPaidSurcharge(backend, paymentIntentId);
    }
  }
  // Only this exact header value gets JSON; a list such as "application/json, text/html" gets the
  // page.
  if (request.headers.get("accept") === "application/json") return Response.json({ status: intent.status });
  if (!OPEN_STATUSES.includes(intent.status)) {
    const isCancelled = intent.status === "canceled";
    const text = isCancelled ? "Nothing was charged." : "Thank you. You can close this page and return to Trovela.";
    return page(isCancelled ? "Payment cancelled" : "Payment received", `<p>${text}</p>`);
  }
  // The stored amount is a text in cents: "1250" with "eur" is shown as €12.50.
  const amount = new Intl.NumberFormat("en", { style: "currency", currency: purpose.currency.toUpperCase() }).format(
    Number(purpose.amountCents) / 100,
  );
  const buttons = `<button name="action" value="pay">Pay ${amount}</button><button name="action" value="cancel">Cancel</button>`;
  // The form names no target, so it posts back to this same path, and the pressed button supplies
  // the action.
  return page("Pay for your transport", `<form method="post">${buttons}</form>`);
}

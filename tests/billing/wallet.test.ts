/*
 * Follows money that must move once though a step is repeated: a business fills its balance in the
 * middle of an order, and a driver asks for an instant payout whose answer is lost. The page is
 * driven as a person would do it, while the platform's store tells how many payments, reservations
 * and payouts really came about.
 */
import { expect, it } from "vitest";
import { beginOrderInBrowser } from "../place-order/begun-order";
import { openDashboard, openInBrowser, press } from "../support";

it("fills a business's balance at the checkout, and pays the order from it, each once", async () => {
  const { page, platform } = await openInBrowser({
    signedInAs: "karsten.bergmann@trovela.example",
    path: "/en/business",
  });
  const { store } = platform;
  const balance = () => Number(store.ledgers.get("org-bergmann")?.availableCents);
  const totals = store.ledgers.get("org-bergmann");
  if (!totals) throw new Error("The business has no balance");
  // A known balance makes the later sum exact. The object from the store is changed in place,
  // before the order begins.
  totals.availableCents = 1_000n;
  await beginOrderInBrowser(page);
  await press(page, "Continue");

  await press(page, "Add funds");
  const drawer = page.getByRole("dialog", { name: "Add funds" });
  // The comma has to be read as a decimal sign even on an English page. That gives 25,050 cents,
  // and with the 1,000 from above 26,050.
  await drawer.getByLabel("Amount").fill("250,50");
  await press(page, "Continue");
  // Whoever looks at the amount again goes on with the same payment.
  await press(page, "Back");
  await press(page, "Continue");
  await drawer.getByLabel("Card number").fill("4242 4242 4242 4242");
  await press(page, "Pay now");
  await expect.poll(balance).toBe(26_050);
  await drawer.waitFor({ state: "detached" });
  // Going back and continuing again could have begun a second top-up. A single stored value that
  // mentions one shows that the first was used again.
  const begun = [...store.values.entries()].filter(([, value]) => JSON.stringify(value).includes('"top_up"'));
  expect(begun).toHaveLength(1);

  await page.getByRole("radio", { name: /Wallet/ }).check();
  await page.getByLabel("Cost centre").fill("4711");
  await press(page, /^Place order for/);
  await expect.poll(balance).toBeLessThan(26_050);
  const reserved = store.ledgerEntries
    .list("org-bergmann")
    .filter(({ effectiveStatus }) => effectiveStatus === "reserved");
  expect(reserved).toHaveLength(1);
});

it("pays a driver at once, and not twice when the answer is lost", async () => {
  const { page, platform } = await openDashboard({
    signedInAs: "emre.yildiz@trovela.example",
    path: "/en/driver/wallet",
  });
  const payouts = () =>
    platform.store.payouts
      .list("org-yildiz")
      .filter(({ payout }) => payout?.method === "instant" && payout.status === "in_transit");
  await press(page, "Instant payout");
  // The platform carries out the payout and only its answer is lost, so the page cannot know the
  // outcome. The store already holds the payout at that moment.
  platform.faults.add({ path: "/payments.v1.PayoutService/CreateDriverInstantPayout", times: 1, drop: "after" });
  await press(page, "Pay out now");
  await page.getByText("It is not clear yet whether the payout went through").waitFor();
  expect(payouts()).toHaveLength(1);
  await page.getByText("Instant payout fee").waitFor();

  // A reload clears what the page had in memory, yet it must still offer to check the open payout.
  // Asking again then meets the daily limit, and the count stays at one.
  await page.reload();
  await press(page, "Check payout");
  await press(page, "Pay out now");
  await page.getByText("One instant payout a day is possible.").waitFor();
  expect(payouts()).toHaveLength(1);
});

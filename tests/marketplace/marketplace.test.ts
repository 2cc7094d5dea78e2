/*
 * Checks how the marketplace behaves when several people act at once or an answer gets lost. The
 * browser plays one user, while rivals and colleagues call the same platform through clients of
 * their own. The numbers on the group buttons serve as the measure: they are read before an action
 * and polled after it. Where the page alone proves too little, the platform's store is compared as
 * well.
 */
import { Code, createClient } from "@connectrpc/connect";
import type { Page } from "playwright-core";
import { expect, it, onTestFinished } from "vitest";
import { rpcFault, startDriverApps, transportFor } from "#platform";
import { OrderService } from "#sdk/gen/orders/v1/order_pb";
import { TenderInvitationService } from "#sdk/gen/orders/v1/tender_pb";
import { openDashboard, press } from "../support";

/**
 * Reads the first number on the button whose name begins with the group, so "Open 12" gives 12; a
 * button without a number counts as 0.
 */
const count = async (page: Page, group: string) =>
  Number(/\d+/.exec(await page.getByRole("button", { name: new RegExp(`^${group}`) }).innerText())?.[0] ?? 0);

it("takes an order first, names its driver later, and answers a tender once", async () => {
  const { page, platform } = await openDashboard({ signedInAs: "tobias.arndt@trovela.example" });
  // Drivers that have not been heard of for two minutes cannot be chosen.
  onTestFinished(startDriverApps(platform, 20_000));
  await page.getByRole("link", { name: "Platform" }).press("Enter");
  const cards = page.getByRole("list", { name: "Marketplace orders" }).getByRole("article");
  const claimable = cards.getByRole("button", { name: "Accept order" });
  // The count is read once, so the orders have to be there first.
  await claimable.first().waitFor();
  const before = await count(page, "Open");

  // What another fleet takes leaves the board by itself.
  const rival = createClient(OrderService, await transportFor(platform, "holger.lahn@trovela.example"));
  const { richOrders } = await rival.listAvailableOrders({ limit: 100 });
  // The rival takes the last order of its list, while the page goes for its first card.
  const taken = richOrders.at(-1)?.order;
  await rival.claimMarketplaceOrder({ id: taken?.id ?? "", etag: taken?.etag ?? "" });
  // The page is not reloaded, so the lower number has to reach it by itself.
  await expect.poll(() => count(page, "Open")).toBe(before - 1);

  await claimable.first().press("Enter");
  await page.getByText("Order accepted", { exact: true }).waitFor();
  await expect.poll(() => count(page, "Accepted")).toBe(1);
  await press(page, /^Accepted/);
  await cards.getByRole("button", { name: "Assign driver" }).press("Enter");
  const drawer = page.getByRole("dialog", { name: "Assign driver" });
  // The drawer proposes a driver; pressing earlier would find nobody chosen.
  await drawer.getByRole("radio", { checked: true }).first().waitFor();
  await drawer.getByRole("button", { name: /^Assign / }).press("Enter");
  await expect.poll(() => count(page, "Accepted")).toBe(0);

  await press(page, /^Tenders/);
  await press(page, "Make an offer");
  // An offer without any price is refused first.
  await press(page, "Submit offer");
  await page.getByText("Enter a price in euros for at least one lot").waitFor();
  // The comma is a decimal comma: 189,50 has to arrive as 18,950 cents.
  await page.getByLabel("Price for Apothekentour Köln").fill("189,50");
  // A colleague offers another tour at the same time.
  const colleague = createClient(
    TenderInvitationService,
    await transportFor(platform, "sabine.kessler@trovela.example"),
  );
  // The date is 30 days on by the platform's clock, which need not agree with that of the machine.
  const inMonth = new Date(platform.clock.now().getTime() + 30 * 86_400_000);
  // getMonth counts from 0, the message from 1.
  const validUntil = { year: inMonth.getFullYear(), month: inMonth.getMonth() + 1, day: inMonth.getDate() };
  const bids = [{ lotId: "tour-2", amountCents: 24_000n, vehiclesOffered: 3, validUntil }];
  await colleague.submitTenderBids({ tenderId: "tender-pharmacy", actionId: "colleague", bids });
  // The answer is lost on its way back, and the offer counts all the same.
  platform.faults.add({ path: "/orders.v1.TenderInvitationService/SubmitTenderBids", times: 1, drop: "after" });
  await press(page, "Submit offer");
  await page.getByTestId("tender-status-badge").getByText("Offer submitted").waitFor();
  // The store has to hold both lots: the offer from the page adds tour-1 and leaves the
  // colleague's tour-2 with its three vehicles as it was.
  const offered = platform.store.tenderInvitations.get("org-rheinland/tender-pharmacy")?.ownBids;
  expect(offered?.map(({ lotId, amountCents, vehiclesOffered }) => [lotId, amountCents, vehiclesOffered])).toEqual([
    ["tour-1", 18_950n, 1],
    ["tour-2", 24_000n, 3],
  ]);
  // Nor does anybody press again what was withdrawn.
  platform.faults.add({ path: "/orders.v1.TenderInvitationService/WithdrawTenderBids", times: 1, drop: "after" });
  // The filter on disabled makes this wait until the button can be pressed.
  await page.getByRole("button", { name: "Withdraw offer", disabled: false }).press("Enter");
  await page.getByRole("button", { name: "Submit offer" }).waitFor();
  // Withdrawing also empties the price that was typed.
  expect(await page.getByLabel("Price for Apothekentour Köln").inputValue()).toBe("");
});

it("gives a driver a job, or says why not", async () => {
  const { page, platform } = await openDashboard({ signedInAs: "emre.yildiz@trovela.example" });
  const accept = page.getByRole("button", { name: "Accept job" });
  await accept.first().waitFor();
  const jobs = await count(page, "Jobs");
  // The fault meets the first press only; the second one goes through.
  platform.faults.add(rpcFault("/orders.v1.OrderService/DriverAcceptOrder", Code.Aborted));
  await accept.first().press("Enter");
  await page.getByText("The job changed. Review the latest details and try again.").waitFor();
  await accept.first().press("Enter");
  await page.getByText("Job accepted. Head to pickup.").waitFor();
  // One job fewer than at the start: the failed try must not have taken one away.
  await expect.poll(() => count(page, "Jobs")).toBe(jobs - 1);
});

it("shows the price that was agreed on, not the one typed before", async () => {
  const { page } = await openDashboard({ signedInAs: "emre.yildiz@trovela.example" });
  await press(page, /^Tenders/);
  await press(page, "Answer counter-offer");
  const price = page.getByLabel(/^Price for /);
  // This price is typed but never sent, and accepting the counter-offer has to replace it.
  await price.fill("1200");
  await page.getByText("Changes not sent yet").waitFor();
  await press(page, /^Accept €1,150/);
  await expect.poll(() => price.inputValue()).toBe("1150.00");
  // Read without polling, which works because the price has settled by then.
  expect(await page.getByText("Changes not sent yet").count()).toBe(0);
});

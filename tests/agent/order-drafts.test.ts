/*
 * Follows two orders prepared from e-mails: one is complete and is created straight from the
 * panel, the other lacks something and ends in the order form. The store is counted before and
 * after, so that the failed first attempt is covered as well.
 */
import { Code } from "@connectrpc/connect";
import { expect, it } from "vitest";
import { rpcFault } from "#platform";
import { openDashboard } from "../support";

it("turns orders from e-mails into orders of the fleet", async () => {
  const { page, platform } = await openDashboard({ signedInAs: "renate.fuchs@trovela.example" });
  await page.getByRole("button", { name: "Trovela AI" }).click();
  const panel = page.locator("[data-agent-panel]");
  const field = panel.getByRole("textbox", { name: "Message to Trovela AI" });
  await field.fill("Which orders came by e-mail?");
  await field.press("Enter");

  const drafts = panel.getByRole("region", { name: "Prepared orders" });
  // Locators are looked up again at each use, so they can be set up before the drafts appear. They
  // go by position: the complete draft must come first.
  const [ready, open] = [drafts.getByRole("article").first(), drafts.getByRole("article").nth(1)];
  const countOrders = () => platform.store.orders.list("org-rheinland").length;
  const before = countOrders();
  await drafts.getByRole("button", { name: "Create 1 ready order" }).waitFor();
  platform.faults.add({ ...rpcFault("/orders.v1.OrderService/CreateInternalOrder", Code.Unavailable), times: 1 });
  const create = ready.getByRole("button", { name: "Create order" });
  await create.click();
  await ready.getByText("The order could not be created.").waitFor();
  await create.click();
  await ready.getByText("Order created").waitFor();
  // One more than before both clicks: the failed attempt has left no order behind, and the second
  // has made exactly one.
  expect(countOrders()).toBe(before + 1);

  // What is missing is asked for, and then the order form takes over.
  await open.getByRole("button", { name: "Create order" }).click();
  await page.getByRole("dialog").getByRole("button", { name: "Save" }).click();
  // The same draft now offers another button, and this one leads to the form instead of creating
  // the order.
  await open.getByRole("button", { name: "Review order" }).click();
  await page.waitForURL(/fleet\/dispatch\?panel=create-order/);
  await page.getByText("Lindenallee 12, 50968 Köln").first().waitFor();
});

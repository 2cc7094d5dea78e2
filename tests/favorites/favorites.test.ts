/*
 * Checks that the default favourite decides who is asked first when an order is placed. The test
 * adds a favourite, makes another one the default and removes two, then places an order and
 * compares what the page promises with the request stored on the platform. The order matters: the
 * default has to be set before the order begins.
 */
import { expect, it } from "vitest";
import { beginOrder } from "../place-order/begun-order";
import { openDashboard } from "../support";

it("asks the favourite first who was set as default", async () => {
  const { page, platform } = await openDashboard({ signedInAs: "karsten.bergmann@trovela.example" });
  const row = (name: string) => page.getByRole("row", { name: new RegExp(name) });
  const act = async (name: string, action: string) => {
    await page.getByRole("button", { name: `Actions for ${name}` }).click();
    await page.getByRole("menuitem", { name: action }).click();
  };
  await page.getByRole("link", { name: "Administration" }).click();
  await page.getByRole("button", { name: "Favorites" }).click();

  await page.getByRole("button", { name: "Add favorite" }).click();
  const dialog = page.getByRole("dialog", { name: "Add favorite" });
  await dialog.getByText("Enter at least 2 characters.").waitFor();
  // Typed without a click into a field, so the dialog must have put the focus into its search by
  // itself.
  await page.keyboard.type("@rhein");
  // Playwright refuses a click that fits several elements, so the search must leave exactly one
  // result.
  await dialog.getByRole("listitem").getByRole("button").click();
  await dialog.getByText("Connected — you can now send direct requests.").waitFor();
  await dialog.getByRole("button", { name: "Done" }).click();
  await act("Lahn Kurier GmbH", "Set as default");
  await row("Lahn Kurier").getByText("Default").waitFor();

  // A driver goes at once; with a fleet the connection would end, too.
  await act("Emre Yildiz Transporte", "Remove");
  await row("Emre Yildiz").waitFor({ state: "detached" });
  await act("Rheinland Transporte GmbH", "Remove");
  // Removing a fleet has to be confirmed, unlike the driver above, whose row goes without a
  // question.
  await page.getByRole("alertdialog").getByRole("button", { name: "Remove" }).click();
  await row("Rheinland").waitFor({ state: "detached" });

  await page.getByRole("link", { name: "Place Order" }).click();
  await beginOrder(page);
  await page.getByRole("button", { name: "Continue" }).click();
  await page.getByText("Lahn Kurier GmbH first").waitFor();
  await page.getByLabel("Cost centre").fill("4711");
  await page.waitForTimeout(400);
  await page.getByRole("button", { name: /^Place order for/ }).click();
  await page.getByText(/^Lahn Kurier GmbH has priority/).waitFor();
  // The page's address names the new order, which leads to the stored one. Without an id the
  // lookup yields nothing and the comparison fails.
  const orderId = new URL(page.url()).searchParams.get("orderId") ?? "";
  expect(platform.store.orders.get(orderId)?.directedRequest).toMatchObject({
    singleFavorite: true,
    preferredTransportOrganizationIds: ["org-lahn"],
  });
});

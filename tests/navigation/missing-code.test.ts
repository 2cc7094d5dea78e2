/*
 * Opens a dialog whose code can no longer be fetched and checks that the page explains this and
 * offers to reload, while the message typed before stays in its field.
 */
import { expect, it } from "vitest";
import { openInBrowser } from "../support";

it("keeps what was typed when an update has taken a dialog's code away", async () => {
  const { page } = await openInBrowser({ signedInAs: "tobias.arndt@trovela.example", path: "/en/fleet/inbox" });
  // Only the dialog's own file is gone; the rest of the page loads as usual.
  await page.route("**/saved-replies-dialog*", (route) => route.fulfill({ status: 404 }));
  await page.getByRole("listitem").first().click();
  const message = page.getByRole("textbox", { name: "Message" });
  await message.fill("We are on our way");
  await page.getByRole("button", { name: "Saved replies" }).click();
  await page.getByRole("button", { name: "Manage" }).click();
  await page.getByText("There is probably a newer version of the page.").waitFor();
  expect(await message.inputValue()).toBe("We are on our way");
  await page.getByRole("button", { name: "Reload page" }).waitFor();
});

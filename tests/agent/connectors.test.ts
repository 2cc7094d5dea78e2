/*
 * Walks one connector card through a failed start, a refusal, a grant and the disconnection. The
 * order matters, as each attempt needs the "Connect" button that the previous outcome has left on
 * the card.
 */
import { expect, it } from "vitest";
import { openInBrowser } from "../support";

it("connects a mailbox in a window of its own", async () => {
  const { page, platform } = await openInBrowser({
    signedInAs: "renate.fuchs@trovela.example",
    path: "/en/fleet/settings?section=connectors",
  });
  const card = page.getByTestId("connector-google");
  const signIn = async (answer: string) => {
    // The wait for the popup must begin before the click, or a window that opens quickly would be
    // missed.
    const [popup] = await Promise.all([
      page.waitForEvent("popup"),
      card.getByRole("button", { name: "Connect" }).click(),
    ]);
    await popup.getByRole("button", { name: answer }).click();
  };
  // Fails one request only. The click is made directly, since signIn would wait for a popup.
  platform.faults.add({ path: "/api/fleet/connectors/google/authorize", times: 1, status: 503 });
  await card.getByRole("button", { name: "Connect" }).click();
  await page.getByText("The connection failed. Try again.").waitFor();
  await signIn("Decline");
  await page.getByText("Access was not granted.").waitFor();
  await signIn("Allow");
  await page.getByText("Google Workspace connected").waitFor();
  await card.getByText("Connected as renate.fuchs@trovela.example").waitFor();
  expect(await card.getByRole("listitem").allTextContents()).toEqual(["Read emails", "Read the calendar"]);
  await card.getByRole("button", { name: "Disconnect" }).click();
  await card.getByRole("button", { name: "Connect" }).waitFor();
});

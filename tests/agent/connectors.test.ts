import { afterEach, expect, it } from "vitest";
import { type InBrowser, openInBrowser } from "../support/open-in-browser";

let open: InBrowser | undefined;
afterEach(() => open?.close());

it("connects a mailbox in a window of its own", async () => {
  open = await openInBrowser("renate.fuchs@trovela.example", "/fleet/settings?section=connectors");
  const { page, platform } = open;
  const card = page.getByTestId("connector-google");
  const signIn = async (answer: string) => {
    const [popup] = await Promise.all([
      page.waitForEvent("popup"),
      card.getByRole("button", { name: "Connect" }).click(),
    ]);
    await popup.getByRole("button", { name: answer }).click();
  };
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
}, 180_000);

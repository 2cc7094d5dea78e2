/*
 * Takes one chat with the agent through its whole life in the real page, against the emulated
 * platform. Each step builds on the one before: the stopped first question names the chat, the
 * approved plan changes the orders, and after a reload both the plan and the attached file must be
 * found again in the history. The test reaches into the platform's store to slow an answer down,
 * to find the thread and to count orders.
 */
import { expect, it } from "vitest";
import { openDashboard } from "../support";

it("answers, carries out an approved plan once though its answer is lost, and finds the chat again", async () => {
  const { page, platform } = await openDashboard({ signedInAs: "tobias.arndt@trovela.example" });
  await page.getByRole("button", { name: "Trovela AI" }).click();
  const panel = page.locator("[data-agent-panel]");
  const field = panel.getByRole("textbox", { name: "Message to Trovela AI" });
  const log = panel.getByRole("log");
  const send = async (text: string) => {
    await field.fill(text);
    await field.press("Enter");
  };

  // An answer is stopped, and the field is free again.
  platform.store.values.set("dispatch-agent/pause-ms", 1000);
  await send("Which orders are due today?");
  // Part of the answer must be visible first, so that the stop meets an answer already under way.
  await log.getByText("due today,").waitFor();
  await panel.getByRole("button", { name: "Stop the answer" }).click();
  await panel.getByRole("button", { name: "Send", exact: true }).waitFor();
  platform.store.values.delete("dispatch-agent/pause-ms");

  // Reads the store anew on each call, and counts only orders that have an assignment.
  const fleetOrders = () => platform.store.orders.list("org-rheinland").filter(({ assignment }) => assignment);
  const before = fleetOrders().length;
  await send("Assign drivers to the open orders");
  const plan = log.getByRole("region", { name: "Assign 3 orders" });
  const approve = plan.getByRole("button", { name: "Assign 3 orders" });
  await approve.waitFor();
  // The thread's id is known only to the platform, so it is cut out of the stored key: "agent/abc"
  // gives "abc". This works once the first message has created the chat.
  const [chat] = [...platform.store.values.keys()].filter((key) => key.startsWith("agent/"));
  const threadId = chat?.slice("agent/".length);
  const turns = `/api/fleet/dispatch-agent/threads/${threadId}/turns`;
  // Has to be in place before the click. The plan is carried out but its answer gets lost, so "Try
  // again" sends an approval that has already taken effect.
  platform.faults.add({ path: turns, times: 1, drop: "after" });
  await approve.click();
  await log.getByRole("button", { name: "Try again" }).click();
  await log.getByText("Plan carried out, 3 steps").waitFor();
  await log.getByText("Done.").waitFor();
  expect(fleetOrders().length).toBe(before + 3);

  // Three lines, of which the first is the header; hence the "2 rows" expected below. The same
  // bytes serve as notes.txt, so only name and type can get that file refused.
  const csv = Buffer.from("Kunde;Ort\nBergmann Küchen;Köln\nTerhorst;Bonn\n");
  await panel.locator("input[type=file]").setInputFiles([
    { name: "orders.csv", mimeType: "text/csv", buffer: csv },
    { name: "notes.txt", mimeType: "text/plain", buffer: csv },
  ]);
  await panel.getByText("Use PDF, Excel, CSV or a picture.").waitFor();
  await panel.getByRole("button", { name: "Remove notes.txt" }).click();
  await expect.poll(() => panel.getByRole("button", { name: "Send", exact: true }).isEnabled()).toBe(true);
  await send("What is in this file?");
  await log.getByText("has 2 rows with the columns Kunde, Ort.").waitFor();

  // The next morning the window is a new one.
  await page.reload();
  await page.getByRole("button", { name: /^Trovela AI/ }).click();
  await panel.getByRole("button", { name: "Chat history" }).click();
  await panel.getByRole("button", { name: "Open chat “Which orders are due today?”" }).click();
  await log.getByText("Plan carried out, 3 steps").waitFor();
  await log.getByRole("button", { name: "Open orders.csv" }).click();
  await page.getByRole("dialog", { name: "orders.csv" }).getByText("Bergmann Küchen").waitFor();
});

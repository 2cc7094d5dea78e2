import { Code, createClient } from "@connectrpc/connect";
import { expect, it } from "vitest";
import { rpcFault, transportFor } from "#platform";
import { MessagingService } from "#sdk/gen/communications/v1/chat_services_pb";
import { ConversationScope } from "#sdk/gen/communications/v1/conversations_pb";
import { choose, expectFocus, openDashboard, pictureFile } from "../support";

it("reads the inbox by keyboard, answers once though the answer is lost, and tells of each new message", async () => {
  const { page, platform, application } = await openDashboard({
    signedInAs: "tobias.arndt@trovela.example",
    path: "/en/fleet/inbox",
  });
  const list = page.getByRole("region", { name: "Conversations and notifications" });
  const rows = list.locator("li button");
  await rows.first().waitFor();
  const unreadTab = page.getByRole("link", { name: /^Inbox, \d+ unread/ });
  await unreadTab.waitFor();

  // The newest entry is a customer's question to the dispatch desk.
  await page.keyboard.press("j");
  const log = page.getByRole("log");
  await log.getByText("Können Sie zehn Minuten vorher anrufen?").waitFor();
  await expect.poll(() => rows.first().innerText()).not.toContain("2 unread");
  await page.keyboard.press("Enter");
  const field = page.getByRole("textbox", { name: "Message" });
  await expectFocus(field);
  // Buttons keep the key for themselves.
  const savedReplies = page.getByRole("button", { name: "Saved replies" });
  await savedReplies.press("Enter");
  await page.getByRole("dialog", { name: "Saved replies" }).waitFor();
  await page.keyboard.press("Escape");
  await expectFocus(savedReplies);
  await field.focus();

  await page.locator('input[data-picker="photos"]').setInputFiles(pictureFile("ramp.png"));
  await page.getByText("ramp.png").waitFor();
  platform.faults.add({ path: "/communications.v1.MessagingService/SendMessage", times: 1, drop: "after" });
  await page.keyboard.type("Ja, der Fahrer ruft an. Hier die Rampe:");
  await page.keyboard.press("Enter");
  const answer = log.getByText("Ja, der Fahrer ruft an. Hier die Rampe:");
  await log.getByRole("img", { name: "ramp.png" }).waitFor();
  await expect.poll(() => log.getByText("Sending…").count()).toBe(0);
  expect(await answer.count()).toBe(1);
  expect(await field.inputValue()).toBe("");
  const conversation = platform.store.conversations
    .list("org-rheinland")
    .find(({ lastMessagePreview }) => lastMessagePreview.startsWith("Ja, der Fahrer ruft an"));
  const sent = platform.store.messages.list(conversation?.id).filter(({ body }) => body?.text.startsWith("Ja, der"));
  expect(sent.map(({ attachments }) => attachments.map(({ fileName }) => fileName))).toEqual([["ramp.png"]]);

  // Back in the list, the next entry is one key away.
  await page.keyboard.press("Escape");
  await page.keyboard.press("ArrowDown");
  await page.getByRole("heading", { name: "Email order" }).waitFor();

  expect(await application.controls.notifications()).toEqual([]);
  const driverChat = platform.store.conversations
    .list("org-rheinland")
    .find(
      ({ scope, participants }) =>
        scope === ConversationScope.ORG_DM && participants.some(({ identityId }) => identityId === "user-driver-01"),
    );
  const driver = createClient(MessagingService, await transportFor(platform, "anton.weber@trovela.example"));
  // Nobody looks at the window, and the platform fails for a moment.
  const showWindow = (state: string) =>
    page.evaluate((value) => {
      Object.defineProperty(document, "visibilityState", { configurable: true, value });
      document.dispatchEvent(new Event("visibilitychange"));
    }, state);
  await showWindow("hidden");
  const outage = rpcFault("/communications.v1.InboxService/ListInboxItems", Code.Unavailable);
  const endOutage = platform.faults.add({ ...outage, times: 99 });
  for (const text of ["Bin zurück im Depot.", "Der Schlüssel liegt im Büro."]) {
    await driver.sendMessage({
      organizationId: "org-rheinland",
      conversationId: driverChat?.id ?? "",
      idempotencyKey: text,
      body: { text },
      actor: { actorKey: "user:user-driver-01" },
    });
    await page.waitForTimeout(500);
    endOutage();
  }
  await expect.poll(() => application.controls.notifications()).toHaveLength(2);
  await showWindow("visible");
  await rows.first().getByText("Der Schlüssel liegt im Büro.").waitFor();
  const bodies = (await application.controls.notifications()).map(({ body }) => body);
  expect(bodies.sort()).toEqual(["Bin zurück im Depot.", "Der Schlüssel liegt im Büro."]);

  // A message that is still on its way stands in its chat, also for somebody who has looked at another one meanwhile.
  platform.faults.add({ path: "/communications.v1.MessagingService/SendMessage", times: 1, delayMs: 2_000 });
  await rows.first().click();
  await field.fill("Danke, ich hole ihn ab.");
  await page.keyboard.press("Enter");
  await log.getByText("Sending…").waitFor();
  await rows.nth(1).click();
  await log.getByText("Danke, ich hole ihn ab.").waitFor({ state: "detached" });
  await rows.first().click();
  await log.getByText("Sending…").waitFor();
  await log.getByText("Sending…").waitFor({ state: "detached" });
  expect(await log.getByText("Danke, ich hole ihn ab.").count()).toBe(1);

  // What was typed and not sent waits in its chat too, but would be lost with the session: signing out asks first.
  await field.fill("Bis gleich");
  await rows.nth(1).click();
  await expect.poll(() => field.inputValue()).toBe("");
  await choose(page.locator("header").getByRole("combobox"), "Sign out");
  await page.getByRole("alertdialog").getByRole("button", { name: "Keep editing" }).press("Enter");
  await rows.first().click();
  await expect.poll(() => field.inputValue()).toBe("Bis gleich");
  await field.fill("");

  // Whoever opens a customer's question takes part in it; with his answer the AI leaves it to him.
  await rows.filter({ hasText: "Martin Kuhn" }).click();
  const aiNotice = page.getByText("Trovela AI is answering");
  await aiNotice.waitFor();
  await field.fill("Ich übernehme gern.");
  await page.keyboard.press("Enter");
  await aiNotice.waitFor({ state: "detached" });

  // A chat that is hidden leaves the keyboard with the list, also when that has heard of it before the answer and is empty now.
  await page.getByRole("searchbox").fill("Frühschicht");
  await rows.first().getByText("Disposition Frühschicht").click();
  await page.getByRole("heading", { name: "Disposition Frühschicht" }).waitFor();
  platform.faults.add({
    path: "/communications.v1.ConversationService/SetConversationHidden",
    times: 1,
    drop: "after",
  });
  await page.getByRole("button", { name: "More", exact: true }).press("Enter");
  await page.getByRole("menuitem", { name: "Delete chat" }).press("Enter");
  await page.getByRole("alertdialog").getByRole("button", { name: "Delete" }).press("Enter");
  await page.getByText("Nothing matches your search.").waitFor();
  await expectFocus(page.getByRole("searchbox"));

  // The notices of its messages go with it.
  await page.getByRole("searchbox").fill("Danke, ich hole ihn ab.");
  await rows.first().click();
  await page.getByRole("button", { name: "More", exact: true }).press("Enter");
  await page.getByRole("menuitem", { name: "Delete chat" }).press("Enter");
  await page.getByRole("alertdialog").getByRole("button", { name: "Delete" }).press("Enter");
  await page.getByText("Nothing matches your search.").waitFor();

  // So does a customer's question.
  await page.getByRole("searchbox").fill("Martin Kuhn");
  await rows.first().click();
  await page.getByRole("button", { name: "More", exact: true }).press("Enter");
  await page.getByRole("menuitem", { name: "Delete chat" }).press("Enter");
  await page.getByRole("alertdialog").getByRole("button", { name: "Delete" }).press("Enter");
  await page.getByText("Nothing matches your search.").waitFor();

  // In a small window, too, one reads the newest message and can answer it.
  await page.setViewportSize({ width: 640, height: 400 });
  await page.getByRole("searchbox").fill("Anke Jansen");
  await rows.first().click();
  await log.getByText("Ja, der Fahrer ruft an. Hier die Rampe:").waitFor();
  await expect.poll(() => field.evaluate((shown) => shown.getBoundingClientRect().bottom)).toBeLessThan(400);
});

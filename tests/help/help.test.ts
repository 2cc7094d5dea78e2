/*
 * Covers the ways to get help: reporting an issue of an order, and chatting with support. The
 * first test sends a report, moves the platform's clock to bring the case to its end, and opens it
 * again from the help page; it closes with a notification setting that fails once. The second asks
 * a question in the browser, where the first attempt to send fails. Both compare what the page
 * shows with the store, above all that nothing was created twice.
 */
import { expect, it } from "vitest";
import { ConversationStatus } from "#sdk/gen/communications/v1/conversations_pb";
import { goTo, openDashboard, openInBrowser } from "../support";

it("reports an issue of an order from the help page and sees support look after it", async () => {
  const { page, platform } = await openDashboard({
    signedInAs: "karsten.bergmann@trovela.example",
    path: "/en/business/help",
  });
  await page.getByRole("region", { name: "Recent orders" }).getByRole("button").first().click();
  await page.getByRole("menuitem", { name: "Report an issue" }).click();

  const form = page.getByRole("dialog", { name: "Report an issue" });
  await form.getByText("Goods damaged").click();
  await form.getByRole("textbox").fill("One front has a scratch.");
  // The platform takes the report, and only its answer is lost.
  platform.faults.add({ path: "/orders.v1.OrderService/ReportOrderIssue", times: 1, drop: "after" });
  await form.getByRole("button", { name: "Send report" }).click();

  const sheet = page.getByRole("dialog", { name: "Support case" });
  await sheet.getByText("Submitted", { exact: true }).waitFor();
  await sheet.getByText("One front has a scratch.").waitFor();
  // The page never got an answer to its report, and yet there must be exactly one: recovering may
  // not file a second.
  expect(platform.store.orderIssues.list().filter(({ note }) => note === "One front has a scratch.")).toHaveLength(1);
  await sheet.getByRole("button", { name: "Email support" }).waitFor();
  // The case advances with the platform's clock. One minute brings the review and the agent, ten
  // more the solution, and the open sheet follows without a reload.
  platform.clock.advance(60_000);
  await sheet.getByText("Under review").waitFor();
  await sheet.getByText("Support agent assigned").waitFor();
  platform.clock.advance(10 * 60_000);
  await sheet.getByText("Resolved").waitFor();
  const chat = platform.store.conversations.list("trovela-ops")[0];
  expect(chat?.state).toBe(ConversationStatus.RESOLVED);
  // The latest notification of the user must be about the case, so he hears of it outside the
  // sheet too.
  const news = platform.store.notifications.list("user-karsten").at(-1);
  expect(news?.kind).toBe("order.issue_status_changed");

  await goTo(page, "/en/business/help");
  await page.getByRole("region", { name: "Support cases" }).getByText("One front has a scratch.").click();
  // The open case stands in the address, and closing the sheet takes it out again.
  await expect.poll(() => page.url()).toContain("case=");
  await sheet.waitFor();
  await page.keyboard.press("Escape");
  await expect.poll(() => page.url()).not.toContain("case=");

  // What cannot be saved is not shown as saved.
  await goTo(page, "/en/business/settings?section=notifications");
  const announcements = page.getByRole("switch", { name: "Announcements via Email" });
  await announcements.waitFor();
  const path = "/communications.v1.NotificationService/UpdateNotificationPreferences";
  platform.faults.add({ path, times: 1, status: 503 });
  await announcements.click();
  await page.getByText("Failed to update setting").waitFor();
  // The switch was on; the failed click has to leave it on, whatever it showed in between. The
  // next click goes through, as the fault is used up, and turns it off.
  await expect.poll(() => announcements.getAttribute("aria-checked")).toBe("true");
  await announcements.click();
  await page.getByText("Setting updated successfully").waitFor();
  expect(await announcements.getAttribute("aria-checked")).toBe("false");
});

it("asks support in the browser, keeps the question when it cannot be sent, and gets answers as they come", async () => {
  const { page, platform } = await openInBrowser({
    signedInAs: "karsten.bergmann@trovela.example",
    path: "/en/business/help",
  });
  await page.getByRole("button", { name: "Chat with support" }).click();
  const chat = page.getByRole("dialog", { name: "Support chat" });
  await chat.getByRole("button", { name: "Ask a question" }).click();
  const field = chat.getByRole("textbox", { name: "Message" });
  const path = "/communications.v1.ConversationService/StartSupportConversation";
  platform.faults.add({ path, times: 1, status: 503 });
  await field.fill("Can someone look at the damage?");
  await field.press("Enter");
  await chat.getByText("Not sent. Try again.").waitFor();
  expect(await field.inputValue()).toBe("Can someone look at the damage?");
  // The text is still in the field, so Enter alone sends it again.
  await field.press("Enter");

  await chat.getByText("Hello, this is Mila. I am looking into it.").waitFor();
  await chat.getByText("Support team").waitFor();
  // The failed attempt has left no conversation behind; the question exists once.
  expect(platform.store.conversations.list("trovela-ops")).toHaveLength(1);
  await page.keyboard.press("Escape");
  await page.getByRole("button", { name: /^Open support chat/ }).waitFor();
});

/*
 * Checks that text typed into a new invoice is not lost without a question, in the desktop window
 * and in a browser tab. The desktop test answers message boxes through the application's controls,
 * while the browser test records page dialogs and dismisses them.
 */
import { expect, it } from "vitest";
import { openDashboard, openInBrowser, signInInBrowser } from "../support";

it("asks before the window closes over something unsaved", async () => {
  const { application, page } = await openDashboard({
    signedInAs: "sabine.kessler@trovela.example",
    language: "de-DE",
    path: "/de/fleet/invoices/new",
  });
  const { chooseMenuItem, messageBoxes, answerMessageBox } = application.controls;
  const line = page.getByLabel("Beschreibung, Position 1");
  await line.click();
  await page.keyboard.type("Sonderfahrt");

  const question = { message: "Änderungen verwerfen?", buttons: ["Weiter bearbeiten", "Verwerfen"] };
  await chooseMenuItem("&Datei", "Beenden");
  await expect.poll(messageBoxes).toMatchObject([question]);
  // The number is an index into the question's buttons: 0 keeps editing, so the text must survive,
  // and 1 further down discards it.
  await answerMessageBox(0);
  expect(await line.inputValue()).toBe("Sonderfahrt");

  // The wait begins before the menu is used, or the close event could pass unheard.
  const closed = page.waitForEvent("close");
  await chooseMenuItem("Fenster", "Fenster schließen");
  await expect.poll(messageBoxes).toMatchObject([question]);
  await answerMessageBox(1);
  await closed;
});

it("lets a browser ask before its tab loads anew over something unsaved, but not where the page itself leads", async () => {
  const path = "/en/fleet/invoices/new";
  const { page, platform } = await openInBrowser({ signedInAs: "sabine.kessler@trovela.example", path });
  const signInPage = `${platform.origin}/en/login`;
  const questions: string[] = [];
  page.on("dialog", (dialog) => {
    questions.push(dialog.type());
    // Dismissing a beforeunload dialog cancels the reload, so the typed text must still be there.
    dialog.dismiss();
  });
  const line = page.getByLabel("Description, line 1");
  await line.click();
  await page.keyboard.type("Special trip");
  // Nobody hears whether a page that stays was to load anew.
  page.reload().catch(() => {});
  await expect.poll(() => questions).toEqual(["beforeunload"]);
  expect(await line.inputValue()).toBe("Special trip");
  await page.evaluate((address) => window.location.assign(address), signInPage);
  await page.waitForURL(signInPage);

  await page.goto(platform.origin + path);
  await line.click();
  await page.keyboard.type("Special trip");
  // The page of a user who is gone begins anew.
  const otherTab = await page.context().newPage();
  // Both tabs share the context's cookies, so signing in as somebody else in the second tab
  // changes the user beneath the first.
  await page.context().clearCookies();
  await otherTab.goto(signInPage);
  await signInInBrowser(otherTab, "karsten.bergmann@trovela.example");
  await line.waitFor({ state: "detached" });
  // The one question is from the reload; neither the page's own navigation nor the change of user
  // added another.
  expect(questions).toHaveLength(1);
});

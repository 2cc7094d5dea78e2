import { expect, it } from "vitest";
import { openDashboard } from "../support";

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
  await answerMessageBox(0);
  expect(await line.inputValue()).toBe("Sonderfahrt");

  const closed = page.waitForEvent("close");
  await chooseMenuItem("Fenster", "Fenster schließen");
  await expect.poll(messageBoxes).toMatchObject([question]);
  await answerMessageBox(1);
  await closed;
});

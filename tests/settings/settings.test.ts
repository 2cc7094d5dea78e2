/*
 * Changes a user's name, email, phone and language in one run, and a customer's photo in another.
 * Wrong input comes before right input in the same field, so the form must recover without being
 * opened again. Codes are taken from the emulated platform's outbox, and the results are compared
 * with its user records.
 */
import { expect, it } from "vitest";
import { choose, openDashboard, openInBrowser } from "../support";

it("changes a user's name, address and language", async () => {
  const { page, platform } = await openDashboard({
    signedInAs: "sabine.kessler@trovela.example",
    path: "/en/fleet/settings",
  });
  const user = () => platform.accounts.user.find(({ id }) => id === "user-sabine");

  const lastName = page.getByRole("textbox", { name: "Last name" });
  // A space alone counts as no name. The store is read afterwards to show that the refused value
  // was not saved.
  await lastName.fill(" ");
  await lastName.press("Enter");
  await page.getByText("Enter your first and last name.").waitFor();
  expect(user()).toMatchObject({ lastName: "Kessler" });
  // Two spaces inside and one at the end: both the stored name and the field must come out with
  // single spaces and none at the end.
  await lastName.fill("Kessler  Brandt ");
  await lastName.press("Enter");
  // The message about the empty name gives nothing to wait for here, so the record is asked
  // repeatedly until the full name has followed the new last name.
  await expect.poll(user).toMatchObject({ name: "Sabine Kessler Brandt" });
  await expect.poll(() => lastName.inputValue()).toBe("Kessler Brandt");

  await page
    .getByRole("row", { name: /^Email and password/ })
    .getByRole("button", { name: "Change", exact: true })
    .press("Enter");
  const dialog = page.getByRole("dialog", { name: "Change email" });
  const address = dialog.getByLabel("New email");
  // The leading space and the capitals are no difference: this must be recognised as the address
  // already in use.
  await address.fill(" Sabine.Kessler@Trovela.example");
  await address.press("Enter");
  await dialog.getByText("This is already your email address.").waitFor();
  await address.fill("sabine@kessler.example");
  await address.press("Enter");
  const code = dialog.getByLabel("Verification code");
  await code.fill("000000");
  await code.press("Enter");
  // A wrong code must leave the dialog open with its field usable, as the right one goes into the
  // same field.
  await dialog.getByRole("alert").waitFor();
  // Takes the newest message to the new address. If none was sent, the empty text fails at the
  // following steps rather than here.
  const sent = platform.outbox.findLast(({ to }) => to === "sabine@kessler.example");
  await code.fill(sent?.text ?? "");
  await code.press("Enter");
  await page.getByRole("row", { name: /sabine@kessler\.example/ }).waitFor();
  expect(user()).toMatchObject({ email: "sabine@kessler.example" });

  // The service wants to know that a person asks before it sends a code to this number.
  const newNumber = "+4915012345678";
  const codes = () => platform.outbox.filter(({ to }) => to === newNumber);
  await page
    .getByRole("row", { name: /^Phone number/ })
    .getByRole("button", { name: "Change", exact: true })
    .press("Enter");
  const phoneDialog = page.getByRole("dialog", { name: "Change phone number" });
  await phoneDialog.getByLabel("New phone number").fill(newNumber);
  await phoneDialog.getByRole("button", { name: "Send code" }).click();
  // The check sits in a frame of its own, which locators of the page do not reach into.
  const check = page.frameLocator("iframe[title='Security check']");
  await check.getByRole("button", { name: "I am a person" }).click();
  // Filling waits for the field to appear, so by the next line the code has been asked for. This
  // entry is never confirmed; it is replaced by the code that was sent.
  await phoneDialog.getByLabel("Verification code").fill("000000");
  expect(codes()).toHaveLength(1);
  await phoneDialog.getByLabel("Verification code").fill(codes()[0]?.text ?? "");
  await phoneDialog.getByRole("button", { name: "Confirm and change" }).click();
  await expect.poll(user).toMatchObject({ phoneNumber: newNumber });
  await phoneDialog.waitFor({ state: "detached" });

  await page.getByRole("button", { name: "Location & language" }).press("Enter");
  await choose(page.getByRole("combobox", { name: "Language" }), "Deutsch", "keyboard");
  // The German heading shows that the page itself has changed its language, and the record below
  // that the choice was kept.
  await page.getByRole("heading", { name: "Standort & Sprache" }).waitFor();
  expect(user()).toMatchObject({ locale: "de" });
});

/** A tall picture, ten points by twenty. */
const PICTURE = Buffer.from(
  "iVBORw0KGgoAAAANSUhEUgAAAAoAAAAUCAIAAAA7jDsBAAAAFUlEQVR42mMwSJiABzGMSo9KU0saAD1c4QGMDNohAAAAAElFTkSuQmCC",
  "base64",
);

it("takes a customer's photo from a file", async () => {
  const { page, platform } = await openInBrowser({
    signedInAs: "jana.hoffmann@trovela.example",
    path: "/en/settings",
  });
  const change = page.getByRole("button", { name: "Change photo" });
  await change.waitFor();
  const file = page.locator("input[type=file]");
  // The bytes are the same PNG both times, so the refusal can only come from the name or the
  // stated type, not from the content.
  await file.setInputFiles({ name: "me.heic", mimeType: "image/heic", buffer: PICTURE });
  await page.getByText("Please choose a JPG, PNG, WebP, or GIF image.").waitFor();
  await file.setInputFiles({ name: "me.png", mimeType: "image/png", buffer: PICTURE });
  // First the chosen file itself is shown, then what the platform has made of it.
  const photo = page.getByRole("img", { name: "Profile photo" });
  // The start of the address matters: a local blob address contains http further in and must not
  // pass for the platform's picture.
  await expect.poll(() => photo.getAttribute("src")).toMatch(/^http/);
  expect(await photo.getAttribute("src")).toBe(platform.accounts.user.find(({ id }) => id === "user-jana")?.image);
  // The file is 10 by 20, so a square of 1024 shows that the stored picture was made anew and is
  // not the file as chosen.
  expect(await photo.evaluate((image: HTMLImageElement) => [image.naturalWidth, image.naturalHeight])).toEqual([
    1024, 1024,
  ]);
});

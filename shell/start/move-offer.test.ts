/*
 * Checks when the question about moving the application appears and what each answer leads to.
 * Every test takes a fake application and message box from openApplication, together with a
 * preferences store on a fresh temporary folder. The offer it returns passes the same objects on
 * each call, so a refusal that was stored in one call is met by the next. The defaults describe
 * the case in which the question does appear: macOS, packaged, outside the folder.
 */
import { join } from "node:path";
import { expect, it, vi } from "vitest";
import { openPreferencesStore } from "#shell/preferences";
import { createTemporaryFolder } from "#shell/testing";
import { HOST_TEXTS } from "#shell/texts";
import { offerMoveToApplications } from "./move-offer";

function openApplication({ isPackaged = true, isInFolder = false, platform = "darwin" as NodeJS.Platform } = {}) {
  const preferences = openPreferencesStore(join(createTemporaryFolder(), "preferences.json"));
  const app = {
    name: "Trovela Dashboard",
    isPackaged,
    isInApplicationsFolder: () => isInFolder,
    moveToApplicationsFolder: vi.fn(() => true),
  };
  // Answer 0 is the button that moves, so a test that sets no other answer agrees.
  const dialog = { showMessageBox: vi.fn(async () => ({ response: 0, checkboxChecked: false })) };
  const offer = () => offerMoveToApplications({ app, dialog, platform, preferences, texts: HOST_TEXTS.en });
  return { app, dialog, offer };
}

it.each([
  { name: "Linux", options: { platform: "linux" as const } },
  { name: "a source tree", options: { isPackaged: false } },
  { name: "the Applications folder", options: { isInFolder: true } },
])("offers nothing in $name", async ({ options }) => {
  const { dialog, offer } = openApplication(options);
  expect(await offer()).toBe(false);
  expect(dialog.showMessageBox).not.toHaveBeenCalled();
});

it("asks again until the user wants no more questions", async () => {
  const { app, dialog, offer } = openApplication();
  dialog.showMessageBox.mockResolvedValueOnce({ response: 1, checkboxChecked: false });
  expect(await offer()).toBe(false);
  expect(await offer()).toBe(true);
  expect(app.moveToApplicationsFolder).toHaveBeenCalledOnce();
  // The ticked box stores the refusal: the first of the next two calls shows the third box, the
  // second returns before showing one.
  dialog.showMessageBox.mockResolvedValueOnce({ response: 1, checkboxChecked: true });
  expect([await offer(), await offer()]).toEqual([false, false]);
  expect(dialog.showMessageBox).toHaveBeenCalledTimes(3);
});

it("starts from where it is when the move fails", async () => {
  const { app, offer } = openApplication();
  const log = vi.spyOn(console, "error").mockImplementation(() => undefined);
  app.moveToApplicationsFolder.mockImplementation(() => {
    throw new Error("Read-only");
  });
  // The exception must not reach the caller, so the offer resolves to false here instead of
  // rejecting.
  expect(await offer()).toBe(false);
  expect(log).toHaveBeenCalledWith("Moving Trovela Dashboard to the Applications folder failed");
  log.mockRestore();
});

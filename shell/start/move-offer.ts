/*
 * Decides whether to ask about a move to the Applications folder, asks, and acts on the answer.
 * Everything that rules the question out is checked before the box opens. A failed move gives
 * false just as a refusal does, so the caller has only one case to tell apart.
 */
import type { App, Dialog } from "electron";
import type { PreferencesStore } from "#shell/preferences";
import { fillTemplate, type HostTexts } from "#shell/texts";

type MoveOfferOptions = {
  app: Pick<App, "isInApplicationsFolder" | "isPackaged" | "moveToApplicationsFolder" | "name">;
  dialog: Pick<Dialog, "showMessageBox">;
  platform: NodeJS.Platform;
  preferences: PreferencesStore;
  texts: HostTexts;
};

/** Offers, on macOS, to move to where updates work. True when the application moves and starts again from there. */
export async function offerMoveToApplications({
  app,
  dialog,
  platform,
  preferences,
  texts,
}: MoveOfferOptions): Promise<boolean> {
  // This check has to come first, because Electron has isInApplicationsFolder on macOS only.
  if (platform !== "darwin" || !app.isPackaged) return false;
  if (preferences.get().moveToApplicationsDeclined || app.isInApplicationsFolder()) return false;
  const { response, checkboxChecked } = await dialog.showMessageBox({
    type: "question",
    message: texts.moveToApplicationsMessage,
    detail: fillTemplate(texts.moveToApplicationsDetail, { appName: app.name }),
    buttons: [texts.moveToApplicationsMove, texts.moveToApplicationsLater],
    defaultId: 0,
    cancelId: 1,
    checkboxLabel: texts.doNotAskAgain,
  });
  // Closing the box without a button gives cancelId, 1, and counts as "later". A ticked checkbox
  // is stored only together with a refusal.
  if (response !== 0) {
    if (checkboxChecked) preferences.update({ moveToApplicationsDeclined: true });
    return false;
  }
  try {
    return app.moveToApplicationsFolder();
  } catch {
    console.error("Moving Trovela Dashboard to the Applications folder failed");
    return false;
  }
}

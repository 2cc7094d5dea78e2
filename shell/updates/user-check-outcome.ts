/*
 * Turns the result of a check that the user asked for into message box options, leaving it to the
 * caller to show them. Only a failure is a warning; the other outcomes are plain information.
 */
import type { MessageBoxOptions } from "electron";
import type { UpdateStatus } from "#sdk/bridge";
import { fillTemplate, type HostTexts } from "#shell/texts";
import type { UserCheckOutcome } from "./update-controller";

/** What a user who asked for updates is told. */
export function describeUserCheckOutcome(
  outcome: UserCheckOutcome,
  { currentVersion }: UpdateStatus,
  texts: HostTexts,
  appName: string,
): MessageBoxOptions {
  // There is no default case, so under strict type checking a new outcome without a text here does
  // not compile.
  switch (outcome) {
    case "downloading":
      return {
        type: "info",
        message: texts.updateDownloadingMessage,
        detail: fillTemplate(texts.updateDownloadingDetail, { appName }),
      };
    case "failed":
      return { type: "warning", message: texts.updateCheckFailedMessage, detail: texts.updateCheckFailedDetail };
    case "up-to-date":
      return {
        type: "info",
        message: texts.upToDateMessage,
        detail: fillTemplate(texts.upToDateDetail, { appName, version: currentVersion }),
      };
  }
}

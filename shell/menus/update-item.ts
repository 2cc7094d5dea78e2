/*
 * Maps the update's phase to one menu item, with a click function only where the user can act. The
 * item does not follow later changes, so each new phase needs a new item.
 */
import type { MenuItemConstructorOptions } from "electron";
import type { UpdateStatus } from "#sdk/bridge";
import type { HostTexts } from "#shell/texts";

type UpdateItemInput = {
  texts: HostTexts;
  status: UpdateStatus;
  supported: boolean;
  check: () => void;
  install: () => void;
};

/** The menu's line on updates: what is going on, or what the user can do. */
export function buildUpdateMenuItem({
  texts,
  status,
  supported,
  check,
  install,
}: UpdateItemInput): MenuItemConstructorOptions {
  switch (status.phase) {
    case "ready":
      return { label: texts.restartToUpdate, enabled: true, click: install };
    case "checking":
      return { label: texts.checkingForUpdates, enabled: false };
    case "downloading":
      return { label: texts.downloadingUpdate, enabled: false };
    default:
      // A failed update ends up here too, so the user can try again. Without support the item
      // stays visible but disabled.
      return { label: texts.checkForUpdates, enabled: supported, click: check };
  }
}

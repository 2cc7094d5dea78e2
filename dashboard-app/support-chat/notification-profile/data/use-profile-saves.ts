/*
 * Shows a changed profile in the query cache at once and saves the changes behind it, one by one.
 * save notes the form before the change, writes the new one to the cache and appends saveNow to a
 * chain of promises. saveNow lays the change over a fresh read before sending it. Success puts the
 * answer into the cache; failure reads the query again.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useRef, useState } from "react";
import { useChange } from "#app/runtime/changes";
import { hasChanges, laidOver } from "#app/runtime/records";
import { notificationProfileQuery } from "#app/support-chat/shipment-notifications";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { type NotificationProfileForm, toNotificationProfile, toNotificationProfileForm } from "../rules/profile-form";
import { shipmentNotificationErrorCode, shipmentNotificationErrorMessage } from "../rules/profile-refusal";
import { type StoredProfile, shipmentNotificationClient } from "./shipment-notification-client";

type ProfileChange = { before: NotificationProfileForm; form: NotificationProfileForm };

/** The profile as it is stored, and as the change leaves it. What a colleague has saved meanwhile stays. */
async function withChange({ before, form }: ProfileChange) {
  const stored = await shipmentNotificationClient.read("");
  const now = toNotificationProfileForm(stored.profile);
  return { stored, now, next: laidOver(before, form, now) };
}

/** An organization's profile, of which every change is saved at once, one after the other. */
export function useProfileSaves(organizationId: string) {
  const t = useTranslations("shipmentNotifications");
  const queryClient = useQueryClient();
  const query = useQuery({ ...notificationProfileQuery(organizationId), enabled: organizationId !== "" });
  const { queryKey } = notificationProfileQuery(organizationId);
  const [isPhoneRefused, setPhoneRefused] = useState(false);
  // End of the chain. saveNow handles a failed update itself, so the saves behind it still get
  // their turn.
  const lastSave = useRef<Promise<void>>(Promise.resolve());
  // Counts the running save too, so a value above 1 means that another one waits behind it.
  const waiting = useRef(0);
  /** Rises with each failure: changes that were made on top of the failed one go with it. */
  const failures = useRef(0);

  const { mutateAsync: update } = useChange({
    async send(change: ProfileChange) {
      const { stored, next } = await withChange(change);
      return shipmentNotificationClient.update("", next, stored.version);
    },
    async ifUnanswered(change) {
      // When no answer came, the profile is read again. If laying the change over it alters
      // nothing, the change has arrived and the stored profile serves as the answer.
      const { stored, now, next } = await withChange(change);
      return hasChanges(now, next) ? undefined : stored;
    },
  });

  const read = () => queryClient.getQueryData<StoredProfile>(queryKey);
  const write = (fields: Partial<StoredProfile>) =>
    queryClient.setQueryData<StoredProfile>(queryKey, (stored) => stored && { ...stored, ...fields });

  async function saveNow(change: ProfileChange, canUndo: boolean, basis: number): Promise<void> {
    try {
      // Dropped because an earlier change failed after this one was queued: 0 noted then, 1 now.
      // The finally block still lowers the count.
      if (basis !== failures.current) return;
      const saved = await update(change);
      // What was changed meanwhile stays on the screen until its own turn.
      write(waiting.current > 1 ? { version: saved.version } : saved);
      setPhoneRefused(false);
      toast.success(
        t("saved"),
        canUndo ? { actionProps: { children: t("undo"), onClick: () => undo(change) } } : undefined,
      );
    } catch (error) {
      failures.current += 1;
      const code = shipmentNotificationErrorCode(error);
      if (code === "invalid_whatsapp_phone") setPhoneRefused(true);
      toast.error(t(`error.${shipmentNotificationErrorMessage(code)}`));
      await queryClient.invalidateQueries({ queryKey });
    } finally {
      waiting.current -= 1;
    }
  }

  function save(form: NotificationProfileForm, { canUndo = true } = {}): void {
    // Has to be read before write replaces the cached profile, or before and form would be equal
    // and no change would be left to send.
    const before = toNotificationProfileForm(read()?.profile);
    waiting.current += 1;
    // A read still under way could otherwise put the older profile back over the change just
    // shown.
    queryClient.cancelQueries({ queryKey });
    write({ profile: toNotificationProfile(form) });
    const basis = failures.current;
    lastSave.current = lastSave.current.then(() => saveNow({ before, form }, canUndo, basis));
  }

  // With form and before swapped, laidOver takes back this change alone and keeps later ones. The
  // undo is itself a queued save, without an undo of its own.
  const undo = ({ before, form }: ProfileChange) =>
    save(laidOver(form, before, toNotificationProfileForm(read()?.profile)), { canUndo: false });

  return { ...query, form: query.data && toNotificationProfileForm(query.data.profile), save, isPhoneRefused };
}

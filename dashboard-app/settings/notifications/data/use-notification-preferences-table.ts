/*
 * Loads a user's notification preferences and saves changes to them one at a time. Each change
 * waits for the one before, is shown in the query cache at once, and is then sent as the steps
 * that the rules plan for it. A failed step puts the earlier snapshot back and has it read anew.
 * Cells with a change under way are listed in pendingCellIds until their save has ended.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useRef, useState } from "react";
import { useOnboardingStatus, useSession } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import {
  loadNotificationPreferences,
  type NotificationPreferencesSnapshot,
  updateMarketingConsent,
  updateNotificationPreference,
} from "#app/session/notification-preferences";
import {
  isStepDone,
  type PreferenceChange,
  type PreferenceStep,
  planPreferenceChange,
  withPreferenceChange,
} from "../rules/preference-change";

export const cellIdOf = ({ key, channel }: Pick<PreferenceChange, "key" | "channel">) => `${key}:${channel}`;

/** What the user wants to hear of, and the way to change it: one change after the other, in the order of the clicks. */
export function useNotificationPreferencesTable() {
  const queryClient = useQueryClient();
  const organizationId = useOnboardingStatus().data?.activeOrganizationId ?? "";
  const userId = useSession().data?.user.id ?? "";
  const scope = { organizationId, userId };
  // Both ids are empty strings until their queries have answered; the preferences aren't loaded
  // before both are there.
  const hasUser = organizationId !== "" && userId !== "";
  const queryKey = ["communications", "notification-preferences", organizationId, userId];
  const [pendingCellIds, setPending] = useState<ReadonlySet<string>>(new Set());
  // The end of the queue. A ref keeps it across renders and gives two clicks within one render the
  // same up-to-date promise, which state would not.
  const lastSave = useRef<Promise<void>>(Promise.resolve());
  const query = useQuery({
    queryKey,
    queryFn: ({ signal }) => loadNotificationPreferences(scope, signal),
    enabled: hasUser,
    meta: { silent: true },
  });

  const { mutateAsync: take } = useChange({
    send: ({ change, step }: { change: PreferenceChange; step: PreferenceStep }) =>
      step.kind === "preference"
        ? updateNotificationPreference(scope, change)
        : updateMarketingConsent(scope, { category: step.category, optedIn: step.optedIn }),
    // False becomes undefined, so only a step found done in a fresh read gives a result.
    ifUnanswered: async ({ change, step }) =>
      isStepDone(await loadNotificationPreferences(scope), change, step) || undefined,
  });

  // Must run inside the queue: its snapshot has to hold the outcome of the changes before it, or a
  // rollback would undo them.
  async function save(change: PreferenceChange): Promise<void> {
    // A read still under way could otherwise land later and overwrite the change shown below with
    // older values.
    await queryClient.cancelQueries({ queryKey });
    const before = queryClient.getQueryData<NotificationPreferencesSnapshot>(queryKey);
    if (!before) throw new Error("Notification preferences are not loaded");
    const show = (snapshot: NotificationPreferencesSnapshot) => queryClient.setQueryData(queryKey, snapshot);
    // Shown before anything is sent. The plan below is still made from the old snapshot, as the
    // new one would already count the consent as given.
    show(withPreferenceChange(before, change));
    try {
      // One step after the other, in the plan's order; a failure leaves the remaining steps
      // unsent.
      for (const step of planPreferenceChange(before, change)) await take({ change, step });
    } catch (error) {
      show(before);
      // A first step may have been done already.
      queryClient.invalidateQueries({ queryKey });
      throw error;
    }
  }

  async function setChannelEnabled(change: PreferenceChange): Promise<void> {
    const cellId = cellIdOf(change);
    setPending((cells) => new Set(cells).add(cellId));
    // Reads the queue's end and replaces it below without an await in between, so no second click
    // can slip in and run side by side.
    const saved = lastSave.current.then(() => save(change));
    // The queue goes on with a promise that never rejects, so a failed save doesn't block the next
    // one. The caller still gets the error from the other promise. Being the newest entry also
    // tells whether this was the last change: with two clicks queued, only the second reads anew.
    const settled = saved.catch(() => {});
    lastSave.current = settled;
    try {
      await saved;
      // The platform may have settled more than was asked for.
      if (lastSave.current === settled) queryClient.invalidateQueries({ queryKey });
    } finally {
      setPending((cells) => new Set([...cells].filter((id) => id !== cellId)));
    }
  }

  return { ...query, hasUser, scope, pendingCellIds, setChannelEnabled };
}

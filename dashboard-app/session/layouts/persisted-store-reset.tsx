import { useEffect, useRef } from "react";
import { getDashboardRuntimeConfig, useSession } from "#app/runtime";
import { clearOrderStores } from "../sign-in/clear-order-stores";

/** Forgets orders that somebody else has begun on this computer. */
export function PersistedStoreReset() {
  const { data, error, isPending } = useSession();
  const userId = data?.user.id ?? "";
  // As long as nobody knows who is signed in, the drafts may be the user's own.
  const isKnown = !isPending && !error;
  const clearedFor = useRef<string>(undefined);

  useEffect(() => {
    if (!isKnown || clearedFor.current === userId) return;
    let isCurrent = true;
    clearOrderStores({ keepUserIds: [userId] })
      .then(() => {
        if (isCurrent) clearedFor.current = userId;
      })
      .catch((problem) => {
        if (getDashboardRuntimeConfig().mode === "production") return;
        console.warn("Failed to clear persisted stores on user change", problem);
      });
    return () => {
      isCurrent = false;
    };
  }, [isKnown, userId]);
  return null;
}

import { useQueryClient } from "@tanstack/react-query";
import { WifiOff } from "lucide-react";
import { useEffect, useState, useSyncExternalStore } from "react";
import { createGatewayConfig, type GatewayStateStore, getGatewayStateStore } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";

/** Shorter losses, as when a page has just loaded or the session changes, mend themselves. */
const GONE_AFTER_MS = 30_000;

/** Says that nothing on the screen changes by itself any more. All that is there stays readable. */
export function LiveUpdatesNotice() {
  const t = useTranslations("gatewayConnection");
  const queryClient = useQueryClient();
  const [store, setStore] = useState(() => getGatewayStateStore(createGatewayConfig()));
  if (!useLiveUpdatesGone(store)) return null;

  function refresh() {
    setStore(getGatewayStateStore(createGatewayConfig()));
    queryClient.invalidateQueries();
  }

  return (
    <button
      type="button"
      onClick={refresh}
      title={t("refreshHint")}
      className={cn(
        "flex h-8 max-w-44 cursor-pointer items-center gap-1.5 rounded-md border border-amber-border bg-amber-bg px-3",
        "font-semibold text-amber-text text-xs outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue",
      )}
    >
      <WifiOff aria-hidden="true" className="size-3.5 shrink-0" />
      <span role="status" className="sr-only xl:not-sr-only xl:truncate">
        {t("offline")}
      </span>
    </button>
  );
}

function useLiveUpdatesGone(store: GatewayStateStore): boolean {
  const { connectionState } = useSyncExternalStore(store.subscribe, store.getSnapshot);
  const isOpen = connectionState === "open";
  const [isGone, setIsGone] = useState(false);
  // Once shown it stays through further attempts, until one succeeds.
  useEffect(() => {
    if (isOpen) return;
    const timer = setTimeout(() => setIsGone(true), GONE_AFTER_MS);
    return () => {
      clearTimeout(timer);
      setIsGone(false);
    };
  }, [isOpen]);
  return isGone;
}

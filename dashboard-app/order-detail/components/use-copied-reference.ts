/*
 * Writes a formatted order reference to the clipboard, reports the result as a toast, and keeps
 * the order's id as a mark until a timer takes it away.
 */
import { useCallback, useEffect, useState } from "react";
import { formatOrderReference } from "#app/orders";
import { useDashboardPlatform } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";

const MARK_MS = 1200;

/** Copies the reference of an order. Its mark stays for a moment, and moves when another one is copied. */
export function useCopiedReference() {
  const { clipboard } = useDashboardPlatform();
  const t = useTranslations("orderSheet.orderId");
  // Held in an object so that copying the same order twice is still a change of state. Copied at 0
  // and at 800 ms, the mark goes at 2000 ms, not at 1200, because the effect clears the first
  // timer.
  const [copied, setCopied] = useState<{ orderId: string }>();

  useEffect(() => {
    if (!copied) return;
    const timer = setTimeout(() => setCopied(undefined), MARK_MS);
    return () => clearTimeout(timer);
  }, [copied]);

  const copy = useCallback(
    async (orderId: string) => {
      try {
        await clipboard.writeText(formatOrderReference(orderId));
        // Set after the write has succeeded; a failed copy leaves an earlier mark alone.
        setCopied({ orderId });
        toast.success(t("copied"));
      } catch {
        toast.error(t("copyFailed"));
      }
    },
    [clipboard, t],
  );
  return { copiedId: copied?.orderId, copy };
}

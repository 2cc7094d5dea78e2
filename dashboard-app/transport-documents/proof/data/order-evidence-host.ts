import { createContext, useContext, useMemo } from "react";
import { useOptionalDashboardPlatform } from "#app/runtime";
import { browserPodDrafts } from "./browser-drafts";
import type { PodDraftStore } from "./pod-draft-store";

export type OrderEvidenceHost = {
  presignedFileTransfers: boolean;
  /** Where begun proofs are kept; the desktop keeps none. */
  drafts?: PodDraftStore | undefined;
};

/** Lets a screen that stands outside the dashboard say what is possible there. */
export const OrderEvidenceHostContext = createContext<OrderEvidenceHost | null>(null);

/** What the surroundings offer to whoever hands in or looks at proof. */
export function useOrderEvidenceHost(): OrderEvidenceHost {
  const given = useContext(OrderEvidenceHostContext);
  const platform = useOptionalDashboardPlatform();
  const host = useMemo(
    () =>
      given ??
      (platform && {
        presignedFileTransfers: platform.capabilities.presignedFileTransfers,
        drafts: platform.surface === "web" ? browserPodDrafts : undefined,
      }),
    [given, platform],
  );
  if (!host) throw new Error("Order evidence host is missing");
  return host;
}

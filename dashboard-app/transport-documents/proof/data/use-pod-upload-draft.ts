/*
 * Ties the upload draft of one link to React state. An effect builds a keeper around the host's
 * draft store, starts its load, and copies each report of the keeper into the state, together with
 * the keeper itself. The state is undefined until the first report, and stays so without a link.
 */
import { useEffect, useState } from "react";
import { sha256Hex } from "#app/runtime";
import { useOrderEvidenceHost } from "./order-evidence-host";
import { createPodDraftKeeper, type PodDraftKeeper, type PodDraftStatus } from "./pod-draft-keeper";
import { freshPodUploadDraft, type PodUploadDraft, podDraftBasis } from "./upload-draft";
import type { ProofOfDeliveryUploadLink } from "./upload-links";

type DraftState = { draft: PodUploadDraft; status: PodDraftStatus; ready: boolean; keeper: PodDraftKeeper };

/** What is entered for the stop of a link. `scope` keeps the drafts of different people on one device apart. */
export function usePodUploadDraft(link: ProofOfDeliveryUploadLink | undefined, scope: string): DraftState | undefined {
  const { drafts: store } = useOrderEvidenceHost();
  const [state, setState] = useState<DraftState>();

  useEffect(() => {
    if (!link) return;
    // A report can arrive after the cleanup has run. This flag stops it there, so a former keeper
    // cannot overwrite the draft of the current one.
    let isShown = true;
    const fresh = freshPodUploadDraft(link);
    const keeper = createPodDraftKeeper({
      store,
      fresh,
      basis: podDraftBasis(link),
      lines: link.orderContext?.shipment?.lines ?? [],
      expiresAt: Date.parse(link.expiresAt),
      key: () => podDraftKey(link, scope),
      onChange: (next) => isShown && setState({ ...next, keeper }),
    });
    keeper.load();
    return () => {
      isShown = false;
    };
  }, [link, scope, store]);
  return state;
}

/**
 * Built from the person's scope and the stop, not from the link's expiry: another link to the same
 * stop and address finds the same draft, while a changed address starts another.
 */
async function podDraftKey(link: ProofOfDeliveryUploadLink, scope: string): Promise<string> {
  const { orderId, checkpoint, waypointIndex, waypointId, orderContext } = link;
  const address = orderContext?.targetWaypoint?.address ?? "";
  const stop = [orderId, checkpoint, waypointIndex, waypointId, address].join(":");
  return `pod-upload.${await sha256Hex(new Blob([JSON.stringify([scope, stop])]))}`;
}

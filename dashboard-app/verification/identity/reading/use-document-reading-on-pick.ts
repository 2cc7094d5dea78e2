/*
 * Runs one document reading per pick and exposes its progress to a form. The ref holds the
 * controller of the current run and decides whose answer still counts, while the state holds what
 * is shown, tagged with the organization it was started for. A new pick, a clear, a change of
 * organization and an unmount all go through the same reset, which aborts the run before.
 */
import { useCallback, useEffect, useRef, useState } from "react";
import {
  type DocumentReadingResult,
  readVerificationDocumentFields,
  type VerificationDocumentToRead,
} from "./read-verification-document-fields";
import type { VerificationDocumentReading } from "./verification-document-reading";

type PickedDocument = Pick<VerificationDocumentToRead, "file" | "kind" | "typed"> & {
  /** Called when there is something to show or to take over. */
  onResult?: (result: DocumentReadingResult) => void;
};

type PickReading = {
  organizationId: string;
  pending: boolean;
  reading: VerificationDocumentReading | null;
  prefilled: boolean;
};

/** Reads a document the moment somebody picks it. Only the latest pick counts. */
export function useDocumentReadingOnPick(organizationId: string | null | undefined) {
  const [state, setState] = useState<PickReading | null>(null);
  const running = useRef<AbortController | null>(null);

  const clear = useCallback(() => {
    running.current?.abort();
    running.current = null;
    setState(null);
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a reading belongs to one organization.
  useEffect(() => clear, [organizationId, clear]);

  const read = useCallback(
    async ({ onResult, ...document }: PickedDocument) => {
      clear();
      if (!organizationId) return;
      const controller = new AbortController();
      running.current = controller;
      setState({ organizationId, pending: true, reading: null, prefilled: false });
      const result = await readVerificationDocumentFields({ ...document, organizationId, signal: controller.signal });
      // After a reset or a newer pick the ref holds null or another controller. A late answer then
      // neither overwrites the state nor reaches onResult, even if the abort came too late to stop
      // it.
      if (running.current !== controller) return;
      setState({ organizationId, pending: false, reading: result?.reading ?? null, prefilled: false });
      if (result) onResult?.(result);
    },
    [organizationId, clear],
  );

  /** Tells that the form took something over. */
  const markPrefilled = useCallback(() => setState((current) => current && { ...current, prefilled: true }), []);

  // On the first render after a switch of organization the effect has not cleared the state yet,
  // so the tag keeps the old reading hidden.
  const own = state?.organizationId === organizationId ? state : null;
  return {
    read,
    clear,
    markPrefilled,
    pending: own?.pending ?? false,
    reading: own?.reading ?? null,
    prefilled: own?.prefilled ?? false,
  };
}

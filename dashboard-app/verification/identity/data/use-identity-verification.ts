/*
 * Keeps one person's or company's identity check in React state and starts it on this device. An
 * effect opens a flow for the current client, scope, subject and language, and reads the record
 * through it. The flow object in a ref doubles as the mark of what is current: an answer is
 * dropped when the ref has moved on. While a result is outstanding, a timer repeats the reading.
 */
import { useCallback, useEffect, useEffectEvent, useRef, useState } from "react";
import { IdentityVerificationStatus as Status } from "#sdk/gen/payments/v1/identity_verification_pb";
import { type VerificationIssue, verificationIssueOf } from "../rules/verification-error";
import { type IdentityVerificationSnapshot, submittedVerificationView } from "../rules/verification-snapshot";
import type { IdentityVerificationClient } from "./identity-verification-client";
import {
  type IdentityVerificationFlow,
  runIdentityVerification,
  type VerificationCapture,
  type VerificationScope,
  type VerificationTarget,
} from "./run-identity-verification";
import { useResultTimer } from "./use-result-timer";

type IdentityVerificationInput = {
  client: IdentityVerificationClient | null;
  scope: Partial<VerificationScope> | undefined;
  subject: VerificationTarget;
  /** The language of the notice. */
  locale: string;
  capture: VerificationCapture;
};

/**
 * `snapshot` and `submitted` carry the same names as the result of `acknowledgeAndCapture`, which
 * is merged in directly.
 */
type Held = {
  /** Undefined until it is read; null when no check is asked for. */
  snapshot: IdentityVerificationSnapshot | null | undefined;
  /** A check was handed in, and its result is outstanding. */
  submitted: boolean;
  busy: boolean;
  error: VerificationIssue | null;
};

const NOTHING: Held = { snapshot: undefined, submitted: false, busy: false, error: null };

/** The identity check of one person or company: where it stands, and the way to start it on this device. */
export function useIdentityVerification({ client, scope, subject, locale, capture }: IdentityVerificationInput) {
  const { organizationId, userId } = scope ?? {};
  // Taken apart so that a new `subject` object with equal values doesn't open the check again.
  const { purpose, personId } = subject;
  const [held, setHeld] = useState(NOTHING);
  const flow = useRef<IdentityVerificationFlow | null>(null);
  // Holds the flow and not a flag, so a start left over from an earlier subject can't block the
  // present one.
  const starting = useRef<IdentityVerificationFlow | null>(null);
  const latestCapture = useRef(capture);
  useEffect(() => {
    latestCapture.current = capture;
  });

  const refresh = useCallback(async () => {
    const asked = flow.current;
    if (!asked) return;
    // A failure yields no `snapshot` key, so merging it keeps the last record on display.
    const change = await asked.read().then(
      (snapshot) => ({ snapshot, error: null }),
      (error: unknown) => ({ error: verificationIssueOf(error) }),
    );
    // Another check was opened, or the page has gone, while this one was being read.
    if (flow.current !== asked) return;
    setHeld((current) => {
      const next = { ...current, ...change };
      // Whoever could not ask knows no more than before.
      const isDecided = change.error === null && next.snapshot?.state.status !== Status.PENDING;
      // With PENDING the mark stays; with PROVIDER_APPROVED, or with no check asked for, it is
      // removed.
      return isDecided ? { ...next, submitted: false } : next;
    });
  }, []);

  // Reads the values of the latest render; the effect below decides when they call for a new flow.
  const open = useEffectEvent((signal: AbortSignal) =>
    client && organizationId && userId
      ? runIdentityVerification({
          client,
          scope: { organizationId, userId },
          subject: { purpose, personId },
          locale,
          signal,
          isCurrent: () => !signal.aborted,
          capture: (session, ending) => latestCapture.current(session, ending),
        })
      : null,
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of these is another check.
  useEffect(() => {
    const controller = new AbortController();
    // Clears the previous check first, and sets the flow before `refresh`, which does nothing
    // without one.
    setHeld(NOTHING);
    flow.current = open(controller.signal);
    refresh();
    return () => {
      // Emptied before the abort, so whatever the abort sets off already finds its flow outdated.
      flow.current = null;
      controller.abort();
    };
  }, [client, organizationId, userId, purpose, personId, locale, refresh]);

  useResultTimer({
    isOutstanding: held.submitted || held.snapshot?.state.status === Status.CREATING,
    onRead: refresh,
    // Ends the waiting but keeps the last record that was read.
    onGiveUp: () => setHeld((current) => ({ ...current, submitted: false })),
  });

  const start = async () => {
    const started = flow.current;
    const { snapshot } = held;
    // Also covers a record not read yet and a subject that needs no check, as both leave nothing
    // to acknowledge.
    if (!started || !snapshot || starting.current === started) return;
    starting.current = started;
    const change = (changed: Partial<Held>) => {
      // Once another flow is open, this start may no longer touch the state.
      if (flow.current === started) setHeld((current) => ({ ...current, ...changed }));
    };
    change({ busy: true, error: null });
    try {
      change(await started.acknowledgeAndCapture(snapshot));
    } catch (error) {
      // The failure is shown with the record as it stands now.
      await refresh();
      // Set after the reading, since a successful `refresh` resets the error to null.
      change({ error: verificationIssueOf(error) });
    }
    // A newer flow may have put itself here meanwhile, and its lock must stay.
    if (starting.current === started) starting.current = null;
    change({ busy: false });
  };

  const { snapshot, submitted, busy, error } = held;
  return {
    loading: snapshot === undefined && !error,
    required: snapshot === undefined ? null : snapshot !== null,
    snapshot: snapshot ?? null,
    view: snapshot ? submittedVerificationView(snapshot.state, submitted) : null,
    busy,
    error,
    start,
    refresh,
  };
}

/*
 * Holds the identity checks of a whole fleet in React state and offers the operations on them.
 * Readings, progress and errors go through `change` into one state tied to fleet, user and
 * language, while an abort signal in a ref marks the context that is still wanted. Starting,
 * sharing and sending a link pass through `runFor`, which admits one at a time and reads the fleet
 * again before it settles. A check that was handed in stays marked until a reading no longer shows
 * it as pending or the timer gives up.
 */
import { useCallback, useEffect, useRef, useState } from "react";
import { useChange } from "#app/runtime/changes";
import {
  IdentityVerificationStatus as Status,
  IdentityVerificationSubject as Subject,
} from "#sdk/gen/payments/v1/identity_verification_pb";
import { VerificationError, type VerificationIssue, verificationIssueOf } from "../rules/verification-error";
import { type IdentityVerificationSnapshot, submittedVerificationView } from "../rules/verification-snapshot";
import { verificationSubjectKey } from "../rules/verification-subject-key";
import type { IdentityVerificationClient } from "./identity-verification-client";
import { type FleetIdentityVerifications, readFleetIdentityVerifications } from "./read-fleet-identity-verifications";
import {
  type IdentityVerificationFlow,
  runIdentityVerification,
  type VerificationCapture,
  type VerificationScope,
  type VerificationTarget,
} from "./run-identity-verification";
import { useResultTimer } from "./use-result-timer";

type FleetVerificationInput = {
  client: IdentityVerificationClient | null;
  /**
   * While an id is missing nothing is read, and the hook goes on reporting that it is loading.
   */
  scope: Partial<VerificationScope> | undefined;
  /** The language of the notices. */
  locale: string;
  capture: VerificationCapture;
};

/**
 * The sets in here are replaced and not altered, which lets `NOTHING` be shared as a starting
 * point.
 */
type Held = {
  /** Undefined until it is read; null when the fleet needs no check. */
  data: FleetIdentityVerifications | null | undefined;
  /** Whose check is being started. */
  busyKey: string | null;
  /** Whose check was handed in, with its result outstanding. */
  submitted: ReadonlySet<string>;
  error: VerificationIssue | null;
};

const NOTHING: Held = { data: undefined, busyKey: null, submitted: new Set(), error: null };

/**
 * "preparing" is no failure: the platform accepted the request but has no link to give yet.
 */
export type VerificationLink =
  { status: "ready"; link: string } | { status: "preparing" } | { status: "failed"; issue: VerificationIssue };
export type VerificationLinkSending =
  { status: "sent"; sentTo: string } | { status: "preparing" } | { status: "failed"; issue: VerificationIssue };

/**
 * `sentAt` is taken before sending, so that a later reading can show whether another link went
 * out.
 */
type LinkToSend = {
  flow: IdentityVerificationFlow;
  personId: string;
  snapshot: IdentityVerificationSnapshot;
  /** When the person's last link was sent. */
  sentAt: number | undefined;
};

/** The identity checks of a fleet: of the company and of its people. One is started at a time. */
export function useFleetIdentityVerifications({ client, scope, locale, capture }: FleetVerificationInput) {
  // Plain strings keep the callbacks below stable when the caller passes a new `scope` object with
  // the same ids.
  const { organizationId = "", userId = "" } = scope ?? {};
  const readingKey = [organizationId, userId, locale].join("\n");
  const [state, setState] = useState({ readingKey, held: NOTHING });
  // What belongs to another fleet, user or language is not shown even once.
  const held = state.readingKey === readingKey ? state.held : NOTHING;
  /** Ends with the fleet, the user and the language it was opened for. */
  const context = useRef<AbortSignal | null>(null);
  // A ref changes at once, so a second press is refused even before `busyKey` has been rendered.
  const isStarting = useRef(false);
  const latestCapture = useRef(capture);
  // A new `capture` function must not end the running context, so it is kept here and not listed
  // as a dependency.
  useEffect(() => {
    latestCapture.current = capture;
  });

  const change = useCallback(
    (changed: (current: Held) => Partial<Held>) =>
      setState((current) => {
        // State of another key counts as empty, so a partial change can't mix one fleet's data
        // with another's.
        const before = current.readingKey === readingKey ? current.held : NOTHING;
        return { readingKey, held: { ...before, ...changed(before) } };
      }),
    [readingKey],
  );

  const refresh = useCallback(async () => {
    const signal = context.current;
    if (!signal || !organizationId || !userId) return;
    try {
      // Thrown inside the `try`, so a missing client is shown as an error like a failed request.
      if (!client) throw new VerificationError("failed");
      const request = { client, scope: { organizationId, userId }, locale, signal };
      const data = await readFleetIdentityVerifications(request);
      // A late answer would write state under the old key, and the current fleet would be shown as
      // not yet read.
      if (signal.aborted) return;
      const pending = pendingKeys(data);
      // Of the submitted checks just those still pending are kept: with A and B submitted and only
      // B pending, A is dropped. The set is taken from the current state, so a key added during
      // the reading is considered too.
      change(({ submitted }) => ({
        data,
        error: null,
        submitted: new Set([...submitted].filter((key) => pending.has(key))),
      }));
    } catch (error) {
      // Changes the error alone; the last data and the submitted keys stay as they were.
      if (!signal.aborted) change(() => ({ error: verificationIssueOf(error) }));
    }
  }, [client, organizationId, userId, locale, change]);

  // Runs again when `refresh` changes, which happens with another client, fleet, user or language.
  // The signal has to be in place before `refresh` is called, as it returns without one. The lock
  // is freed here because an operation of an aborted context leaves it untouched.
  useEffect(() => {
    const controller = new AbortController();
    context.current = controller.signal;
    isStarting.current = false;
    refresh();
    return () => {
      context.current = null;
      controller.abort();
    };
  }, [refresh]);

  // The company and its people are searched together, since a session being created for either is
  // worth waiting for.
  const isCreating = [held.data?.business, ...(held.data?.people ?? []).map(({ snapshot }) => snapshot)].some(
    (snapshot) => snapshot?.state.status === Status.CREATING,
  );
  useResultTimer({
    isOutstanding: held.submitted.size > 0 || isCreating,
    onRead: refresh,
    // Without the marks, `viewOf` no longer treats these checks as handed in.
    onGiveUp: () => change(() => ({ submitted: new Set() })),
  });

  /** Runs one operation for one subject and shows the record as it stands afterwards, with what went wrong. */
  async function runFor<Result>(
    subject: VerificationTarget,
    work: (flow: IdentityVerificationFlow) => Promise<Result>,
  ) {
    // Held for the whole operation: `context.current` may belong to another fleet by the time the
    // work ends.
    const signal = context.current;
    if (isStarting.current || !signal || !client) throw new VerificationError("unavailable");
    isStarting.current = true;
    change(() => ({ busyKey: verificationSubjectKey(subject), error: null }));
    let issue: VerificationIssue | undefined;
    try {
      const flow = runIdentityVerification({
        client,
        scope: { organizationId, userId },
        subject,
        locale,
        signal,
        isCurrent: () => !signal.aborted,
        // Looks the function up when the capture begins, so the latest render's version is used.
        capture: (session, ending) => latestCapture.current(session, ending),
      });
      return await work(flow);
    } catch (error) {
      // Remembered because a successful `refresh` below clears the error.
      issue = verificationIssueOf(error);
      throw error;
    } finally {
      // After an abort the lock and the state belong to the next context, and releasing them would
      // let two operations run at once.
      if (!signal.aborted) {
        isStarting.current = false;
        change(() => ({ busyKey: null }));
        // The caller gets its result or error only after this reading, so the record shown is
        // already up to date.
        await refresh();
        if (issue && !signal.aborted) change(() => ({ error: issue }));
      }
    }
  }

  const { mutateAsync: sendByEmail } = useChange({
    send: ({ flow, snapshot }: LinkToSend) => flow.sendLink(snapshot),
    // The next press would send another e-mail.
    async ifUnanswered({ personId, sentAt }) {
      const signal = context.current;
      if (!signal || !client) return undefined;
      const request = { client, scope: { organizationId, userId }, locale, signal };
      const now = (await readFleetIdentityVerifications(request))?.people.find(
        (person) => person.personId === personId,
      );
      // Compares times in milliseconds, as two `Date` objects are never equal by `!==`. With no
      // earlier link, `sentAt` is undefined and any recorded time counts as a new sending; an
      // unchanged time gives undefined.
      return now?.linkSentAt && now.linkSentAt.getTime() !== sentAt ? now.linkSentTo : undefined;
    },
  });

  const personOf = (personId: string): VerificationTarget => ({ purpose: Subject.FLEET_PERSON, personId });
  // Turns a rejection into a value, so `share` and `sendLink` report failed operations without a
  // `catch` at the caller.
  const failed = (error: unknown) => ({ status: "failed" as const, issue: verificationIssueOf(error) });

  return {
    loading: held.data === undefined && !held.error,
    required: held.data === undefined ? null : held.data !== null,
    data: held.data ?? null,
    busyKey: held.busyKey,
    error: held.error,
    refresh,

    viewOf: (subject: VerificationTarget, { state: check }: IdentityVerificationSnapshot) =>
      submittedVerificationView(check, held.submitted.has(verificationSubjectKey(subject))),

    /** Checks the company or a person on this device. */
    async start(subject: VerificationTarget, snapshot: IdentityVerificationSnapshot): Promise<void> {
      if (isStarting.current || !context.current) return;
      await runFor(subject, async (flow) => {
        const { submitted } = await flow.acknowledgeAndCapture(snapshot);
        if (submitted) {
          // Marked before `runFor` reads the fleet again, so that reading can remove the mark if
          // the result has come in meanwhile.
          change((current) => ({ submitted: new Set([...current.submitted, verificationSubjectKey(subject)]) }));
        }
      }).catch(() => {}); // It is told by `error`.
    },

    /** A link with which a person is checked on another device. */
    share: (personId: string, snapshot: IdentityVerificationSnapshot): Promise<VerificationLink> =>
      runFor(personOf(personId), (flow) => flow.share(snapshot)).then(
        (link) => (link ? { status: "ready", link } : { status: "preparing" }),
        failed,
      ),

    /** Sends a person the link by e-mail. */
    sendLink: (personId: string, snapshot: IdentityVerificationSnapshot): Promise<VerificationLinkSending> =>
      runFor(personOf(personId), (flow) => {
        // Taken from the data of this render, which dates from before the new e-mail.
        const person = held.data?.people.find((known) => known.personId === personId);
        return sendByEmail({ flow, personId, snapshot, sentAt: person?.linkSentAt?.getTime() });
      }).then((sentTo) => (sentTo ? { status: "sent", sentTo } : { status: "preparing" }), failed),
  };
}

/**
 * Builds the keys with the same function as the submitted marks, or the two sets could not be
 * compared. Without data the result is an empty set.
 */
function pendingKeys(data: FleetIdentityVerifications | null): Set<string> {
  const isPending = (snapshot: IdentityVerificationSnapshot | null | undefined) =>
    snapshot?.state.status === Status.PENDING;
  const keys = (data?.people ?? [])
    .filter(({ snapshot }) => isPending(snapshot))
    .map(({ personId }) => verificationSubjectKey({ purpose: Subject.FLEET_PERSON, personId }));
  if (isPending(data?.business)) keys.push(verificationSubjectKey({ purpose: Subject.FLEET_BUSINESS }));
  return new Set(keys);
}

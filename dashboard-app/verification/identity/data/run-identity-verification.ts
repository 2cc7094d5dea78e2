import {
  type IdentityVerificationSubject,
  IdentityVerificationStatus as Status,
  VerificationDelivery,
} from "#sdk/gen/payments/v1/identity_verification_pb";
import type { CaptureResult } from "../capture";
import { toVerificationError, VerificationError } from "../rules/verification-error";
import { isTrustedVerificationSessionUrl } from "../rules/verification-session";
import { type IdentityVerificationSnapshot, toVerificationSnapshot } from "../rules/verification-snapshot";
import type { IdentityVerificationClient } from "./identity-verification-client";

/** For whom and by whom a check is made. */
export type VerificationScope = { organizationId: string; userId: string };

export type VerificationTarget = {
  purpose: IdentityVerificationSubject;
  /** Only for a person of a fleet. */
  personId?: string | undefined;
};

export type VerificationSession = { url: string; token: string; locale: string };
/** Shows the vendor's page for a session, and ends with it. */
export type VerificationCapture = (session: VerificationSession, signal: AbortSignal) => Promise<CaptureResult>;

type Wait = (delayMs: number, signal: AbortSignal) => Promise<void>;

type IdentityVerificationOptions = {
  client: IdentityVerificationClient;
  scope: VerificationScope;
  subject: VerificationTarget;
  /** The language of the notice. */
  locale: string;
  signal: AbortSignal;
  /** Whether anybody still wants the result. */
  isCurrent: () => boolean;
  capture: VerificationCapture;
  wait?: Wait;
};

export type IdentityVerificationFlow = ReturnType<typeof runIdentityVerification>;

/** The vendor mostly decides within seconds. */
const POLL_WAITS_MS = [1500, 2000, 3000, 4000, ...Array<number>(8).fill(5000)];

/**
 * The identity check of one person or company. Every operation ends in its result or in a `VerificationError`; one session
 * is opened at a time.
 */
export function runIdentityVerification({
  client,
  scope,
  subject: { purpose, personId },
  locale,
  signal,
  isCurrent,
  capture,
  wait = abortableDelay,
}: IdentityVerificationOptions) {
  const { organizationId, userId: expectedActorId } = scope;
  const subject = { purpose, ...(personId && { personId }) };
  let isOpening = false;

  function guard(): void {
    if (signal.aborted || !isCurrent() || !organizationId || !expectedActorId) throw new VerificationError("changed");
  }

  /** Drops the answer to somebody who has moved on meanwhile, and the failure too. */
  async function ask<Answer>(call: () => Promise<Answer>): Promise<Answer> {
    guard();
    const answer = await call().catch((error: unknown) => {
      guard();
      throw toVerificationError(error);
    });
    guard();
    return answer;
  }

  async function read(): Promise<IdentityVerificationSnapshot | null> {
    const request = { subject, organizationId, expectedActorId, locale };
    const { required, state, notice } = await ask(() => client.getIdentityVerification(request, { signal }));
    return required ? toVerificationSnapshot(state, notice) : null;
  }

  /** The revision of a record that nobody had started when it was read. */
  async function readFirstRevision(environment: string): Promise<string> {
    const fresh = await read();
    if (!fresh?.state.recordRevision || fresh.state.environment !== environment) throw new VerificationError("changed");
    return fresh.state.recordRevision;
  }

  async function openSession({ state, notice }: IdentityVerificationSnapshot, delivery: VerificationDelivery) {
    const { environment } = state;
    const expectedRecordRevision = state.recordRevision || (await readFirstRevision(environment));
    const answer = await ask(() =>
      client.startIdentityVerification(
        {
          subject,
          organizationId,
          expectedActorId,
          expectedRecordRevision,
          expectedEnvironment: environment,
          noticeVersion: notice.version,
          noticeLocale: notice.locale,
          noticeAcknowledged: true,
          delivery,
        },
        { signal },
      ),
    );
    const { sessionUrl: url, sessionToken: token, linkSentTo } = answer;
    if (answer.state?.recordRevision !== expectedRecordRevision || answer.state.environment !== environment) {
      throw new VerificationError("changed");
    }
    if (!url && !token) return { session: null, linkSentTo };
    if (answer.state.status !== Status.PENDING || !isTrustedVerificationSessionUrl(url, token)) {
      throw new VerificationError("unavailable");
    }
    return { session: { url, token, locale: notice.locale }, linkSentTo: "" };
  }

  /** Runs the one operation that may have a session open. */
  async function alone<Result>(work: () => Promise<Result>): Promise<Result> {
    guard();
    if (isOpening) throw new VerificationError("unavailable");
    isOpening = true;
    try {
      return await work();
    } finally {
      isOpening = false;
    }
  }

  async function runCapture(session: VerificationSession): Promise<CaptureResult> {
    const result = await capture(session, signal).catch(async (error: unknown) => {
      guard();
      // A platform that is out of reach explains more than the capture does.
      await read();
      throw error instanceof VerificationError ? error : new VerificationError("failed");
    });
    guard();
    if (result !== "camera_denied") return result;
    await read();
    throw new VerificationError("camera");
  }

  async function readResult(): Promise<IdentityVerificationSnapshot | null> {
    let snapshot = await read();
    for (const delayMs of POLL_WAITS_MS) {
      if (snapshot?.state.status !== Status.PENDING && snapshot?.state.status !== Status.CREATING) break;
      await wait(delayMs, signal);
      snapshot = await read();
    }
    return snapshot;
  }

  return {
    /** The record as it stands; null when no check is asked for. */
    read,

    /** Checks on this device. `submitted`: everything is handed in, and the vendor has not decided yet. */
    acknowledgeAndCapture: (known: IdentityVerificationSnapshot) =>
      alone(async () => {
        const { session } = await openSession(known, VerificationDelivery.THIS_DEVICE);
        const result = session ? await runCapture(session) : "cancelled";
        if (result === "cancelled") return { snapshot: await read(), submitted: false };
        const snapshot = await readResult();
        return { snapshot, submitted: result === "completed" && snapshot?.state.status === Status.PENDING };
      }),

    /** A link for another device; null while it is being made. */
    share: (known: IdentityVerificationSnapshot) =>
      alone(async () => (await openSession(known, VerificationDelivery.SHARE_LINK)).session?.url ?? null),

    /** Sends the link by e-mail, and tells to where; null while it is being made. */
    sendLink: (known: IdentityVerificationSnapshot) =>
      alone(async () => (await openSession(known, VerificationDelivery.EMAIL)).linkSentTo || null),
  };
}

export function abortableDelay(delayMs: number, signal: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    const refuse = () => reject(new VerificationError("changed"));
    if (signal.aborted) return refuse();
    const stop = () => {
      clearTimeout(timer);
      refuse();
    };
    const timer = setTimeout(() => {
      signal.removeEventListener("abort", stop);
      resolve();
    }, delayMs);
    signal.addEventListener("abort", stop, { once: true });
  });
}

import { Code, ConnectError } from "@connectrpc/connect";
import { useRef, useState } from "react";
import { sendChange } from "#app/runtime/queries";
import type { TenderInvitation } from "#sdk/gen/orders/v1/tender_pb";
import { type BidField, invalidBidField } from "../rules/tender-bid";
import type { TenderActions } from "./use-tender-invitation";

export type TenderActionKind =
  | "submitBids"
  | "withdrawBids"
  | "decline"
  | "acceptCounterOffer"
  | "declineCounterOffer"
  | "confirmTerms"
  | "askQuestion";

export type TenderActionFailure = {
  kind: TenderActionKind;
  reason: "invalid" | "refused" | "busy" | "uncertain";
  field?: BidField;
};

type Attempt = { kind: TenderActionKind; fingerprint: string; actionId: string };

/** The tender has moved on, so that the answer no longer fits it. */
const REFUSALS: readonly Code[] = [
  Code.FailedPrecondition,
  Code.Aborted,
  Code.NotFound,
  Code.AlreadyExists,
  Code.PermissionDenied,
  Code.OutOfRange,
];

const fingerprintOf = (payload: unknown): string =>
  JSON.stringify(payload, (_key, value: unknown) => (typeof value === "bigint" ? String(value) : value));

/** What a failure means for the action, and whether it may have arrived all the same. */
export function classifyTenderFailure(kind: TenderActionKind, error: unknown): TenderActionFailure {
  const field = invalidBidField(error);
  if (field) return { kind, reason: "invalid", field };
  const { code } = ConnectError.from(error);
  if (REFUSALS.includes(code)) return { kind, reason: "refused" };
  return { kind, reason: code === Code.ResourceExhausted ? "busy" : "uncertain" };
}

/** Names each deed. A deed that is tried again keeps its name, so that the shipper gets it once. */
export function createAttempts(newId: () => string = () => crypto.randomUUID()) {
  let last: Attempt | undefined;
  return {
    begin(kind: TenderActionKind, payload: unknown): string {
      const fingerprint = fingerprintOf(payload);
      if (last?.kind !== kind || last.fingerprint !== fingerprint) last = { kind, fingerprint, actionId: newId() };
      return last.actionId;
    },
    end() {
      last = undefined;
    },
  };
}

/** Sends one answer after the other to the shipper of a tender. */
export function useTenderInvitationAction(client: Pick<TenderActions, "read" | "reload"> | undefined) {
  const attempts = useRef<ReturnType<typeof createAttempts>>(undefined);
  attempts.current ??= createAttempts();
  const [pending, setPending] = useState<TenderActionKind>();
  const [failure, setFailure] = useState<TenderActionFailure>();

  async function run<Result>(
    kind: TenderActionKind,
    payload: unknown,
    call: (actionId: string) => Promise<Result>,
    /** Whether the tender shows it: then only the answer was lost. */
    isDone: (now: TenderInvitation) => boolean,
  ): Promise<Result | TenderInvitation | undefined> {
    if (!client) return undefined;
    const actionId = attempts.current?.begin(kind, payload) ?? "";
    setPending(kind);
    setFailure(undefined);
    async function findDone(): Promise<TenderInvitation | undefined> {
      const now = await client?.read();
      if (!now || !isDone(now)) return undefined;
      client?.reload();
      return now;
    }
    try {
      const result = await sendChange(() => call(actionId), findDone);
      attempts.current?.end();
      return result;
    } catch (error) {
      const found = classifyTenderFailure(kind, error);
      setFailure(found);
      if (found.reason === "invalid" || found.reason === "refused") attempts.current?.end();
      // The tender has moved on, or says whether the answer has arrived.
      if (found.reason === "refused" || found.reason === "uncertain") client.reload();
      return undefined;
    } finally {
      setPending(undefined);
    }
  }

  return { run, pending, failure, clearFailure: () => setFailure(undefined) };
}

export type TenderActionRunner = ReturnType<typeof useTenderInvitationAction>;

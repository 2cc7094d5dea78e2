/*
 * Works out from the times of a driver search which phase it is in, whether a boost is offered or
 * put forward, and when to look again. Start and expiry give two moments, a prompt and an
 * escalation, and where they lie relative to nowMs picks the phase. No clock is read here, so a
 * caller has to compute again once nextTransitionAtMs has come.
 */
import { type Timestamp, timestampMs } from "@bufbuild/protobuf/wkt";
import { type EnumToken, orderStatusKey, trackingStageKey } from "#app/orders";
import type { DriverSearch } from "#sdk/gen/orders/v1/order_pb";

const MINUTE_MS = 60_000;
const DEFAULT_PROMPT_AFTER_MINUTES = 5;
const DEFAULT_ESCALATION_MINUTES = 10;

export type MatchingSearchPhase = "searching" | "rematching" | "expiring_soon" | "still_searching";

export type MatchingSearch = {
  isMatching: boolean;
  phase: MatchingSearchPhase;
  headlineKey: `search.customer.${MatchingSearchPhase}`;
  /** A priority fee is put forward: it is the last chance. */
  shouldPromoteBoost: boolean;
  shouldOfferBoost: boolean;
  /** When the search looks different again. */
  nextTransitionAtMs?: number;
};

export type MatchingSearchInput = Partial<Omit<DriverSearch, "$typeName" | "$unknown">> & {
  status: EnumToken;
  trackingStage: EnumToken;
  createdAt?: Timestamp;
  nowMs: number;
};

/**
 * Zero counts as not set and takes the fallback, so 0 with a fallback of 5 gives 5 minutes. A
 * negative value is raised to 1 minute.
 */
const minutesMs = (minutes: number | undefined, fallback: number) => Math.max(minutes || fallback, 1) * MINUTE_MS;

/** How the search for a driver stands, as its customer reads it. */
export function matchingSearchPresentation(search: MatchingSearchInput): MatchingSearch {
  const { nowMs } = search;
  const isMatching =
    trackingStageKey(search.trackingStage) === "finding_driver" && orderStatusKey(search.status) === "pending";
  const startedAt = search.matchingStartedAt ?? search.createdAt;
  const promptAt =
    startedAt && timestampMs(startedAt) + minutesMs(search.priorityFeePromptAfterMinutes, DEFAULT_PROMPT_AFTER_MINUTES);
  const escalateAt =
    search.dispatchExpiresAt &&
    timestampMs(search.dispatchExpiresAt) -
      minutesMs(search.priorityFeeFinalEscalationBeforeExpiryMinutes, DEFAULT_ESCALATION_MINUTES);

  const hasCome = (moment: number | undefined) => moment !== undefined && moment <= nowMs;
  // The order matters: a rematch outranks both moments, and the escalation outranks the prompt.
  // The phase is worked out even when isMatching is false.
  const phase: MatchingSearchPhase = search.rematchedAt
    ? "rematching"
    : hasCome(escalateAt)
      ? "expiring_soon"
      : hasCome(promptAt)
        ? "still_searching"
        : "searching";
  // Strictly later than now, while hasCome includes now itself: a caller that wakes exactly at the
  // moment sees the new phase and is not sent back to the same moment.
  const ahead = [promptAt, escalateAt].filter((moment) => moment !== undefined && moment > nowMs) as number[];
  return {
    isMatching,
    phase,
    headlineKey: `search.customer.${phase}`,
    shouldPromoteBoost: isMatching && phase === "expiring_soon",
    shouldOfferBoost: isMatching && phase !== "searching",
    ...(isMatching && !search.rematchedAt && ahead.length > 0 && { nextTransitionAtMs: Math.min(...ahead) }),
  };
}

/*
 * Sorts the reasons why a stop could not be made by activity and gives each a text key. Loading
 * asks about cargo that is not ready, any other activity about the recipient. Both lists end with
 * OTHER and leave out UNSPECIFIED, which still has a key.
 */
import { StopActivity } from "#sdk/gen/orders/v1/order_pb";
import { StopFailureReason } from "#sdk/gen/orders/v1/stop_attempt_pb";

const { RECIPIENT_ABSENT, REFUSED, NO_ACCESS, ADDRESS_NOT_FOUND, CARGO_NOT_READY, CARGO_DAMAGED, OTHER } =
  StopFailureReason;

/** Why a stop may not be possible, in the order in which drivers are asked. */
export const stopFailureReasonsFor = (activity: StopActivity): StopFailureReason[] =>
  activity === StopActivity.LOAD
    ? [CARGO_NOT_READY, NO_ACCESS, ADDRESS_NOT_FOUND, CARGO_DAMAGED, OTHER]
    : [RECIPIENT_ABSENT, REFUSED, NO_ACCESS, ADDRESS_NOT_FOUND, CARGO_DAMAGED, OTHER];

/**
 * NO_ACCESS counts here although loading stops offer it too; ADDRESS_NOT_FOUND does not.
 */
export const isRecipientFailureReason = (reason: StopFailureReason): boolean =>
  [RECIPIENT_ABSENT, REFUSED, NO_ACCESS].includes(reason);

/**
 * UNSPECIFIED does not count, even though it shares the "other" text.
 */
export const isOtherFailureReason = (reason: StopFailureReason): boolean => reason === OTHER;

/** Keys of the `tourExecution.reasons` texts. */
export const STOP_FAILURE_REASON_KEYS = {
  [StopFailureReason.UNSPECIFIED]: "other",
  [RECIPIENT_ABSENT]: "recipientAbsent",
  [REFUSED]: "refused",
  [NO_ACCESS]: "noAccess",
  [ADDRESS_NOT_FOUND]: "addressNotFound",
  [CARGO_NOT_READY]: "cargoNotReady",
  [CARGO_DAMAGED]: "cargoDamaged",
  [OTHER]: "other",
} as const;

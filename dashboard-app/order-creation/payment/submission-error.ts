import { Code, ConnectError } from "@connectrpc/connect";

/** A failure with a text of its own in `dashboardOrderConfirm`. */
export type SubmissionTextKey =
  | "submitError"
  | "quoteUnavailable"
  | "paymentProcessing"
  | "paymentCanceled"
  | "paymentFailed"
  | "paymentStatusUnavailable"
  | "paymentActionRequired"
  | "walletPaymentFailed";

export class SubmissionError extends Error {
  override readonly name = "SubmissionError";
  constructor(
    readonly textKey: SubmissionTextKey,
    options?: ErrorOptions,
  ) {
    super(textKey, options);
  }
}

/** The order exists at another price than the one that was reviewed. It was cancelled and nothing was charged. */
export class PricingAuthorityError extends Error {
  override readonly name = "PricingAuthorityError";
  constructor() {
    super("CreateOrder returned an order without the reviewed pricing authority.");
  }
}

/** The order exists and is not paid. `isReleased` tells that it was cancelled, since it never will be. */
export class OrderPaymentError extends Error {
  override readonly name = "OrderPaymentError";
  constructor(
    readonly fallbackKey: SubmissionTextKey,
    readonly isReleased: boolean,
    cause: unknown,
  ) {
    super("The order is not paid", { cause });
  }
}

const REFUSALS: readonly Code[] = [
  Code.InvalidArgument,
  Code.FailedPrecondition,
  Code.NotFound,
  Code.OutOfRange,
  Code.PermissionDenied,
];

/** Whether the platform has decided, and would decide the same again. */
export const isRefusal = (error: unknown): boolean => error instanceof ConnectError && REFUSALS.includes(error.code);

/*
 * Translates a failed signing link into a notice. Six kinds of failure share four sets of texts,
 * and the set also decides about the button: "invalid" and "forbidden" never get one, even if the
 * caller passes onRetry. The other kinds get one when it is passed.
 */
import { useTranslations } from "#ui/environment";
import type { ConsignmentLinkFailure } from "../rules/failures";
import { FailureNotice } from "./link-failure-view";

const TEXTS = {
  changed: "unavailable",
  expired: "expired",
  rateLimited: "rateLimited",
  invalid: "forbidden",
  forbidden: "forbidden",
  unavailable: "unavailable",
} as const;

type SignPageFailureProps = { failure: ConsignmentLinkFailure; onRetry?: (() => void) | undefined };

/** Why a link to sign a note does not open. */
export function SignPageFailure({ failure, onRetry }: SignPageFailureProps) {
  const t = useTranslations("consignments");
  const key = `signPage.failure.${TEXTS[failure]}` as const;
  return (
    <FailureNotice
      title={t(`${key}.title`)}
      body={t(`${key}.body`)}
      retryLabel={t("inspect.retry")}
      onRetry={TEXTS[failure] === "forbidden" ? undefined : onRetry}
    />
  );
}

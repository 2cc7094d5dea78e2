/*
 * Draws one order as a table row of six cells: the order, its state, funding, settlement, last
 * change and the actions open to the merchant. The row splits the operation into parts, and the
 * rule functions turn them into sentences, so this code decides mainly where a text goes and when
 * it is left out. An issue text goes under the state or under the funding, depending on its code.
 * No state is kept here: the import being retried comes in from the parent, and a click goes back
 * through the callback with the activation id.
 */
import type { ReactNode } from "react";
import { DashboardLink, dateFormats, formatMoney } from "#app/runtime";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge, type BadgeProps, Button, buttonVariants, Spinner } from "#ui/foundation";
import { TableCell, TableRow } from "#ui/tables";
import {
  type CommerceOperation,
  type CommerceOperationPayment,
  commerceSettlementActivityAt,
  isPaymentIssue,
  type OperationState,
  SHOP_PROVIDERS,
} from "../rules/commerce-operations";
import { commerceFundingText, commerceIssueText, commerceSettlementText } from "../rules/commerce-texts";
import { ShopAdminLink } from "./shop-admin-link";

/**
 * The satisfies clause makes the compiler demand a tone for each OperationState, so a new state
 * cannot be added without choosing its badge here.
 */
const TONES = {
  attention: "destructive",
  in_progress: "warning",
  active: "success",
  cancelled: "outline",
} as const satisfies Record<OperationState, BadgeProps["variant"]>;

/**
 * A hook that reads the locale once and hands back a plain function. That function may be called
 * inside conditions in the markup, where a hook may not.
 */
function useTimeText(): (time: string) => string {
  const locale = useLocale();
  return (time) => {
    const date = new Date(time);
    // The Date constructor does not throw on text it cannot parse but gives a date whose time is
    // NaN. Such text is shown just as it came.
    if (Number.isNaN(date.getTime())) return time;
    return dateFormats(locale).moment(date);
  };
}

type CommerceOperationRowProps = {
  operation: CommerceOperation;
  /** The import that is being tried again, of whichever row. */
  retryingActivationId: string | null;
  /**
   * Receives the activation id, not the order, because the import is what gets sent again.
   */
  onRetry: (activationId: string) => void;
};

/** One order of a shop: what it is, where it stands, and what happens with its money. */
export function CommerceOperationRow({ operation, retryingActivationId, onRetry }: CommerceOperationRowProps) {
  const t = useTranslations("settingsPage.commerceOperations");
  const locale = useLocale();
  const timeText = useTimeText();
  const { provider, operationState, payment, issueCode } = operation;
  // Worked out once and shown in at most one cell: isPaymentIssue sends it to the funding cell,
  // and other issues stand under the state badge.
  const issue = commerceIssueText(operation, t);
  // Taken from the payment alone. When it is missing, the settlement cell shows its sentence
  // without a date.
  const settledAt = commerceSettlementActivityAt(payment);
  return (
    <TableRow tone="brand" className="align-top">
      <TableCell size="compact">
        <p className="font-medium">{operation.externalOrderNumber}</p>
        <Small>{SHOP_PROVIDERS[provider]}</Small>
        <Small>
          <span title={operation.storeLabel} className="block max-w-40 truncate">
            {operation.storeLabel}
          </span>
        </Small>
      </TableCell>
      <TableCell size="compact">
        <Badge variant={TONES[operationState]}>{t(`states.${operationState}`)}</Badge>
        {issue && !isPaymentIssue(issueCode) && <Small>{issue}</Small>}
      </TableCell>
      <TableCell size="compact">
        <p>{commerceFundingText(operation, t)}</p>
        {issue && isPaymentIssue(issueCode) && <Small>{issue}</Small>}
        {payment && <FundingDetails payment={payment} />}
      </TableCell>
      <TableCell size="compact">
        <p>{commerceSettlementText(operation, t, locale)}</p>
        {settledAt && <Small>{t("settlement.activityAt", { date: timeText(settledAt) })}</Small>}
      </TableCell>
      <TableCell size="compact" className="text-trovela-grey">
        {timeText(operation.updatedAt)}
      </TableCell>
      <TableCell size="compact">
        <Actions operation={operation} retryingActivationId={retryingActivationId} onRetry={onRetry} />
      </TableCell>
    </TableRow>
  );
}

/**
 * Limits the width and lets the text wrap, so a long issue does not stretch its column. The
 * components above may use this constant because they read it only when they render, after the
 * module has been evaluated.
 */
const Small = ({ children }: { children: ReactNode }) => (
  <div className="max-w-52 whitespace-normal text-trovela-grey text-xs">{children}</div>
);

/**
 * Up to three small lines about the payment, each with its own condition: the amount, the number
 * of attempts, and the end of the hold. A payment that meets none of them adds nothing to the
 * cell.
 */
function FundingDetails({ payment }: { payment: CommerceOperationPayment }) {
  const t = useTranslations("settingsPage.commerceOperations.funding");
  const locale = useLocale();
  const timeText = useTimeText();
  const { amountAuthorized, authorizationState, settlementState, authorizationAttemptCount: attempts } = payment;
  // The amount counts once it was authorized or once settlement has begun, whatever the
  // authorization state says by then. With 1250 cents, "authorized" shows the line, while any
  // other authorization state with "not_started" hides it.
  const isHeld = authorizationState === "authorized" || settlementState !== "not_started";
  // The conditions compare with 0 because React would print a bare 0 from a numeric left side of
  // &&. An attempt is dated by the last change of the authorization, or of the payment when there
  // is no such time.
  return (
    <>
      {amountAuthorized.amountCents > 0 && isHeld && (
        <Small>
          {t("authorizedAmount", {
            amount: formatMoney(amountAuthorized.amountCents, amountAuthorized.currency, locale),
          })}
        </Small>
      )}
      {attempts > 0 && (
        <Small>
          {t("attempt", { count: attempts, date: timeText(payment.authorizationUpdatedAt ?? payment.updatedAt) })}
        </Small>
      )}
      {payment.holdExpiresAt && <Small>{t("holdExpires", { date: timeText(payment.holdExpiresAt) })}</Small>}
    </>
  );
}

/**
 * Retrying needs both a dead-lettered import and an id to send. The remaining links depend on
 * other fields, so a row may show several of them or none.
 */
function Actions({ operation, retryingActivationId, onRetry }: CommerceOperationRowProps) {
  const t = useTranslations("settingsPage.commerceOperations.actions");
  const { activationId, activationStatus, payment, trovelaOrderId, sourceAdminUrl, provider } = operation;
  // The null check matters because two nulls are equal: without it, an order with no import would
  // count as retrying whenever no retry is running.
  const isRetrying = activationId !== null && activationId === retryingActivationId;
  // Puts the address in as given, so callers must encode the ids that they place in a query
  // string.
  const link = (href: string, label: string) => (
    <DashboardLink href={href} className={buttonVariants({ variant: "outline", size: "chat" })}>
      {label}
    </DashboardLink>
  );
  // The retry button is disabled while any row is being retried, but only the row whose id matches
  // gets the spinner and the changed label. recoveryAction holds one value, so at most one of the
  // three payment links appears.
  return (
    <div className="flex flex-col items-start gap-1.5">
      {activationStatus === "dead_letter" && activationId && (
        <Button size="chat" disabled={retryingActivationId !== null} onClick={() => onRetry(activationId)}>
          {isRetrying && <Spinner className="size-4" />}
          {t(isRetrying ? "retryingActivation" : "retryActivation")}
        </Button>
      )}
      {payment?.recoveryAction === "authenticate_payment" &&
        link(`/business/billing?paymentOrderId=${encodeURIComponent(payment.orderId)}`, t("authenticatePayment"))}
      {payment?.recoveryAction === "update_payment_method" && link("/business/billing", t("updateCard"))}
      {payment?.recoveryAction === "contact_support" && link("/business/help", t("contactSupport"))}
      {trovelaOrderId && link(`/business/orders?orderId=${encodeURIComponent(trovelaOrderId)}`, t("viewDelivery"))}
      {sourceAdminUrl && (
        <ShopAdminLink href={sourceAdminUrl} label={t("openSource", { provider: SHOP_PROVIDERS[provider] })} />
      )}
    </div>
  );
}

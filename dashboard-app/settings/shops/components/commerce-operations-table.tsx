/*
 * Lays out a list of orders as a record table, with one column definition for each part of an
 * order. The component calls the hooks for texts, locale and times once, and the cell functions
 * close over the results. Rule functions supply the sentences, and the small components at the end
 * add payment details and actions. The retry state passes through untouched from the parent to
 * each row's actions. Widths are measured on the surrounding container, so the table tightens its
 * padding and drops a column by the room it has.
 */
import type { ReactNode } from "react";
import { DashboardLink, dateFormats, formatMoney } from "#app/runtime";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge, type BadgeProps, Button, buttonVariants, cn, Spinner } from "#ui/foundation";
import { RecordTable, type RecordTableColumn } from "#ui/tables";
import {
  type CommerceOperation,
  type CommerceOperationPayment,
  commerceOperationKey,
  commerceSettlementActivityAt,
  isPaymentIssue,
  type OperationState,
  SHOP_PROVIDERS,
} from "../rules/commerce-operations";
import { commerceFundingText, commerceIssueText, commerceSettlementText } from "../rules/commerce-texts";
import { ShopAdminLink } from "./shop-admin-link";

/**
 * Typed against OperationState, so a state without a tone, or a tone the badge does not know,
 * fails to compile.
 */
const TONES = {
  attention: "destructive",
  in_progress: "warning",
  active: "success",
  cancelled: "outline",
} as const satisfies Record<OperationState, BadgeProps["variant"]>;

/**
 * Narrows the cell padding while the container is at least 40rem but below the 4xl step. The first
 * cell keeps a wider start padding, so the text does not touch the edge of the table.
 */
const CLOSE_IN_SMALL_WINDOWS = "@min-[40rem]:@max-4xl:px-2 @min-[40rem]:@max-4xl:first:ps-4";

/**
 * Returns a function bound to the current locale, which the column cells and the funding lines can
 * call freely without breaking the rules of hooks.
 */
function useTimeText(): (time: string) => string {
  const locale = useLocale();
  return (time) => {
    const date = new Date(time);
    // Text that is not a date leaves here unchanged, so its own spaces remain ordinary ones and it
    // may still wrap.
    if (Number.isNaN(date.getTime())) return time;
    // A date stays on one line.
    return dateFormats(locale).moment(date).replaceAll(" ", "\u00A0");
  };
}

type RetryProps = {
  /** The import that is being tried again, of whichever row. */
  retryingActivationId: string | null;
  /**
   * Called with the id of the import. The parent runs the change and reports progress back through
   * the retrying id.
   */
  onRetry: (activationId: string) => void;
};

/** The orders of a merchant's shops: what each is, where it stands, and what happens with its money. */
export function CommerceOperationsTable({ operations, ...retry }: RetryProps & { operations: CommerceOperation[] }) {
  const t = useTranslations("settingsPage.commerceOperations");
  const locale = useLocale();
  const timeText = useTimeText();
  // Built anew on each render because the cells capture the translations, the locale and the time
  // function. A memo around this list would have to depend on all of these and on the retry props.
  const columns: RecordTableColumn<CommerceOperation>[] = [
    {
      id: "order",
      header: t("table.order"),
      // The store label is cut to a fixed width, smaller still in a narrow container, so the title
      // attribute carries it in full.
      cell: ({ externalOrderNumber, provider, storeLabel }) => (
        <>
          <p className="font-medium">{externalOrderNumber}</p>
          <Small>{SHOP_PROVIDERS[provider]}</Small>
          <Small>
            <span title={storeLabel} className="block max-w-40 truncate @min-[40rem]:@max-4xl:max-w-24">
              {storeLabel}
            </span>
          </Small>
        </>
      ),
    },
    {
      id: "state",
      header: t("table.state"),
      // This cell and the funding cell both work out the issue text, and opposite answers of
      // isPaymentIssue decide which shows it. Changing one condition alone would show an issue
      // twice or not at all.
      cell: (operation) => {
        const issue = commerceIssueText(operation, t);
        return (
          <>
            <Badge variant={TONES[operation.operationState]}>{t(`states.${operation.operationState}`)}</Badge>
            {issue && !isPaymentIssue(operation.issueCode) && <Small>{issue}</Small>}
          </>
        );
      },
    },
    {
      id: "funding",
      header: t("table.funding"),
      // Takes the issues that concern the payment, next to the funding sentence they explain. The
      // details below need a payment, but the sentence is shown without one too.
      cell: (operation) => {
        const issue = commerceIssueText(operation, t);
        return (
          <>
            <p>{commerceFundingText(operation, t)}</p>
            {issue && isPaymentIssue(operation.issueCode) && <Small>{issue}</Small>}
            {operation.payment && <FundingDetails payment={operation.payment} />}
          </>
        );
      },
    },
    {
      id: "settlement",
      header: t("table.settlement"),
      // The sentence is always shown, and the date only when the payment has some settlement
      // activity to report.
      cell: (operation) => {
        const settledAt = commerceSettlementActivityAt(operation.payment);
        return (
          <>
            <p>{commerceSettlementText(operation, t, locale)}</p>
            {settledAt && <Small>{t("settlement.activityAt", { date: timeText(settledAt) })}</Small>}
          </>
        );
      },
    },
    {
      id: "updated",
      header: t("table.updated"),
      headerClassName: "@min-[40rem]:@max-5xl:hidden",
      className: "text-trovela-grey @min-[40rem]:@max-5xl:hidden",
      // Header and cell carry the same hiding classes, from 40rem up to the 5xl step. They have to
      // match, or the headers would stand above the wrong columns.
      cell: ({ updatedAt }) => timeText(updatedAt),
    },
    {
      id: "actions",
      header: t("table.actions"),
      // The spread passes on the retrying id and the callback, the two props left over once the
      // operations are taken out.
      cell: (operation) => <Actions operation={operation} {...retry} />,
    },
  ];
  // Each column's own classes are joined with the tighter padding, so the hidden column keeps its
  // hiding classes. Rows are identified by commerceOperationKey and not by position, which matters
  // as the list grows and is refetched.
  return (
    <RecordTable
      ariaLabel={t("title")}
      columns={columns.map((column) => ({
        ...column,
        className: cn(column.className, CLOSE_IN_SMALL_WINDOWS),
        headerClassName: cn(column.headerClassName, CLOSE_IN_SMALL_WINDOWS),
      }))}
      records={operations}
      getId={commerceOperationKey}
      rowClassName="align-top text-sm"
      size="compact"
      tone="brand"
    />
  );
}

/**
 * Allows wrapping within a limited width, which keeps one long sentence from pushing the other
 * columns aside. The cells read this constant at render time, so its place below them is no
 * problem.
 */
const Small = ({ children }: { children: ReactNode }) => (
  <div className="max-w-52 whitespace-normal text-trovela-grey text-xs">{children}</div>
);

/**
 * Adds what the funding sentence leaves out. A payment with 0 attempts, no hold expiry and no held
 * amount renders an empty fragment.
 */
function FundingDetails({ payment }: { payment: CommerceOperationPayment }) {
  const t = useTranslations("settingsPage.commerceOperations.funding");
  const locale = useLocale();
  const timeText = useTimeText();
  const { amountAuthorized, authorizationState, settlementState, authorizationAttemptCount: attempts } = payment;
  // Settlement that has left "not_started" is enough by itself, so the amount stays visible after
  // the authorization has moved on to another state. An amount of 0 cents is left out even then.
  const isHeld = authorizationState === "authorized" || settlementState !== "not_started";
  // An attempt takes its date from the authorization and falls back to the payment's last change.
  // So 2 attempts without an authorization time still get a date.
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
 * Offers only the steps that the order's own data allows. The retry needs the "dead_letter" status
 * and an activation id, and each link needs its own field.
 */
function Actions({ operation, retryingActivationId, onRetry }: RetryProps & { operation: CommerceOperation }) {
  const t = useTranslations("settingsPage.commerceOperations.actions");
  const { activationId, activationStatus, payment, trovelaOrderId, sourceAdminUrl, provider } = operation;
  // Orders without an import have a null id, and null would match the null that means no retry is
  // running.
  const isRetrying = activationId !== null && activationId === retryingActivationId;
  // A local helper, not a component, so that each condition below stays one line. It does not
  // escape anything: ids are encoded where the address is put together.
  const link = (href: string, label: string) => (
    <DashboardLink href={href} className={buttonVariants({ variant: "outline", size: "chat" })}>
      {label}
    </DashboardLink>
  );
  // One running retry disables the retry buttons of all rows, since the parent tracks a single id.
  // The spinner and the label tell which row it belongs to.
  return (
    <div className="flex flex-wrap items-start gap-1.5 @max-[40rem]:justify-end">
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
      {/* These two never stand below each other. */}
      <div className="flex gap-1.5">
        {trovelaOrderId && link(`/business/orders?orderId=${encodeURIComponent(trovelaOrderId)}`, t("viewDelivery"))}
        {sourceAdminUrl && (
          <ShopAdminLink isSign href={sourceAdminUrl} label={t("openSource", { provider: SHOP_PROVIDERS[provider] })} />
        )}
      </div>
    </div>
  );
}

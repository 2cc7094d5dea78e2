/*
 * Tells the payer what is left to do about a statement. The cases are tested in a fixed order and
 * the first match is drawn; only a statement that is no longer open, is neither paid, void nor
 * under review, is not collected by direct debit and has an IBAN reaches the transfer details. All
 * cases share one card frame.
 */
import type { ReactNode } from "react";
import { useTranslations } from "#ui/environment";
import { useStatementFormats } from "../data/use-statement-formats";
import { type BillingStatement, remainingCents, type StatementPaymentState } from "../rules/billing-statement";
import { CopyableValue } from "./copyable-value";

type StatementPaymentCardProps = { statement: BillingStatement; state: StatementPaymentState };

/** What is still to do about a statement: nothing, or a transfer with all that the bank asks for. */
export function StatementPaymentCard({ statement, state }: StatementPaymentCardProps) {
  const t = useTranslations("businessBilling.statements");
  const { day } = useStatementFormats();
  const { paidAt, dueAt, fundingInstructions } = statement;
  // Goes by the status and comes first, so that an open period never shows bank details.
  if (statement.status === "open") return <PaymentCard>{t("openPeriod")}</PaymentCard>;
  if (state === "paid") {
    return (
      <PaymentCard title={t("payment.paidTitle")}>
        {paidAt ? t("payment.paidOn", { date: day(paidAt) }) : t("payment.paid")}
      </PaymentCard>
    );
  }
  // This case and the next have to precede the ways to pay, or a statement under review or void
  // would still ask for money.
  if (state === "review") return <PaymentCard title={t("payment.reviewTitle")}>{t("payment.review")}</PaymentCard>;
  if (state === "void") return <PaymentCard title={t("payment.voidTitle")}>{t("payment.void")}</PaymentCard>;
  // The amount is collected, so no bank details appear, and an overdue statement gets the same
  // text.
  if (statement.paymentMethodKind === "sepa_debit") {
    return <PaymentCard title={t("payment.sepaTitle")}>{t("payment.sepa", { date: day(dueAt) })}</PaymentCard>;
  }
  // Missing instructions and an empty IBAN are treated alike: the transfer is announced, but
  // nothing can be copied yet.
  if (!fundingInstructions?.iban) {
    return <PaymentCard title={t("payment.transferTitle")}>{t("payment.preparing")}</PaymentCard>;
  }
  // The instructions are passed separately because the check above narrows this variable and not
  // the field of the statement.
  return <TransferCard statement={statement} state={state} instructions={fundingInstructions} />;
}

type TransferCardProps = StatementPaymentCardProps & {
  instructions: NonNullable<BillingStatement["fundingInstructions"]>;
};

/**
 * Once something has been received, that sum gets its own entry and the amount is labelled as
 * remaining. The figure comes from remainingCents in both cases; only the label changes.
 */
function TransferCard({ statement, state, instructions }: TransferCardProps) {
  const t = useTranslations("businessBilling.statements");
  const { day, money } = useStatementFormats();
  const { amountReceivedCents, currency, dueAt } = statement;
  const date = day(dueAt);
  const isOverdue = state === "overdue";
  // What is copied is exactly the text shown, so the amount reaches the clipboard formatted and
  // with its currency.
  const copyable = (value: string) => (
    <CopyableValue value={value} copyLabel={t("copy.action")} copiedLabel={t("copy.done")} />
  );
  return (
    <PaymentCard
      title={t("payment.transferTitle")}
      aside={
        <span className={isOverdue ? "text-destructive" : "text-trovela-grey"}>
          {isOverdue ? t("payment.overdue", { date }) : t("payment.due", { date })}
        </span>
      }
    >
      <dl className="grid gap-x-6 gap-y-3 text-trovela-navy sm:grid-cols-2">
        <Fact label={t("payment.payee")}>{instructions.accountHolderName}</Fact>
        <Fact label={t("payment.iban")}>{copyable(instructions.iban)}</Fact>
        <Fact label={t("payment.bic")}>{copyable(instructions.bic)}</Fact>
        <Fact label={t("payment.reference")}>{copyable(instructions.reference)}</Fact>
        {amountReceivedCents > 0 && <Fact label={t("payment.received")}>{money(amountReceivedCents, currency)}</Fact>}
        <Fact label={amountReceivedCents > 0 ? t("payment.remaining") : t("payment.amount")}>
          {copyable(money(remainingCents(statement), currency))}
        </Fact>
      </dl>
      <p className="mt-3">{t("payment.referenceHint")}</p>
    </PaymentCard>
  );
}

type PaymentCardProps = { title?: string; aside?: ReactNode; children: ReactNode };

/**
 * The aside is part of the heading row and appears only together with a title.
 */
const PaymentCard = ({ title, aside, children }: PaymentCardProps) => (
  <section className="rounded-xl border border-trovela-creme-dark p-4 text-sm text-trovela-grey">
    {title && (
      <div className="mb-2 flex flex-wrap items-baseline justify-between gap-2">
        <h3 className="font-semibold text-base text-trovela-navy">{title}</h3>
        {aside}
      </div>
    )}
    {children}
  </section>
);

/**
 * The minimum height equals that of the copy button, so facts with and without one line up.
 */
const Fact = ({ label, children }: { label: string; children: ReactNode }) => (
  <div>
    <dt className="text-trovela-grey">{label}</dt>
    <dd className="flex min-h-8 items-center font-medium">{children}</dd>
  </div>
);

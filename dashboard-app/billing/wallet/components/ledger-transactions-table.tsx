/*
 * Renders ledger entries as a table, or an empty state when there are none. Each row gets its
 * kind, status label and direction from the ledger-entry rules and adds only formatting and
 * layout. The kind supplies both the label and the tone, which in turn selects icon and colours.
 * Entries keep the order in which they are passed in.
 */
import { ArrowDownLeft, ArrowUpRight, Gift, ReceiptText } from "lucide-react";
import { DISPLAY_TIME_ZONE, formatMoney, withSign } from "#app/runtime";
import type { LedgerEntry } from "#sdk/gen/payments/v1/wallet_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge, cn } from "#ui/foundation";
import {
  EmptyState,
  TABLE_HEAD_ROW_CLASS,
  Table,
  TableBody,
  TableCell,
  TableHead,
  TableHeader,
  TableRow,
} from "#ui/tables";
import {
  isDebit,
  type LedgerEntryKind,
  ledgerEntryKind,
  ledgerStatusBadgeVariant,
  ledgerStatusLabelKey,
  manualBankStatusLabelKey,
} from "../rules/ledger-entry";

/**
 * An empty text becomes a dash and an unreadable one is shown as it is. The validity check has to
 * come first, because Intl formatting throws a RangeError on an invalid date. The fixed time zone
 * gives every viewer the same day for an entry, wherever the browser runs.
 */
const formatLedgerDate = (text: string, locale: string) => {
  if (!text) return "—";
  const date = new Date(text);
  if (Number.isNaN(date.getTime())) return text;
  return new Intl.DateTimeFormat(locale, {
    day: "2-digit",
    month: "short",
    year: "numeric",
    timeZone: DISPLAY_TIME_ZONE,
  }).format(date);
};

/** The movements of an account, as they come. */
export function LedgerTransactionsTable({ entries }: { entries: readonly LedgerEntry[] }) {
  const t = useTranslations("businessBilling");
  if (entries.length === 0) {
    return (
      <div className="rounded-2xl bg-white p-5">
        <EmptyState icon={ReceiptText} title={t("empty.title")} description={t("empty.description")} />
      </div>
    );
  }
  // Rows without an id fall back on their position as key, so that several of them don't collide.
  return (
    <div className="overflow-x-auto rounded-xl bg-white">
      <Table className="text-sm" aria-label={t("transactions.title")}>
        <TableHeader className="max-sm:hidden">
          <TableRow tone="brand" className={TABLE_HEAD_ROW_CLASS}>
            <TableHead size="compact">{t("transactions.date")}</TableHead>
            <TableHead size="compact">{t("transactions.type")}</TableHead>
            <TableHead size="compact">{t("transactions.status")}</TableHead>
            <TableHead size="compact" className="text-end">
              {t("transactions.amount")}
            </TableHead>
          </TableRow>
        </TableHeader>
        <TableBody>
          {entries.map((entry, index) => (
            <LedgerRow key={entry.id || `entry-${index}`} entry={entry} />
          ))}
        </TableBody>
      </Table>
    </div>
  );
}

function LedgerRow({ entry }: { entry: LedgerEntry }) {
  const t = useTranslations("businessBilling");
  const tEarnings = useTranslations("earningsScreen");
  const locale = useLocale();
  const { effectiveStatus, amountCents, currency } = entry;
  const kind = ledgerEntryKind(entry);
  const statusKey = ledgerStatusLabelKey(effectiveStatus);
  const manualKey = manualBankStatusLabelKey(entry);
  // The first label that exists wins: manual bank status, general status, the raw status text,
  // then a dash. The badge colour follows effectiveStatus even where the manual label supplies the
  // words.
  const status = manualKey ? tEarnings(manualKey) : statusKey ? t(statusKey) : effectiveStatus || "—";
  // Decides both the sign and the colour of the amount. A zero amount gets no sign but keeps the
  // colour.
  const isOut = isDebit(entry);
  const amount = formatMoney(amountCents, currency || "EUR", locale);
  // On small screens the row becomes a two-column grid. Kind and amount have no order of their own
  // and so come first, with date (3) and status (4) on the line below. The header is hidden there,
  // as its columns would no longer match.
  return (
    <TableRow
      tone="brand"
      className="max-sm:grid sm:h-13 max-sm:grid-cols-[1fr_auto] max-sm:items-center max-sm:gap-1 max-sm:py-3 max-sm:[&>td]:py-0"
    >
      <TableCell size="compact" className="whitespace-nowrap max-sm:order-3 max-sm:text-trovela-grey">
        {formatLedgerDate(entry.createdAt, locale)}
      </TableCell>
      <TableCell size="compact">
        <span className="flex items-center gap-2.5">
          <LedgerEntryIcon kind={kind} />
          {t(kind.labelKey)}
        </span>
      </TableCell>
      <TableCell size="compact" className="max-sm:order-4 max-sm:text-end">
        <Badge variant={ledgerStatusBadgeVariant(effectiveStatus)}>{status}</Badge>
      </TableCell>
      <TableCell
        size="compact"
        className={cn("text-end font-semibold tabular-nums", isOut ? "text-trovela-navy" : "text-green-text")}
      >
        {Number(amountCents) === 0 ? amount : withSign(isOut ? "-" : "+", amount)}
      </TableCell>
    </TableRow>
  );
}

/**
 * The keys must cover every value of kind.tone, or the lookup in LedgerEntryIcon has nothing to
 * take apart.
 */
const tones = {
  in: { icon: ArrowDownLeft, look: "bg-green-bg text-green-text" },
  out: { icon: ArrowUpRight, look: "bg-trovela-creme text-trovela-navy" },
  gift: { icon: Gift, look: "bg-violet-bg text-violet-text" },
};

function LedgerEntryIcon({ kind }: { kind: LedgerEntryKind }) {
  const { icon, look } = tones[kind.tone];
  // Fees swap the icon but keep the colours of their tone. The test asks whether isFee is present,
  // not whether it is true, so a kind with isFee set to false would count as a fee too.
  const Icon = "isFee" in kind ? ReceiptText : icon;
  return (
    <span className={cn("flex size-7 shrink-0 items-center justify-center rounded-full", look)}>
      <Icon aria-hidden="true" className="size-4" />
    </span>
  );
}

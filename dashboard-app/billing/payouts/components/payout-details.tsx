import type { ReactNode } from "react";
import { dateFormats, formatMoney } from "#app/runtime";
import { useLocale, useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { usePayoutDetails } from "../data/use-payouts";
import type { WorkspacePayoutsClient } from "../data/workspace-payouts";

type PayoutDetailsProps = { client: WorkspacePayoutsClient; payoutId: string };

/** Where a payout went, and what happened to it on the way. */
export function PayoutDetails({ client, payoutId }: PayoutDetailsProps) {
  const t = useTranslations("payoutBank.history");
  const locale = useLocale();
  const { data: payout, isPending, error, isFetching, refetch } = usePayoutDetails(client, payoutId);
  if (isPending) {
    return (
      <p role="status" className="text-sm text-trovela-grey">
        {t("loading")}
      </p>
    );
  }
  if (error) {
    return (
      <div className="flex flex-col items-start gap-3">
        <p role="alert" className="text-destructive text-sm">
          {t("details.error")}
        </p>
        <Button variant="outline" size="sm" disabled={isFetching} onClick={() => void refetch()}>
          {t("refresh")}
        </Button>
      </div>
    );
  }

  const { destination, events } = payout;
  const time = dateFormats(locale).moment;
  return (
    <div className="flex flex-col gap-6">
      <div>
        <p className="font-semibold text-3xl tabular-nums">
          {formatMoney(payout.amountCents, payout.currency, locale)}
        </p>
        <p className="mt-1 text-sm text-trovela-grey">{t(`status.${payout.status}`)}</p>
      </div>
      <dl className="flex flex-col gap-4">
        <Fact label={t("details.destination")}>
          {destination ? (
            <>
              {destination.holder}
              <br />
              {destination.mask}
            </>
          ) : (
            t("details.destinationUnavailable")
          )}
        </Fact>
        <Fact label={t("details.method")}>{t(`details.methods.${payout.method}`)}</Fact>
        {payout.feeCents > 0 && (
          <Fact label={t("details.platformFee")}>{formatMoney(payout.feeCents, payout.currency, locale)}</Fact>
        )}
        {payout.remittance && <Fact label={t("details.remittance")}>{payout.remittance}</Fact>}
        <Fact label={t("details.reference")}>{payout.id}</Fact>
      </dl>
      <section>
        <h3 className="font-semibold text-base">{t("details.activity")}</h3>
        {payout.historyIncomplete && <p className="mt-1 text-sm text-trovela-grey">{t("details.incomplete")}</p>}
        <ol className="mt-3 flex flex-col gap-3">
          {events.map(({ kind, recordedAt }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the same step can be there twice, and steps never move
            <li key={index} className="text-sm">
              <span className="block">{t(`details.events.${kind}`)}</span>
              {recordedAt && <span className="block text-trovela-grey">{time(recordedAt)}</span>}
            </li>
          ))}
        </ol>
      </section>
    </div>
  );
}

const Fact = ({ label, children }: { label: string; children: ReactNode }) => (
  <div>
    <dt className="text-sm text-trovela-grey">{label}</dt>
    <dd className="mt-0.5 break-words text-sm">{children}</dd>
  </div>
);

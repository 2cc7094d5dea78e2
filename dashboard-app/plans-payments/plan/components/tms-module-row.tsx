/*
 * Renders one module as a list item with its name, standing, price and an optional action. The
 * parent supplies the status and a finished action node, so the row holds no state and changes
 * nothing itself. The standing appears in one of two places: grey text after the name for ending
 * and paused modules, a badge for trials. The item id is built from the module id, which lets the
 * section scroll to it.
 */
import type { Timestamp } from "@bufbuild/protobuf/wkt";
import type { ReactNode } from "react";
import {
  formatTmsDate,
  formatTmsMoney,
  localizedTmsCopy,
  type TmsModulePrice,
  type TmsModuleWithStatus,
} from "#app/plans-payments/contract";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge, cn } from "#ui/foundation";

type TmsModuleRowProps = TmsModuleWithStatus & {
  currency: string;
  /** A link has brought the user here for this module. */
  isCurrent: boolean;
  /** The module as a coming price list has it. */
  next: TmsModulePrice | undefined;
  /**
   * Needed together with next: without this date a changed price is not announced.
   */
  nextFrom: Timestamp | undefined;
  action: ReactNode;
};

/** One module: what it does, what it costs and where it stands. */
export function TmsModuleRow({ module, status, currency, isCurrent, next, nextFrom, action }: TmsModuleRowProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.modulesSection");
  const locale = useLocale();
  const copy = localizedTmsCopy(module.copy, locale);
  const money = (cents: number) => formatTmsMoney(cents, currency, locale);
  const dayOf = (day: Date | undefined) => (day ? formatTmsDate(day, locale, "long") : "");
  // Gives undefined for a meter the module has no usage price for, and the matching fact is then
  // left out of the price line.
  const priceOf = (meter: string) => module.usage.find((price) => price.meter === meter);
  const [ai, ecmr] = [priceOf("ai_request"), priceOf("ecmr_issued")];

  // An empty string hides the separator dot along with the text, which is the case for active,
  // trial and unused modules.
  const state = () => {
    if (status.kind === "ending") return t("stateEnding", { date: dayOf(status.until) });
    return status.kind === "paused" ? t("statePaused") : "";
  };
  const price = [
    t("price", { amount: money(module.monthlyAmountCents) }),
    ai && t("aiIncluded", { included: ai.includedUnits }),
    ecmr && t("ecmrPrice", { amount: money(ecmr.amountCents) }),
  ];
  // A module missing from the coming list falls back to its present fee, so the comparison below
  // finds no change. With 1900 now and 2400 next the note shows 2400; with 1900 in both it stays
  // away.
  const nextCents = next?.monthlyAmountCents ?? module.monthlyAmountCents;

  return (
    <li
      id={`tms-module-${module.id}`}
      aria-current={isCurrent || undefined}
      className={cn(
        "flex items-center gap-4 py-4",
        isCurrent && "ring-2 ring-trovela-blue ring-inset first:rounded-t-2xl last:rounded-b-2xl",
      )}
    >
      <div className="min-w-0 flex-1 text-sm">
        <p className="flex flex-wrap items-center gap-2">
          <span>
            <span className="font-medium">{copy.name || module.id}</span>
            {state() && <span className="text-trovela-grey"> · {state()}</span>}
          </span>
          {status.kind === "trial" && (
            <Badge variant="info">
              {status.until ? t("trialUntil", { date: dayOf(status.until) }) : t("trialFree")}
            </Badge>
          )}
        </p>
        {copy.summary && <p className="mt-0.5 text-trovela-grey">{copy.summary}</p>}
        <p className="mt-1 tabular-nums">{joinFacts(price)}</p>
        {nextCents !== module.monthlyAmountCents && nextFrom && (
          <p className="mt-0.5 text-trovela-grey">
            {t("nextPrice", { amount: money(nextCents), date: formatTmsDate(nextFrom, locale, "long") })}
          </p>
        )}
      </div>
      {action && <div className="shrink-0">{action}</div>}
    </li>
  );
}

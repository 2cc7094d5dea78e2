/*
 * Confirms a concluded contract as a list of label and value rows, with a notice about the volume
 * ceiling and a link back to the plans. The contract and price list are first reduced to a
 * selection, and the rows, the overage text and the notice are all worded from that. Figures for
 * the ceiling appear only when the selection is firm, so an estimate is never presented as
 * something agreed. It holds no state and changes nothing.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { CircleCheck } from "lucide-react";
import {
  formatTmsDate,
  formatTmsMoney,
  localizedTmsCopy,
  TMS_BILLING_PLANS_PATH,
  type TmsPriceList,
  tmsCeilingNoticeThreshold,
  tmsContractSelection,
  tmsDateOf,
  tmsModuleDisplayName,
  tmsTermName,
  tmsUnitPriceAbove,
} from "#app/plans-payments/contract";
import { useTmsPaymentLabel } from "#app/plans-payments/contract-view";
import { DashboardLink, useNow } from "#app/runtime";
import { TmsCommitmentState, type TmsContract } from "#sdk/gen/payments/v1/tms_contract_pb";
import { joinWords } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { buttonVariants } from "#ui/foundation";

type TmsCheckoutDoneProps = { contract: TmsContract; priceList: TmsPriceList };

/** What has just been agreed. */
export function TmsCheckoutDone({ contract, priceList }: TmsCheckoutDoneProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.checkout.done");
  const tOverage = useTranslations("billingPage.fleetSubscription.tmsContract.overage");
  const locale = useLocale();
  const now = useNow();
  const paymentLabel = useTmsPaymentLabel();
  const count = (units: number) => units.toLocaleString(locale);
  const money = (cents: number) => formatTmsMoney(cents, priceList.currency, locale);
  const longDate = (day: Date) => formatTmsDate(day, locale, "long");

  const selection = tmsContractSelection(contract, priceList, undefined);
  // An estimated selection still fills the modules row, but its units and cents are held back: the
  // ceiling and overage rows and the notice all hang on `firm`.
  const firm = selection && !selection.estimated ? selection : undefined;
  // Null covers two cases, no firm ceiling and no unit price above it; the texts below then leave
  // the price out.
  const unitAbove = firm ? tmsUnitPriceAbove(priceList, firm.units) : null;
  const isCommitted = contract.state === TmsCommitmentState.COMMITTED;
  // The free time counts only for a committed contract whose trial ends strictly later than now. A
  // trial that ends at this very millisecond gives no date, so both the lead and the free-until
  // row fall back.
  const freeEnd = isCommitted && contract.trialEndsAt && timestampDate(contract.trialEndsAt).getTime() > now;
  const freeUntil = freeEnd ? tmsDateOf(contract.trialEndsAt) : undefined;
  const term = tmsTermName(contract.term);
  const lastDay = tmsDateOf(contract.commitmentEndsAt);

  // With a firm ceiling the plan is named by its units. Otherwise the name from the price list is
  // used, and `||` lets an empty name fall through to the general wording as well.
  const plan = () => {
    if (firm) return t("planValue", { units: count(firm.units) });
    return localizedTmsCopy(priceList.disposition.copy, locale).name || t("planValueNoCeiling");
  };
  // Follows the order of the price list, not that of the contract. Without a selection the list is
  // empty, and the modules row is then left out altogether.
  const modules = priceList.modules
    .filter(({ id }) => selection?.moduleIds.includes(id))
    .map(({ id }) => tmsModuleDisplayName(priceList, id, locale));
  // A firm selection that stops at its ceiling wins over any unit price; after that, the wording
  // depends on whether a price above the ceiling is known.
  const overage = () => {
    if (firm?.stops) return tOverage("stop");
    return unitAbove === null ? tOverage("continue") : tOverage("continueValue", { unit: money(unitAbove) });
  };
  // The stop case comes first because nothing is billed beyond a ceiling that stops, so a unit
  // price must not be mentioned there. Without a firm ceiling there is no notice, and its box is
  // not drawn.
  const notice = () => {
    if (!firm) return undefined;
    const threshold = count(tmsCeilingNoticeThreshold(firm.units));
    const ceiling = count(firm.units);
    if (firm.stops) return t("noticeStop", { threshold });
    if (unitAbove === null) return t("notice", { threshold, ceiling });
    return t("noticeUnit", { threshold, ceiling, unit: money(unitAbove) });
  };
  // Entries that are false or undefined are skipped when drawn, which lets a row be switched off
  // in place. The label doubles as the React key, so two rows shown together need different
  // labels.
  const rows: (readonly [label: string, value: string] | false | undefined)[] = [
    [t("plan"), plan()],
    selection && [t("modules"), joinWords(modules) || t("modulesNone")],
    term && [
      t("term"),
      term === "annual" ? t("termAnnual", { date: lastDay ? longDate(lastDay) : "" }) : t("termMonthly"),
    ],
    firm && [t("ceiling"), t("ceilingValue", { amount: money(firm.cents) })],
    firm && [tOverage("title", { ceiling: count(firm.units) }), overage()],
    [t("payment"), paymentLabel(contract.collectionMethod, contract.paymentMethod)],
    freeUntil && [t("freeUntil"), longDate(freeUntil)],
  ];

  return (
    <section className="mx-auto max-w-2xl rounded-2xl bg-white p-6 shadow-xs sm:p-8">
      <CircleCheck aria-hidden="true" className="size-10 text-green-text" />
      <h2 className="mt-3 font-semibold text-2xl">{t("title")}</h2>
      <p role="status" className="mt-1 text-trovela-grey">
        {freeUntil ? t("leadFreeStart", { date: longDate(freeUntil) }) : t("lead")}
      </p>
      <dl className="mt-6 text-sm [&>*+*]:border-trovela-creme [&>*+*]:border-t">
        {rows.map(
          (row) =>
            row && (
              <div key={row[0]} className="flex justify-between gap-6 py-3">
                <dt className="text-trovela-grey">{row[0]}</dt>
                <dd className="text-end">{row[1]}</dd>
              </div>
            ),
        )}
      </dl>
      {notice() && <p className="mt-4 rounded-lg bg-trovela-creme/40 p-3 text-sm">{notice()}</p>}
      <DashboardLink href={TMS_BILLING_PLANS_PATH} className={buttonVariants({ size: "sm", className: "mt-6 px-5" })}>
        {t("toPlan")}
      </DashboardLink>
    </section>
  );
}

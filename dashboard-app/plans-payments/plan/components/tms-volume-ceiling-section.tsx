/*
 * Shows the month's orders of a fleet beside its volume ceiling, and lets the user change the
 * ceiling or lift a stop. Usage and ceiling arrive as props; the section derives from them whether
 * orders are paused, and that one flag picks the icon, the colours, the live status role and the
 * resume button. Resuming and undoing it share one mutation, while the drawer holds the form for
 * the ceiling itself. Missing usage or a missing ceiling removes the gauge, but the status text
 * and the button to the drawer stay.
 */
import { CirclePause, Info } from "lucide-react";
import { useState } from "react";
import {
  formatTmsDate,
  formatTmsMoney,
  formatTmsMonth,
  renewalChoiceFromOverage,
  type TmsContractSelection,
  type TmsOverage,
  type TmsPriceList,
  tmsDateOf,
  tmsDaysLeft,
  tmsGaugePercent,
  tmsUnitPriceAbove,
  useSetTmsVolumeCeiling,
} from "#app/plans-payments/contract";
import { useNow } from "#app/runtime";
import { trackEvent } from "#app/runtime/analytics";
import type { GetTmsUsageResponse } from "#sdk/gen/payments/v1/fleet_billing_pb";
import type { TmsContract } from "#sdk/gen/payments/v1/tms_contract_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, cn, Progress } from "#ui/foundation";
import { Drawer, DrawerPanel, DrawerPanelHeader } from "#ui/overlays";
import { toast } from "#ui/toast";
import { TmsVolumeCeilingForm } from "./tms-volume-ceiling-form";

type TmsVolumeCeilingSectionProps = {
  contract: TmsContract;
  priceList: TmsPriceList;
  usage: GetTmsUsageResponse | undefined;
  /**
   * Undefined when there is no ceiling to show. The plan page also passes undefined when the
   * selection is only estimated.
   */
  ceiling: Pick<TmsContractSelection, "units" | "cents" | "stops"> | undefined;
  /** The price for so many orders is agreed in person. */
  isIndividual: boolean;
};

/** The month's orders against the limit that the fleet has set, and what happens beyond it. */
export function TmsVolumeCeilingSection({
  contract,
  priceList,
  usage,
  ceiling,
  isIndividual,
}: TmsVolumeCeilingSectionProps) {
  const tHeader = useTranslations("fleetPlan.header");
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.volume");
  const tCommon = useTranslations("common");
  const locale = useLocale();
  const now = useNow();
  const setCeiling = useSetTmsVolumeCeiling(contract.organizationId);
  // The form is mounted only while this is true, so its own state starts afresh at each opening.
  const [isOpen, setOpen] = useState(false);

  const count = (units: number) => units.toLocaleString(locale);
  const money = (cents: number) => formatTmsMoney(cents, priceList.currency, locale);
  // Stays undefined while usage is missing, so an unknown count is not taken for zero orders.
  const orders = usage && Number(usage.units);
  // Null without a ceiling. status() reads null as "no unit price to name" and then picks the
  // texts without one.
  const unitAbove = ceiling ? tmsUnitPriceAbove(priceList, ceiling.units) : null;
  // Reaching the ceiling is enough to pause: with a stopping ceiling of 500, 500 orders pause and
  // 499 do not. Unknown usage does not pause.
  const isPaused = ceiling?.stops === true && orders !== undefined && orders >= ceiling.units;

  // The order of the checks matters: no ceiling first, then paused, then stopping but not yet
  // reached. What is left are ceilings beyond which orders continue, and the lines below rely on
  // that.
  const status = () => {
    if (!ceiling) return isIndividual ? tHeader("individual") : t("none");
    const limit = count(ceiling.units);
    const amount = money(ceiling.cents);
    const lastDay = tmsDateOf(usage?.monthEnd);
    if (isPaused) return t("paused", { ceiling: limit, date: lastDay ? formatTmsDate(lastDay, locale, "long") : "" });
    if (ceiling.stops) return t("withinStop", { ceiling: limit, amount });
    // Strictly more, unlike the pause: where orders continue, 500 of 500 is still within the
    // ceiling and 501 is over it.
    const isOver = orders !== undefined && orders > ceiling.units;
    if (unitAbove === null)
      return isOver ? t("overNoUnit", { ceiling: limit }) : t("withinNoUnit", { ceiling: limit, amount });
    const unit = money(unitAbove);
    return isOver ? t("over", { ceiling: limit, unit }) : t("within", { ceiling: limit, amount, unit });
  };
  // Sends the overage choice alone; the ceiling's units are not part of the change. Without a
  // ceiling nothing is sent and onSuccess does not run.
  const setOverage = (overage: TmsOverage, onSuccess: () => void) => {
    if (!ceiling) return;
    setCeiling.mutate(
      { volumeCeilingOverage: renewalChoiceFromOverage(overage) },
      {
        onSuccess: () => {
          // Tracked after success, so a failed change leaves no event. An undo passes through here
          // too and is tracked as a change of its own.
          trackEvent("tms_volume_ceiling_changed", { volume_ceiling: ceiling.units, volume_overage: overage });
          onSuccess();
        },
        onError: () => toast.error(t("failed")),
      },
    );
  };
  // The undo sends "stop" down the same path with an empty follow-up, so it raises no second
  // success toast. The fallback to 0 is not shown to the user, since setOverage returns early when
  // there is no ceiling.
  const resume = () =>
    setOverage("continue", () =>
      toast.success(t("resumed", { ceiling: count(ceiling?.units ?? 0) }), {
        actionProps: { children: t("resumeUndo"), onClick: () => setOverage("stop", () => {}) },
      }),
    );
  const Icon = isPaused ? CirclePause : Info;

  return (
    <section aria-labelledby="tms-volume">
      <h3 id="tms-volume" className="mb-3 font-semibold text-lg">
        {usage?.monthStart ? t("title", { month: formatTmsMonth(usage.monthStart, locale) }) : t("sheetTitle")}
      </h3>
      <div className="flex flex-col gap-4 rounded-2xl border border-trovela-creme bg-white p-4">
        {ceiling && orders !== undefined && (
          <div>
            <div className="mb-2 flex items-baseline gap-2">
              <span className="font-semibold text-2xl tabular-nums">{count(orders)}</span>
              <span className="text-sm">{t("ofCeiling", { ceiling: count(ceiling.units) })}</span>
              {usage?.monthEnd && (
                <span className="ms-auto text-sm text-trovela-grey">
                  {t("daysLeft", { days: tmsDaysLeft(usage.monthEnd, now) })}
                </span>
              )}
            </div>
            <Progress
              aria-label={t("ofCeiling", { ceiling: count(ceiling.units) })}
              value={tmsGaugePercent({ units: orders, limit: ceiling.units })}
            />
          </div>
        )}
        <div
          {...(isPaused && { role: "status" })}
          className={cn(
            "flex items-start gap-3 rounded-lg p-3 text-sm",
            isPaused ? "bg-amber-bg text-amber-text" : "bg-trovela-creme/40",
          )}
        >
          <Icon aria-hidden="true" className="mt-0.5 size-4 shrink-0" />
          <p className="min-w-0 flex-1">{status()}</p>
          {isPaused && (
            <Button variant="outline" size="chat" disabled={setCeiling.isPending} onClick={resume}>
              {t("resume")}
            </Button>
          )}
        </div>
        <Button variant="outline" size="chat" className="self-start" onClick={() => setOpen(true)}>
          {ceiling ? t("change") : t("set")}
        </Button>
      </div>
      <Drawer open={isOpen} onOpenChange={setOpen}>
        <DrawerPanel showBackdrop>
          <DrawerPanelHeader title={t("sheetTitle")} closeLabel={tCommon("close")} />
          {isOpen && (
            <TmsVolumeCeilingForm
              contract={contract}
              priceList={priceList}
              current={ceiling?.units}
              currentOverage={ceiling?.stops ? "stop" : "continue"}
              recentUnits={usage?.recentUnits === undefined ? undefined : Number(usage.recentUnits)}
              onDone={() => setOpen(false)}
            />
          )}
        </DrawerPanel>
      </Drawer>
    </section>
  );
}

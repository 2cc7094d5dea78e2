/*
 * Shows an application's plate and status, four figures about its proofs and, if asked to, the
 * switch that lets drivers upload. The figures may arrive later than the rest, so each card tells
 * "not read yet" from a real zero. The policy props are not used by the overview itself but handed
 * on as a bundle to the control, which saves a change through the given callback and reports the
 * outcome as a toast.
 */
import { CalendarCheck, Clock, Images, Percent } from "lucide-react";
import { useId } from "react";
import { plateLabel } from "#app/fleet/vehicles";
import { refusalText } from "#app/runtime";
import type { BannerApplication } from "#sdk/gen/promotions/v1/promotions_pb";
import { Switch } from "#ui/fields";
import { Badge } from "#ui/foundation";
import { toast } from "#ui/toast";
import { type BannerFigures, coverageTone } from "../rules/proof-figures";
import { BannerKpiCard } from "./banner-kpi-card";
import { applicationLook, type BannerCopyScope, useBannerTexts } from "./banner-texts";

type BannerApplicationOverviewProps = {
  application: BannerApplication;
  canManage: boolean;
  canDriversUpload: boolean;
  isUpdating: boolean;
  /**
   * Has to reject when saving fails: the control takes a resolved promise as success.
   */
  setCanDriversUpload: (isAllowed: boolean) => Promise<unknown>;
  /** Missing until the photos have been read. */
  figures: BannerFigures | undefined;
  copyScope: BannerCopyScope;
  /**
   * When false, the policy props are still required but have no effect.
   */
  showPolicyControl: boolean;
};

/** The vehicle's place in the programme, and how well its months are covered. */
export function BannerApplicationOverview({
  application,
  figures,
  copyScope,
  showPolicyControl,
  ...policy
}: BannerApplicationOverviewProps) {
  const t = useBannerTexts(copyScope);
  const { key, variant } = applicationLook(application.status);
  // Defaults stand in while figures is undefined. pendingCount becomes 0, not a dash, because its
  // tone compares it with a number; its card therefore asks figures itself whether to print the
  // count. With no figures it shows "—" in neutral, with 0 it shows "0" in neutral, with 2 it
  // shows "2" as a warning. thisMonthCoverage has no default, so a real 0 prints "0%" and only
  // undefined prints the dash.
  const { monthsCovered = "—", pendingCount = 0, thisMonthCoverage, totalApproved = "—" } = figures ?? {};
  return (
    <section className="flex flex-col gap-5 rounded-2xl bg-white p-5 shadow-xs sm:p-6">
      <header className="flex flex-wrap items-start justify-between gap-4">
        <div className="flex items-center gap-3">
          <h3 className="font-semibold text-lg">
            {plateLabel({ licensePlate: application.plateSnapshot }) || t("application.title")}
          </h3>
          <Badge variant={variant}>{t(`applicationStatus.${key}`)}</Badge>
        </div>
        {showPolicyControl && <PolicyControl copyScope={copyScope} {...policy} />}
      </header>
      <dl className="grid grid-cols-2 gap-3 @4xl:grid-cols-4">
        <BannerKpiCard
          icon={CalendarCheck}
          label={t("kpis.monthsCovered")}
          hint={t("kpis.monthsCoveredHint")}
          value={monthsCovered}
        />
        <BannerKpiCard
          icon={Clock}
          label={t("kpis.pendingProofs")}
          hint={t("kpis.pendingProofsHint")}
          value={figures ? pendingCount : "—"}
          tone={pendingCount > 0 ? "warning" : "neutral"}
        />
        <BannerKpiCard
          icon={Percent}
          label={t("kpis.thisMonthCoverage")}
          hint={t("kpis.thisMonthCoverageHint")}
          value={thisMonthCoverage === undefined ? "—" : `${thisMonthCoverage}%`}
          tone={coverageTone(thisMonthCoverage)}
        />
        <BannerKpiCard
          icon={Images}
          label={t("kpis.totalApproved")}
          hint={t("kpis.totalApprovedHint")}
          value={totalApproved}
        />
      </dl>
    </section>
  );
}

/**
 * Picked from the overview's props, so that the spread of the remaining props there keeps matching
 * what the control takes.
 */
type PolicyControlProps = Pick<
  BannerApplicationOverviewProps,
  "canManage" | "canDriversUpload" | "isUpdating" | "setCanDriversUpload" | "copyScope"
>;

/** Whether the fleet's drivers may send the photos themselves. */
function PolicyControl({
  canManage,
  canDriversUpload,
  isUpdating,
  setCanDriversUpload,
  copyScope,
}: PolicyControlProps) {
  const t = useBannerTexts(copyScope);
  // Unique per instance; it links the label to the switch, and with "-hint" added it links the
  // explanation for screen readers.
  const id = useId();
  // Keeps no state of its own: the switch shows canDriversUpload, so it moves when the owner
  // passes a new value, and after a failure there is nothing here to turn back.
  async function change(isAllowed: boolean) {
    try {
      // Awaited inside the try, so that the success toast cannot come before the answer and a
      // rejection ends in the catch instead of going unhandled.
      await setCanDriversUpload(isAllowed);
      toast.success(t("toast.policyUpdated"));
    } catch (error) {
      // The reason found in the error goes first; the general text is used when refusalText
      // returns null or undefined.
      toast.error(refusalText(error) ?? t("toast.policyUpdateError"));
    }
  }
  // The switch is locked during an update, so a second change cannot start before the first is
  // done. Viewers who may not manage see its position and an added sentence that says why it is
  // locked.
  return (
    <div className="flex max-w-sm items-start gap-4">
      <div className="min-w-0 text-sm">
        <label htmlFor={id} className="font-medium">
          {t("application.policyLabel")}
        </label>
        <p id={`${id}-hint`} className="text-trovela-grey">
          {t("application.policyHint")}
          {!canManage && ` ${t("application.managerOnly")}`}
        </p>
      </div>
      <Switch
        id={id}
        aria-describedby={`${id}-hint`}
        checked={canDriversUpload}
        disabled={!canManage || isUpdating}
        onCheckedChange={change}
      />
    </div>
  );
}

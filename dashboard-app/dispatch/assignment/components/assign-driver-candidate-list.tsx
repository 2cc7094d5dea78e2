/*
 * Renders drivers as a group of radio buttons in the order in which they come in, without sorting
 * them or keeping a choice of its own. The parent holds the selected id and learns of a click
 * through `onSelect`. The list works out which single row the tab key enters and passes that to
 * the rows, while key presses bubble up to one handler on the group. Whether a row can be chosen
 * is decided by `isCandidateSelectable`, which the assignment form also applies before it submits,
 * so the two agree.
 */
import { Sparkles } from "lucide-react";
import { memo } from "react";
import { isAssignableDriverState } from "#app/fleet/driver-presence";
import { DriverAvatar, useDriverPresenceLabel } from "#app/fleet/drivers";
import { relativeTime } from "#app/order-detail/components";
import { formatLocalDistance } from "#app/runtime";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge, cn } from "#ui/foundation";
import type { AssignCandidate } from "../rules/rank-assign-candidates";
import { moveInRadioGroup } from "./radio-keys";

type AssignDriverCandidateListProps = {
  /**
   * The order is taken as it stands, and it also decides which selectable driver the tab key
   * reaches first.
   */
  candidates: readonly AssignCandidate[];
  /**
   * May be null or name somebody who is not in `candidates`, such as a driver hidden by a search.
   * No row is checked then, and the tab key enters at the first selectable one.
   */
  selectedDriverId: string | null;
  onSelect: (driverId: string) => void;
  label: string;
};

/** Whether a driver can be given an order now. */
export const isCandidateSelectable = ({ blockedReason, operationalPresence }: AssignCandidate): boolean =>
  blockedReason === null && isAssignableDriverState(operationalPresence);

/** The fleet's drivers to choose from, the most suitable one first. */
export function AssignDriverCandidateList({
  candidates,
  selectedDriverId,
  onSelect,
  label,
}: AssignDriverCandidateListProps) {
  // The first ones may all be busy; the keyboard still has to find its way in.
  const reachable =
    candidates.find(({ driver }) => driver.id === selectedDriverId) ?? candidates.find(isCandidateSelectable);
  // `reachable` is an entry of the same array, so comparing by identity marks at most one row.
  // When nobody is selected and nobody is selectable it is undefined, and every row stays out of
  // the tab order.
  return (
    <div role="radiogroup" aria-label={label} onKeyDown={moveInRadioGroup} className="flex flex-col gap-0.5">
      {candidates.map((candidate) => (
        <CandidateRow
          key={candidate.driver.id}
          candidate={candidate}
          isSelected={candidate.driver.id === selectedDriverId}
          isReachable={candidate === reachable}
          onSelect={onSelect}
        />
      ))}
    </div>
  );
}

type CandidateRowProps = {
  candidate: AssignCandidate;
  isSelected: boolean;
  /** By the tab key; the arrows lead on from there. */
  isReachable: boolean;
  onSelect: (driverId: string) => void;
};

/**
 * Memoized by shallow comparison: a row is skipped only while its candidate object and `onSelect`
 * keep their identity.
 */
const CandidateRow = memo(function CandidateRow({ candidate, isSelected, isReachable, onSelect }: CandidateRowProps) {
  const t = useTranslations("fleetDispatch.assign");
  const { driver, blockedReason, operationalPresence, vehicleMismatch } = candidate;
  const isSelectable = isCandidateSelectable(candidate);
  // A recommended driver who is blocked or in a state that can't take orders loses the badge and
  // the highlight, so nothing advises a row that can't be clicked.
  const recommended = candidate.recommended && isSelectable;
  // `||` rather than `??`, so that an empty name also falls back to the id.
  const name = driver.name || driver.id;
  // The second line holds either the reason for the block or the facts, never both. A reason is
  // cut to one line, hence its full text in `title`. Rows outside the viewport are not laid out
  // and count as 54px high until they have been measured.
  return (
    // biome-ignore lint/a11y/useSemanticElements: a native radio button could not hold a row.
    <button
      type="button"
      role="radio"
      aria-checked={isSelected}
      disabled={!isSelectable}
      tabIndex={isReachable ? 0 : -1}
      onClick={() => onSelect(driver.id)}
      className={cn(
        "flex items-center gap-3 rounded-lg border border-transparent px-2.5 py-2 text-start outline-none [content-visibility:auto] [contain-intrinsic-size:auto_54px]",
        "focus-visible:ring-2 focus-visible:ring-trovela-blue enabled:hover:bg-trovela-surface",
        recommended && !isSelected && "bg-blue-surface",
        isSelected && "border-trovela-navy bg-trovela-surface",
        !isSelectable && "cursor-not-allowed opacity-60",
      )}
    >
      <DriverAvatar name={name} photoUrl={driver.profilePhotoUrl} presence={operationalPresence} alt="" />
      <span className="flex min-w-0 flex-1 flex-col">
        <span className="flex min-w-0 items-center gap-2">
          <span className="truncate font-medium">{name}</span>
          {blockedReason !== null && <Badge variant="destructive">{t("blocked")}</Badge>}
          {vehicleMismatch && <Badge variant="warning">{t("vehicleMismatch")}</Badge>}
          {recommended && (
            <Badge variant="info" className="gap-1">
              <Sparkles aria-hidden="true" className="size-3" />
              {t("recommended")}
            </Badge>
          )}
        </span>
        <span
          className={cn("text-trovela-grey text-xs", blockedReason !== null && "truncate")}
          title={blockedReason ?? undefined}
        >
          {blockedReason ?? <CandidateFacts candidate={candidate} />}
        </span>
      </span>
    </button>
  );
});

function CandidateFacts({ candidate }: { candidate: AssignCandidate }) {
  const t = useTranslations("fleetDispatch.assign");
  const locale = useLocale();
  const presenceLabel = useDriverPresenceLabel();
  const { driver, operationalPresence, distanceKm, etaMinutes, activeJobs } = candidate;
  // A missing date becomes an invalid one instead of throwing, and the NaN check below then drops
  // the fact.
  const lastSeen = new Date(driver.lastSeenAt ?? "");
  // For somebody available now the time of the last contact would add nothing.
  const isSeen = operationalPresence !== "available_now" && !Number.isNaN(lastSeen.getTime());
  // Facts that don't apply are handed over as `false`. Distance and arrival are tested against
  // null, so 0 km is still shown, whereas 0 active jobs are not. The hint at a hidden location
  // appears only when there is no distance to show.
  return joinFacts([
    presenceLabel(operationalPresence),
    isSeen && t("lastSeen", { time: relativeTime(lastSeen, locale) }),
    distanceKm !== null && formatLocalDistance(distanceKm, locale),
    etaMinutes !== null && t("etaApprox", { min: etaMinutes }),
    distanceKm === null && driver.locationRedacted && t("locationHidden"),
    activeJobs > 0 && t("activeJobs", { count: activeJobs }),
  ]);
}

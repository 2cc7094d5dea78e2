/*
 * Renders one mission from its prepared view: heading, state badge, progress, conditions that fold
 * out, and one action. The remaining orders are derived here from target and qualified, and choose
 * the headline. The props about joining are gathered in `joining` and passed on to MissionAction,
 * which decides between a join button, a link and nothing. The only state held here is whether the
 * conditions are open.
 */
import { ChevronDown, Sparkles, Target } from "lucide-react";
import { useId, useState } from "react";
import { DashboardLink, DISPLAY_TIME_ZONE } from "#app/runtime";
import { workspaceEntryPath } from "#app/session";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge, Button, buttonVariants, cn } from "#ui/foundation";
import { isMissionOpen, type MissionView, startsAutomatically } from "../rules/mission-view";
import { MissionConditions } from "./mission-conditions";
import { MissionProgress } from "./mission-progress";

type MissionCardProps = {
  view: MissionView;
  organizationType: string;
  isJoining: boolean;
  joinFailed: boolean;
  onJoin: (campaignId: string) => void;
  conditionsOpen?: boolean;
};

/** One mission: what there is to earn, how far it is, and what comes next. */
export function MissionCard({ view, organizationType, conditionsOpen = false, ...joining }: MissionCardProps) {
  const t = useTranslations("missions");
  const locale = useLocale();
  const conditionsId = useId();
  // The prop sets just the first state. A later change of it neither opens nor closes the
  // conditions unless the card is mounted anew.
  const [isOpen, setOpen] = useState(conditionsOpen);
  const { status, target, qualified, nextReward, cashReward, endsAt } = view;
  const Icon = view.welcome ? Sparkles : Target;
  // With a target of 10 and 7 qualified orders, 3 remain. Beyond the last tier, such as 25 of 20,
  // the difference is negative and is held at 0.
  const remaining = Math.max(0, target - qualified);

  // The first match wins, so a welcome mission is never labelled as a fleet reward. If nothing
  // applies the result is false and no line is drawn.
  function subtitle() {
    if (view.welcome) return t("welcomeAutomatic");
    if (view.fleetReward) return t("fleetReward");
    return startsAutomatically(view) && t("startsAutomatically", { amount: view.minimumTransport });
  }
  // Used just for missions with tiers. The singular text is chosen by hand at exactly 1 remaining
  // order, for cash and vouchers alike.
  function headline() {
    if (remaining === 0) return t("allEarned");
    const left = { count: remaining, amount: nextReward };
    if (cashReward) return t(remaining === 1 ? "nextCash_one" : "nextCash_other", left);
    return t(remaining === 1 ? "nextVoucher_one" : "nextVoucher_other", left);
  }
  const subline = subtitle();
  // Without an end there is no date and the line is left out. The time zone is given because the
  // device's own zone could otherwise move the end to a neighbouring day.
  const date = endsAt?.toLocaleDateString(locale, {
    day: "numeric",
    month: "short",
    year: "numeric",
    timeZone: DISPLAY_TIME_ZONE,
  });

  // The badge appears for the three closed states named here, so an open mission shows none. The
  // conditions are in the page only while open, which is why aria-controls is dropped when they
  // are closed: it would point to a missing id. A failed join is reported only while the mission
  // can still be joined.
  return (
    <article aria-label={view.title} className="flex flex-col gap-5 rounded-2xl bg-white p-5 shadow-xs sm:p-6">
      <header className="flex items-start gap-4">
        <span className="flex size-10 shrink-0 items-center justify-center rounded-lg bg-trovela-creme">
          <Icon aria-hidden="true" className="size-5" />
        </span>
        <div className="min-w-0 flex-1">
          <h3 className="font-semibold text-lg">{view.title}</h3>
          {subline && <p className="text-sm text-trovela-grey">{subline}</p>}
        </div>
        {(status === "completed" || status === "expired" || status === "budget_exhausted") && (
          <Badge variant={status === "completed" ? "success" : "secondary"}>{t(`states.${status}`)}</Badge>
        )}
      </header>
      {view.tiers.length > 0 && (
        <div className="flex flex-col gap-4">
          <p className="font-semibold">{headline()}</p>
          <MissionProgress view={view} />
          {view.pending > 0 && <p className="text-sm text-trovela-grey">{t("pending", { count: view.pending })}</p>}
        </div>
      )}
      <footer className="flex flex-wrap items-center gap-x-4 gap-y-2">
        {date && <p className="text-sm text-trovela-grey">{t("ends", { date })}</p>}
        <Button
          variant="ghost"
          size="chat"
          aria-expanded={isOpen}
          aria-controls={isOpen ? conditionsId : undefined}
          onClick={() => setOpen(!isOpen)}
        >
          {t("conditions")}
          <ChevronDown aria-hidden="true" className={cn("transition-transform", isOpen && "rotate-180")} />
        </Button>
        <span className="ms-auto">
          <MissionAction view={view} organizationType={organizationType} {...joining} />
        </span>
      </footer>
      {isOpen && <MissionConditions id={conditionsId} view={view} isFleet={organizationType === "fleet"} />}
      {joining.joinFailed && view.canJoin && (
        <p role="alert" className="text-destructive text-sm">
          {t("joinError")}
        </p>
      )}
    </article>
  );
}

/**
 * Joining comes before everything else; the links are for missions that are open but offer nothing
 * to join.
 */
function MissionAction({ view, organizationType, isJoining, onJoin }: Omit<MissionCardProps, "conditionsOpen">) {
  const t = useTranslations("missions");
  const locale = useLocale();
  if (view.canJoin) {
    return (
      <Button size="chat" disabled={isJoining} onClick={() => onJoin(view.campaignId)}>
        {t(isJoining ? "joining" : "join")}
      </Button>
    );
  }
  if (!isMissionOpen(view)) return null;
  const link = cn(buttonVariants({ variant: "outline", size: "chat" }));
  if (organizationType === "driver") {
    return (
      <DashboardLink href="/driver/jobs" className={link}>
        {t("findJobs")}
      </DashboardLink>
    );
  }
  // The check also narrows the type for workspaceEntryPath. Other organizations, a fleet among
  // them, get no link.
  if (organizationType !== "personal" && organizationType !== "business") return null;
  return (
    <DashboardLink href={workspaceEntryPath(locale, organizationType)} className={link}>
      {t("book")}
    </DashboardLink>
  );
}

/*
 * Explains to a fleet why marketplace orders are or may soon be withheld, and links to the step
 * that helps. The gate component loads readiness, derives pages and summary, and renders nothing
 * if there is no summary. Otherwise it hands the same props to a banner or a card. Both take their
 * wording, icon and link from one shared hook, and the card adds progress and review details.
 */
import { CircleAlert, Clock, type LucideIcon, Store } from "lucide-react";
import { useFleetLegalForm } from "#app/fleet-admin/company";
import { DashboardLink, hasFailedToLoad, useDateFormats } from "#app/runtime";
import { platformAccessPath } from "#app/runtime/navigation";
import {
  type FleetMarketplaceReadiness,
  useFleetMarketplaceReadiness,
  useFleetVerificationCase,
} from "#app/verification/readiness";
import { useTranslations } from "#ui/environment";
import { Button, cn } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";
import { PlatformAccessProgress } from "../components/access-rail";
import { useAccessSummaryText, usePlatformAccessPageTitle } from "../data/use-access-texts";
import { usePlatformAccessRights } from "../data/use-platform-access-rights";
import { type PlatformAccessPage, platformAccessPages } from "../rules/access-pages";
import { type PlatformAccessSummary, platformAccessPageId, platformAccessSummary } from "../rules/access-summary";

/**
 * Submission states treated as still being filled in. They select the "manage" link text and the
 * store icon, and let the card show progress and the next step.
 */
const COLLECTING = ["collecting", "ready_to_submit", "processing"];

type FleetMarketplaceReadinessGateProps = {
  /** A card that explains all, or one line above a list. */
  variant?: "gate" | "banner";
  /**
   * Goes to whichever is rendered: card, banner or the load failure.
   */
  className?: string;
};

/** Tells a fleet why it gets no orders of the marketplace, or may soon get none, and leads to what is missing. */
export function FleetMarketplaceReadinessGate({ variant = "gate", className }: FleetMarketplaceReadinessGateProps) {
  const t = useTranslations("fleetMarketplaceReadiness");
  const query = useFleetMarketplaceReadiness();
  const { data: readiness, canManage } = query;
  // Waits for readiness, since without it no pages are worked out. Until the case arrives, its
  // documents count as null.
  const { data: verificationCase } = useFleetVerificationCase({ enabled: Boolean(readiness) });
  const { heavyVehicles } = useFleetLegalForm();
  const { canOpen } = usePlatformAccessRights();

  // Without data, a read still under way shows nothing and a failed one offers a retry. Once data
  // is there, a failure is no longer looked at here.
  if (!readiness) {
    if (!hasFailedToLoad(query)) return null;
    return <LoadFailure panel className={className} message={t("unavailableTitle")} onRetry={query.refetch} />;
  }
  const pages = platformAccessPages(readiness, verificationCase?.documents ?? null, { heavyVehicles });
  // Passes canOpen along so the summary can take into account which pages this member may open.
  const summary = platformAccessSummary(readiness, pages, { actionable: canOpen });
  if (!summary) return null;
  const Variant = variant === "banner" ? Banner : Card;
  return <Variant {...{ readiness, pages, summary, canManage, className }} />;
}

type VariantProps = {
  readiness: FleetMarketplaceReadiness;
  pages: readonly PlatformAccessPage[];
  summary: PlatformAccessSummary;
  canManage: boolean;
  className: string | undefined;
};

/**
 * Calls hooks itself, so Banner and Card have to call it unconditionally at their top.
 */
function useGateContent({ readiness, summary }: VariantProps) {
  const t = useTranslations("fleetMarketplaceReadiness");
  const dates = useDateFormats();
  const text = useAccessSummaryText()(summary);
  const { open, accessUntil } = summary;
  const { state } = readiness.submission;
  // A required update overrides the submission state. With state "in_review" and kind
  // "update_required", isInReview is false, so the alert icon replaces the clock and the card
  // leaves out its review lines.
  const isUpdateRequired = open?.kind === "update_required";
  const isInReview = state === "in_review" && !isUpdateRequired;
  const isCollecting = !isUpdateRequired && COLLECTING.includes(state);
  const dateOf = (time: string) => dates.date(new Date(time));

  // Any open steps lead to the update wording, whatever their kind. Without them "collecting"
  // gives "manage", "changes_requested" gives the fix wording, and the rest, such as "approved",
  // the review wording.
  const cta = open
    ? t("updateRequired.cta")
    : isCollecting
      ? t("manage")
      : state === "changes_requested"
        ? t("drawer.fixCta")
        : t("drawer.reviewCta");
  // Tests the kind and not merely the presence of open steps, so a fleet in review with other open
  // steps keeps the clock.
  const Icon: LucideIcon = isUpdateRequired
    ? CircleAlert
    : isInReview
      ? Clock
      : isCollecting || state === "approved"
        ? Store
        : CircleAlert;
  // Without accessUntil, until stays falsy and both variants leave its line out. Without a target
  // the link names no step.
  return {
    ...text,
    cta,
    href: platformAccessPath(open?.target && platformAccessPageId(open.target)),
    Icon,
    isInReview,
    isCollecting,
    until: accessUntil && t("accessUntil", { date: dateOf(accessUntil) }),
    dateOf,
  };
}

/**
 * The short form leaves out progress, review dates and the review reason. Members who cannot
 * manage access still read the message but get no link.
 */
function Banner(props: VariantProps) {
  const { title, body, cta, href, Icon, until } = useGateContent(props);
  return (
    <section
      className={cn(
        "flex items-start gap-3 rounded-lg border border-amber-border bg-amber-surface p-3 text-sm",
        props.className,
      )}
    >
      <Icon aria-hidden="true" className="mt-0.5 size-4 shrink-0 text-amber-text" />
      <div className="min-w-0 flex-1">
        <p className="font-semibold">{title}</p>
        <p>{body}</p>
        {until && <p>{until}</p>}
        {props.canManage && (
          <DashboardLink href={href} className="font-semibold text-trovela-blue underline">
            {cta}
          </DashboardLink>
        )}
      </div>
    </section>
  );
}

function Card(props: VariantProps) {
  const t = useTranslations("fleetMarketplaceReadiness");
  const titleOf = usePlatformAccessPageTitle();
  const { readiness, pages, canManage, className } = props;
  const { title, body, cta, href, Icon, until, isInReview, isCollecting, dateOf } = useGateContent(props);
  // The reason is shown in any state as soon as there is one, while the submission date appears
  // only during review.
  const { submittedAt, reviewReason } = readiness.submission;
  // The first unfinished page in list order: with done as true, false, false it is the second. It
  // is undefined when all are done, and the next-step line is then dropped. The member's rights
  // play no part, so it can name a step that someone else has to take.
  const next = pages.find(({ done }) => !done);
  return (
    <section
      className={cn("flex w-full max-w-120 flex-col gap-4 rounded-xl bg-white p-8 text-sm shadow-panel", className)}
    >
      <span className="flex size-12 items-center justify-center rounded-full bg-trovela-creme">
        <Icon aria-hidden="true" className="size-6" />
      </span>
      <header className="flex flex-col gap-1">
        <h2 className="font-semibold text-xl">{title}</h2>
        <p className="text-base text-trovela-grey">{body}</p>
        {until && <p className="text-amber-text">{until}</p>}
      </header>
      {isCollecting && <PlatformAccessProgress pages={pages} />}
      {isCollecting && next && <p>{t("panel.nextStep", { title: titleOf(next.id) })}</p>}
      {isInReview && <p>{readiness.allowed ? t("panel.reviewAccessActive") : t("panel.reviewAccessBlocked")}</p>}
      {isInReview && submittedAt && (
        <p className="text-trovela-grey">{t("review.submittedAt", { date: dateOf(submittedAt) })}</p>
      )}
      {reviewReason && <p>{reviewReason}</p>}
      {canManage && (
        <Button asChild className="w-full">
          <DashboardLink href={href}>{cta}</DashboardLink>
        </Button>
      )}
    </section>
  );
}

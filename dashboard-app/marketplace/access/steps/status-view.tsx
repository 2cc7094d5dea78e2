/*
 * Tells a fleet where its review stands and what it can do next. The submission state supplies the
 * default icon and text, but open steps computed from the readiness and the pages take over the
 * text, and a required update also takes over the icon. The main button leads to the page of the
 * open step if it has a target, and otherwise out of the application. A plain review without a
 * required update adds the access note and a timeline.
 */
import { Check, CircleAlert, CircleCheck, Clock, type LucideIcon, ShieldAlert } from "lucide-react";
import { DashboardLink, useDateFormats } from "#app/runtime";
import type { FleetMarketplaceReadiness, VerificationSubmissionState } from "#app/verification/readiness";
import { useTranslations } from "#ui/environment";
import { Button, cn } from "#ui/foundation";
import { useOpenStepsText } from "../data/use-access-texts";
import type { PlatformAccessPage, PlatformAccessView } from "../rules/access-pages";
import { platformAccessOpenSteps, platformAccessPageId } from "../rules/access-summary";

/**
 * The record type demands an icon for each submission state, so a new state cannot be left without
 * one.
 */
const ICONS: Record<VerificationSubmissionState, LucideIcon> = {
  collecting: Clock,
  ready_to_submit: Clock,
  processing: Clock,
  in_review: Clock,
  changes_requested: CircleAlert,
  approved: CircleCheck,
  restricted: ShieldAlert,
};

/**
 * States with a title and body of their own among the submission texts; the others borrow those of
 * in_review.
 */
const DECIDED = ["in_review", "changes_requested", "approved", "restricted"] as const;

type StatusViewProps = {
  readiness: FleetMarketplaceReadiness;
  pages: readonly PlatformAccessPage[];
  canOpen: (page: PlatformAccessPage) => boolean;
  exitPath: string;
  onOpen: (view: PlatformAccessView) => void;
  onViewDetails: () => void;
};

/** Where the review of a fleet stands. */
export function StatusView({ readiness, pages, canOpen, exitPath, onOpen, onViewDetails }: StatusViewProps) {
  const t = useTranslations("fleetMarketplaceReadiness");
  const tStatus = useTranslations("fleetPlatformAccess.status");
  const openStepsText = useOpenStepsText();
  const { state, submittedAt } = readiness.submission;
  // The viewer's rights go into this calculation through canOpen, so the result can differ between
  // two viewers of the same fleet.
  const open = platformAccessOpenSteps(readiness, pages, { actionable: canOpen });
  const isUpdateRequired = open?.kind === "update_required";
  // A required update overrides the state: an approved fleet that has to update something sees the
  // alert icon in the warning colour instead of the check.
  const isWarning = isUpdateRequired || state === "restricted";
  const Icon = isUpdateRequired ? CircleAlert : ICONS[state];
  // A state of processing is not in the list, so it falls back to in_review and shows that text.
  // The lookup also narrows the type to keys that have translations.
  const decided = DECIDED.find((known) => known === state) ?? "in_review";
  const text = open
    ? openStepsText(open)
    : { title: t(`submission.${decided}.title`), body: t(`submission.${decided}.body`) };
  // Open steps may come without a target. Their text is still shown, but the main button is then
  // the way out.
  const target = open?.target;

  return (
    <article className="flex flex-col items-start gap-5">
      <Icon aria-hidden="true" className={cn("size-10", isWarning ? "text-amber-text" : "text-trovela-navy")} />
      <header className="flex flex-col gap-2">
        <h1 className="font-semibold text-2xl">{text.title}</h1>
        <p className="text-base text-trovela-grey">{text.body}</p>
      </header>
      {state === "in_review" && !isUpdateRequired && (
        <>
          <p className="text-sm">
            {readiness.allowed ? t("panel.reviewAccessActive") : t("panel.reviewAccessBlocked")}
          </p>
          <Timeline submittedAt={submittedAt} />
        </>
      )}
      <div className="flex flex-wrap gap-2">
        {target ? (
          <Button size="sm" className="px-5" onClick={() => onOpen(platformAccessPageId(target))}>
            {t("updateRequired.cta")}
          </Button>
        ) : (
          <Button asChild size="sm" className="px-5">
            <DashboardLink href={exitPath}>{tStatus("done")}</DashboardLink>
          </Button>
        )}
        <Button variant="outline" size="sm" className="px-5" onClick={onViewDetails}>
          {tStatus("viewDetails")}
        </Button>
      </div>
    </article>
  );
}

/**
 * Rendered only while the state is in_review, which is why the progress below is fixed.
 */
function Timeline({ submittedAt }: { submittedAt: string | null }) {
  const t = useTranslations("fleetPlatformAccess.status.timeline");
  const dates = useDateFormats();
  // Submission is done, review is current and access is still ahead. Only the first step carries a
  // date, and a null one is left out.
  const steps = [
    { label: t("submitted"), date: submittedAt, look: "border-green-text bg-green-text text-white", isDone: true },
    { label: t("review"), look: "border-trovela-navy", isCurrent: true },
    { label: t("access"), look: "border-trovela-grey-muted" },
  ];
  return (
    <ol className="flex flex-col gap-4 text-sm">
      {steps.map(({ label, date, look, isDone, isCurrent }) => (
        <li key={label} aria-current={isCurrent ? "step" : undefined} className="flex items-center gap-3">
          <span className={cn("flex size-5 items-center justify-center rounded-full border-2", look)}>
            {isDone && <Check aria-hidden="true" className="size-3" />}
          </span>
          <span className={cn(isCurrent && "font-semibold")}>{label}</span>
          {date && <span className="text-trovela-grey">{dates.date(new Date(date))}</span>}
        </li>
      ))}
    </ol>
  );
}

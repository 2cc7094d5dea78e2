/*
 * Loads the readiness record, the verification case, the user's rights and the legal form, derives
 * the application's steps from them and shows the view that the address names. The `step`
 * parameter holds the current view, so moving on means pushing a new path and rendering again.
 * When the parameter is absent, unknown or too early, the first view worked out from the state of
 * the application takes its place. Rights are checked before a form is rendered, and the rail, the
 * back button and the forms share the same list of steps.
 */
import { X } from "lucide-react";
import { type ReactNode, useCallback, useState } from "react";
import { documentPageId, useFleetLegalForm } from "#app/fleet-admin/company";
import { DashboardLink, hasFailedToLoad, useDashboardLocation, useDashboardRouter, useIsShown } from "#app/runtime";
import { parsePlatformAccessSearch, platformAccessPath, platformAccessReturnPath } from "#app/runtime/navigation";
import { SectionFrame } from "#app/runtime/records";
import {
  type FleetMarketplaceReadiness,
  type FleetVerificationCase,
  ReadinessAlert,
  useFleetMarketplaceReadiness,
  useFleetVerificationCase,
} from "#app/verification/readiness";
import { useTranslations } from "#ui/environment";
import { buttonVariants, cn, Skeleton, useArrival } from "#ui/foundation";
import { Logo } from "#ui/media";
import { LoadFailure } from "#ui/tables";
import { PlatformAccessCompactRail, PlatformAccessProgress, PlatformAccessStepRail } from "../components/access-rail";
import { type PlatformAccessRights, usePlatformAccessRights } from "../data/use-platform-access-rights";
import {
  type PlatformAccessPage as AccessPage,
  type PlatformAccessView,
  platformAccessPages,
  resolvePlatformAccessView,
} from "../rules/access-pages";
import { firstPlatformAccessView, nextPlatformAccessView, previousPlatformAccessView } from "../rules/access-route";
import { CompanyStep } from "../steps/company-step";
import { DocumentStep } from "../steps/document-step";
import { LockedStep } from "../steps/locked-step";
import { PayoutStep } from "../steps/payout-step";
import { PeopleStep } from "../steps/people-step";
import { ReviewView } from "../steps/review-view";
import { StartView } from "../steps/start-view";
import { StatusView } from "../steps/status-view";
import type { PlatformAccessStepProps } from "../steps/step-props";
import { TaxStep } from "../steps/tax-step";

/** A fleet's application for the marketplace, one step after the other. */
export function PlatformAccessPage() {
  const readiness = useFleetMarketplaceReadiness();
  // The case is asked for only once there is a readiness record. Until then the check for
  // `readiness.data` below keeps the skeleton on screen.
  const verification = useFleetVerificationCase({ enabled: Boolean(readiness.data) });
  const rights = usePlatformAccessRights();
  const legalForm = useFleetLegalForm();
  const t = useTranslations("fleetMarketplaceReadiness");

  // Only a failed readiness record stops the page. Without a verification case it goes on: the
  // papers are passed as null and the application counts as started.
  if (hasFailedToLoad(readiness)) {
    return (
      <AccessFrame>
        <LoadFailure message={t("unavailableTitle")} onRetry={readiness.refetch} />
      </AccessFrame>
    );
  }
  if (!readiness.data || verification.isPending || rights.isLoading || legalForm.pending) {
    return (
      <AccessFrame rail={<RailSkeleton />}>
        <PageSkeleton />
      </AccessFrame>
    );
  }
  // Null and an empty list differ here. Null lets the platform's overall status stand for each
  // carrier document, while an empty list is judged as papers that are not there.
  const pages = platformAccessPages(readiness.data, verification.data?.documents ?? null, legalForm);
  return (
    <SectionFrame param="step">
      <Application readiness={readiness.data} verificationCase={verification.data} pages={pages} rights={rights} />
    </SectionFrame>
  );
}

type ApplicationProps = {
  readiness: FleetMarketplaceReadiness;
  verificationCase: FleetVerificationCase | undefined;
  pages: readonly AccessPage[];
  rights: PlatformAccessRights;
};

function Application({ readiness, verificationCase, pages, rights }: ApplicationProps) {
  const t = useTranslations("fleetPlatformAccess");
  const tPlatform = useTranslations("platformAccess");
  const router = useDashboardRouter();
  const { searchParams } = useDashboardLocation();
  const askedStep = searchParams.get("step");
  const search = parsePlatformAccessSearch(searchParams);
  const exitPath = platformAccessReturnPath(search);
  const { state, reviewReason } = readiness.submission;
  // A missing case counts as started, so that a fleet in the middle of its application is not sent
  // back to the start view.
  const hasStarted = verificationCase?.platformAccessStarted ?? true;
  const first = firstPlatformAccessView({ pages, state, hasStarted, canOpen: rights.canOpen });
  // A step that is not among this fleet's pages resolves to null, and the view falls back to
  // `first`.
  const asked = resolvePlatformAccessView(askedStep, pages);
  // Before the application has begun there is nothing to fill in, and no status before it is submitted.
  const isTooEarly = first === "start" || (asked === "status" && first !== "status" && state === "collecting");
  // With `step=tax` and an application that has not begun, `first` is "start" and wins. With
  // `step=status` while still collecting, the first open step is shown instead. Once begun,
  // `step=tax` is followed even if earlier steps are open.
  const view = asked && !isTooEarly ? asked : first;

  // Held here and not in the locked step, because the content below is keyed by view and loses its
  // state on each change of step. The time of the next reminder is kept per page for as long as
  // the application stays mounted.
  const [reminders, setReminders] = useState<Partial<Record<AccessPage["id"], Date>>>({});

  const isShown = useIsShown(askedStep);
  const open = useCallback(
    (next: PlatformAccessView) => {
      // An upload or a save may end after the user has gone elsewhere, and must not pull him back.
      if (isShown()) router.push(platformAccessPath(next, search));
    },
    [router, search, isShown],
  );
  // Navigates without the check in `open`. It serves the rail, the back button and the links
  // inside a step, where the user is still on the page when he asks to move.
  const request = (next: PlatformAccessView) => router.push(platformAccessPath(next, search));

  const content = useArrival(view);
  // Undefined for "start", "review" and "status", which are views without a page.
  const page = pages.find(({ id }) => id === view);
  const previous = previousPlatformAccessView(pages, view);
  const onBack = previous ? () => request(previous) : undefined;

  // The order of the checks matters: views without a page come first, then the lock, then the
  // right to open, and only then a form. A form rendered earlier would appear to somebody who may
  // not use it.
  function step(): ReactNode {
    if (view === "start") {
      // Null stands for "before the first page", so the search for an open step covers the whole
      // list.
      const onStarted = () => open(nextPlatformAccessView(pages, null));
      return <StartView pages={pages} canStart={rights.canManage} onStarted={onStarted} />;
    }
    if (view === "status") {
      return (
        <StatusView
          readiness={readiness}
          pages={pages}
          canOpen={rights.canOpen}
          exitPath={exitPath}
          onOpen={open}
          onViewDetails={() => open("review")}
        />
      );
    }
    // "start" and "status" have returned by now and any other view came from `pages`, so a missing
    // page means the review.
    if (!page) return <ReviewView {...{ readiness, verificationCase, pages, rights, onBack }} onOpen={open} />;
    const props: PlatformAccessStepProps = {
      page,
      pages,
      // The search begins after the current page. Saving therefore moves on even if `pages` still
      // shows this page as not done.
      onAdvance: () => open(nextPlatformAccessView(pages, page.id)),
      onBack,
      onOpen: request,
      notice: page.status === "action_required" && state === "changes_requested" && reviewReason && (
        <ReadinessAlert title={tPlatform("correctionTitle")} body={reviewReason} />
      ),
    };
    // Asked before `canOpen`, so that a locked page gets the view with the reminder and not the
    // bare read-only line.
    const lock = rights.lockedBy(page);
    if (lock) {
      return (
        <LockedStep
          {...props}
          lock={lock}
          nextReminder={reminders[page.id]}
          onReminded={(time) => setReminders((held) => ({ ...held, [page.id]: time }))}
        />
      );
    }
    if (!rights.canOpen(page)) return <p className="text-sm">{t("readOnly")}</p>;
    // Pages for documents share one component. The switch below handles the ids for which this
    // gives nothing.
    const document = documentPageId(page.id);
    if (document) return <DocumentStep {...props} id={document} />;
    switch (page.id) {
      case "business_details":
        return <CompanyStep {...props} />;
      case "people":
        return <PeopleStep {...props} />;
      case "tax":
        return <TaxStep {...props} />;
      case "payout":
        return <PayoutStep {...props} />;
      // Also covers "company_check", which is part of the id type but is not built as a page of
      // its own.
      default:
        return null;
    }
  }

  // Both rails take the same props, so the wide and the compact layout cannot disagree on what is
  // open or locked.
  const rail = { pages, view, canOpen: rights.canOpen, lockedBy: rights.lockedBy, onSelect: request };
  // The start view has no rail, since no step can be chosen before the application has begun.
  const hasRail = view !== "start";
  return (
    <AccessFrame
      rail={
        hasRail && (
          <nav aria-label={t("rail.label")} className="flex flex-col gap-6">
            <span className="px-3">
              <PlatformAccessProgress pages={pages} />
            </span>
            <PlatformAccessStepRail {...rail} />
          </nav>
        )
      }
    >
      {hasRail && <PlatformAccessCompactRail {...rail} className="mb-6 lg:hidden" />}
      {/* Each step begins with a form of its own. */}
      <div key={view} ref={content} tabIndex={-1} className="scroll-mt-24 outline-none">
        {step()}
      </div>
    </AccessFrame>
  );
}

type AccessFrameProps = { rail?: ReactNode; children: ReactNode };

/** Around the application: the logo, the way out, and the steps on the left. */
function AccessFrame({ rail, children }: AccessFrameProps) {
  const t = useTranslations("platformAccess");
  const { searchParams } = useDashboardLocation();
  // Read from the address here and not passed in, because the frame also surrounds the skeleton
  // and the load failure, where `Application` is not mounted. The way out works in those cases
  // too.
  const exitPath = platformAccessReturnPath(parsePlatformAccessSearch(searchParams));
  return (
    <div className="flex min-h-dvh flex-col bg-trovela-creme">
      <header className="sticky top-0 z-10 flex h-(--dashboard-header-height) shrink-0 items-center gap-4 border-trovela-creme-dark border-b bg-white px-5">
        <Logo />
        <p className="hidden border-trovela-creme-dark border-s ps-4 font-semibold text-sm md:block">{t("title")}</p>
        <DashboardLink
          href={exitPath}
          aria-label={t("close")}
          className={cn(buttonVariants({ variant: "ghost", size: "icon" }), "ms-auto")}
        >
          <X aria-hidden="true" className="size-5" />
        </DashboardLink>
      </header>
      {/* The space at the end keeps short messages off the buttons. */}
      <div className="mx-auto flex w-full max-w-248 flex-1 justify-center gap-10 px-4 pt-8 pb-28 lg:px-8">
        {rail && <div className="sticky top-24 hidden w-68 shrink-0 self-start lg:block">{rail}</div>}
        <main className="w-full min-w-0 max-w-170">{children}</main>
      </div>
    </div>
  );
}

/**
 * Seen from the `lg` width upwards only, because the frame hides its rail below that.
 */
function RailSkeleton() {
  return (
    <div className="flex flex-col gap-3">
      {Array.from({ length: 8 }, (_, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: grey bars
        <Skeleton key={index} className="h-8 w-full rounded-lg" />
      ))}
    </div>
  );
}

function PageSkeleton() {
  return (
    <div role="status" className="flex flex-col gap-6">
      <Skeleton className="h-8 w-2/3" />
      <Skeleton className="h-5 w-full" />
      <Skeleton className="h-28 w-full rounded-xl" />
      <Skeleton className="h-28 w-full rounded-xl" />
      <Skeleton className="h-28 w-full rounded-xl" />
    </div>
  );
}

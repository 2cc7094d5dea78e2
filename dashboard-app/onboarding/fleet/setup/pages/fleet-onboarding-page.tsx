/*
 * Puts the setup on the screen: useFleetSetup says which step is shown, content picks its form or
 * card, and the shell lists all steps with their state and summary. Form steps save through the
 * setup hook, while the cards report back and are closed with finishStep. Free text takes a second
 * way in: the composer has it read and apply writes the result into the forms, without saving.
 * Cards need a founded fleet, so they come after the check for one in content.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { lazy, type ReactNode, Suspense, useState } from "react";
import { useFleetDispatcherSeatCount } from "#app/fleet-admin/team";
import { SetupMessage, SetupSection, SetupSummaryRow } from "#app/onboarding/fleet/parts";
import { OnboardingProfileMenu, OnboardingSwitchWorkspaceButton } from "#app/onboarding/header";
import { useDashboardLocation } from "#app/runtime";
import { useUnsavedChanges } from "#app/runtime/records";
import type { SessionUser } from "#app/session";
import { useTranslations } from "#ui/environment";
import { Button, Skeleton } from "#ui/foundation";
import type { PlatformQuestionsProposal } from "../cards/platform-questions-form";
import { FleetCompanyStep } from "../components/fleet-company-step";
import { FleetFactsForm } from "../components/fleet-facts-form";
import { FleetSetupComposer } from "../components/fleet-setup-composer";
import { FleetSetupShell, type ShownSetupStep } from "../components/fleet-setup-shell";
import { FleetSizeStep } from "../components/fleet-size-step";
import { FleetUsageStep } from "../components/fleet-usage-step";
import { useStepSummary } from "../components/use-step-summary";
import type { FleetSetupAnswer } from "../data/interpret-setup-text";
import { type ExistingFleet, useFleetSetup } from "../data/use-fleet-setup";
import { takesFreeText, useSetupComposer } from "../data/use-setup-composer";
import { withProposedUsage } from "../rules/fleet-usage";

/**
 * lazy wants a default export, so the named card is handed over as one. Its code is loaded when
 * the step is first shown, behind the Suspense fallback.
 */
const DriversCard = lazy(async () => ({
  default: (await import("../cards/fleet-setup-drivers-card")).FleetSetupDriversCard,
}));
const PlatformQuestionsCard = lazy(async () => ({
  default: (await import("../cards/fleet-setup-platform-questions-card")).FleetSetupPlatformQuestionsCard,
}));
const ListsCard = lazy(async () => ({ default: (await import("#app/onboarding/fleet/lists")).FleetSetupListsCard }));

/**
 * Both may be null: without a fleet the setup begins from nothing, and without a user the greeting
 * gets an empty name.
 */
type FleetOnboardingPageProps = {
  existingFleetOrganization: ExistingFleet | null;
  initialSessionUser: SessionUser | null;
};

/** Where a transport company gets its workspace, and its first answers about how it works. */
export function FleetOnboardingPage({ existingFleetOrganization, initialSessionUser: user }: FleetOnboardingPageProps) {
  const t = useTranslations("onboarding.dashboard.fleet.setup");
  const tOwn = useTranslations("fleetSetup");
  const { locale } = useDashboardLocation();
  const queryClient = useQueryClient();
  const setup = useFleetSetup({ existingFleet: existingFleetOrganization, user });
  const { fleet, step, steps, progress, isRevisited, isBusy, size, company, usage, facts, finishStep } = setup;
  // Warns only before the founding, because isUnsaved is false as soon as there is a fleet.
  useUnsavedChanges(setup.isUnsaved);
  // What free text suggested for the platform questions, passed to their card; undefined while
  // there is no suggestion.
  const [proposal, setProposal] = useState<PlatformQuestionsProposal>();
  const composer = useSetupComposer(fleet !== null, apply);
  // An unanswered size counts as a fleet that may have dispatchers; only "solo" rules them out.
  const offersDispatchers = fleet !== null && size.value.size !== "solo";
  // The count is only needed for the summary of the drivers step, so it is not fetched before that
  // step has progress.
  const { data: dispatcherCount } = useQuery({
    ...useFleetDispatcherSeatCount(queryClient, fleet?.id),
    enabled: offersDispatchers && progress.drivers !== undefined,
    meta: { silent: true },
  });
  const summaryOf = useStepSummary(setup, dispatcherCount);

  // Fills the form that belongs to the answer. Nothing is stored until the user continues or
  // saves.
  function apply(answer: FleetSetupAnswer): void {
    if (answer.step === "company") company.form.fill(answer.fields);
    if (answer.step === "usage") {
      // A missing field becomes null here, so withProposedUsage sees only one form of "not said".
      const { platform = null, own = null } = answer.fields;
      // Works on the latest selection, because the user may have clicked something while the text
      // was being read.
      usage.set((chosen) => withProposedUsage(chosen, { platform, own }, setup.isOwnLocked));
    }
    if (answer.step === "fleet_facts") {
      // An empty list keeps the chosen types, but a drivesSelf of false does replace true, since
      // only null and undefined fall back.
      const { vehicleTypeIds, drivesSelf } = answer.fields;
      facts.set((known) => ({
        vehicleTypeIds: vehicleTypeIds?.length ? vehicleTypeIds : known.vehicleTypeIds,
        drives: drivesSelf ?? known.drives,
      }));
    }
    if (answer.step === "platform_questions") {
      // The number rises with each proposal, from 1 to 2 and so on, so two answers with the same
      // content can still be told apart.
      setProposal((last) => ({ ...answer.fields, id: (last?.id ?? 0) + 1 }));
    }
  }

  /** Whoever opens the questions again sees what was saved, not what was proposed before. */
  function finishQuestions(as: "done" | "skipped"): void {
    setProposal(undefined);
    finishStep("platform_questions", as);
  }

  // Customers of its own only concern a fleet that dispatches for them.
  const importsVehiclesOnly = usage.value.own !== "disposition" && (usage.value.platform || usage.value.own !== null);
  // A locale such as "de-AT" becomes "de"; one that does not begin with "de" becomes "en".
  const language = locale.startsWith("de") ? "de" : "en";
  // A skipped step also counts as done here. With "usage" open and "size" answered, "size" can be
  // selected. While "size" is being revisited it cannot, but "usage" can, which is the way back.
  const shown = steps.map(
    (id): ShownSetupStep => ({
      id,
      state: progress[id] ? "done" : id === setup.open ? "current" : "todo",
      summary: summaryOf(id),
      label: id === "lists" && importsVehiclesOnly ? tOwn("lists.vehicleList") : undefined,
      selectable: id !== step && (progress[id] !== undefined || (isRevisited && id === setup.open)),
    }),
  );

  // Picks the view for the current step. The first four need no fleet id and come before the check
  // for a fleet; the rest rely on it.
  function content(): ReactNode {
    if (step === "size") {
      return (
        <FleetSizeStep
          userName={user?.firstName || user?.name || ""}
          value={size.value}
          isNew={!fleet}
          isRevisited={isRevisited}
          isBusy={isBusy}
          onChange={size.set}
          onContinue={size.save}
        />
      );
    }
    if (step === "company") {
      return (
        <FleetCompanyStep form={company.form} isRevisited={isRevisited} isBusy={isBusy} onContinue={company.save} />
      );
    }
    if (step === "usage") {
      return (
        <FleetUsageStep
          value={usage.value}
          isOwnLocked={setup.isOwnLocked}
          isNew={!fleet}
          isRevisited={isRevisited}
          isBusy={isBusy}
          onChange={usage.set}
          onContinue={usage.save}
        />
      );
    }
    // Skipping also goes through save, because leaving this step for the first time is what
    // completes the setup.
    if (step === "fleet_facts") {
      return (
        <FleetFactsForm
          value={facts.value}
          isSolo={size.value.size === "solo"}
          isRevisited={isRevisited}
          isBusy={isBusy}
          onChange={facts.set}
          onSkip={() => facts.save(false)}
          onSubmit={() => facts.save(true)}
        />
      );
    }
    // No step is left when all are answered, which shows the end. The check also guarantees a
    // fleet id for the cards below.
    if (!fleet || !step)
      return <SetupEnd dispatches={usage.value.own === "disposition"} onLeave={() => setup.leave()} />;
    // Ends through finishQuestions instead of finishStep, so an old proposal is dropped as well.
    if (step === "platform_questions") {
      return (
        <>
          <SetupMessage>{t("messages.platform_questions")}</SetupMessage>
          <PlatformQuestionsCard
            organizationId={fleet.id}
            proposal={proposal}
            onSaved={() => finishQuestions("done")}
            onSkip={() => finishQuestions("skipped")}
          />
        </>
      );
    }
    // A default vehicle type is passed only when exactly one was chosen; with two there is no
    // telling which one a vehicle has.
    if (step === "lists") {
      return (
        <>
          <SetupMessage>{t(importsVehiclesOnly ? "messages.vehicles" : "messages.lists")}</SetupMessage>
          <ListsCard
            organizationId={fleet.id}
            locale={language}
            vehiclesOnly={importsVehiclesOnly}
            country={company.form.values.country}
            defaultVehicleTypeId={facts.value.vehicleTypeIds.length === 1 ? facts.value.vehicleTypeIds[0] : undefined}
            onDone={() => finishStep(step, "done")}
            onSkip={() => finishStep(step, "skipped")}
          />
        </>
      );
    }
    // New invitations make the cached ones for this fleet stale, so they are fetched again where
    // they are in use.
    if (step === "drivers") {
      return (
        <>
          <SetupMessage>{t("messages.drivers")}</SetupMessage>
          <DriversCard
            organizationId={fleet.id}
            fleetName={fleet.name || company.form.values.name}
            locale={locale.startsWith("en") ? "en" : "de"}
            platform={usage.value.platform}
            dispatchers={offersDispatchers}
            onInvited={() => queryClient.invalidateQueries({ queryKey: ["organization-invitations", fleet.id] })}
            onDone={() => finishStep(step, "done")}
            onSkip={() => finishStep(step, "skipped")}
          />
        </>
      );
    }
    // Reached by elimination: a step not handled above would also show the platform access view.
    return (
      <PlatformAccessStep
        onOpen={() => {
          // Marked before leaving. The write runs in the background, so the change of page does
          // not wait for it.
          finishStep(step, "done");
          return setup.leave(`/${locale}/fleet/platform-access`);
        }}
        onLater={() => {
          finishStep(step, "skipped");
          // On a revisit, finishStep has already led back to the open step, so the user stays in
          // the setup. The first time, "later" leaves it.
          return isRevisited ? undefined : setup.leave();
        }}
      />
    );
  }

  // Narrow screens get the selectable steps as summary rows above the content; from the lg width
  // on they are hidden. The composer is keyed by step, so its inner state starts afresh with each
  // step, and it is given only an exchange from that same step.
  return (
    <FleetSetupShell
      steps={shown}
      step={step}
      onSelectStep={setup.revisit}
      headerActions={
        <>
          <OnboardingSwitchWorkspaceButton />
          <OnboardingProfileMenu disabled={isBusy} />
        </>
      }
    >
      <div className="flex flex-col gap-2 empty:hidden lg:hidden">
        {shown
          .filter(({ selectable }) => selectable)
          .map(({ id, state, summary }) => (
            <SetupSummaryRow
              key={id}
              title={t(`steps.${id}`)}
              summary={summary}
              open={state !== "done"}
              action={
                <Button
                  variant="ghost"
                  size="chat"
                  aria-label={`${tOwn("change")}: ${t(`steps.${id}`)}`}
                  disabled={isBusy}
                  onClick={() => setup.revisit(id)}
                >
                  {tOwn(state === "done" ? "change" : "goOn")}
                </Button>
              }
            />
          ))}
      </div>
      <Suspense fallback={<Skeleton className="h-96 w-full rounded-2xl" />}>{content()}</Suspense>
      {takesFreeText(step) && (
        <FleetSetupComposer
          key={step}
          exchange={composer.exchange?.step === step ? composer.exchange : undefined}
          onSend={(text) => composer.send(step, text)}
        />
      )}
    </FleetSetupShell>
  );
}

/**
 * The results are ignored, so a handler may return whatever its last call gives.
 */
type PlatformAccessStepProps = { onOpen: () => unknown; onLater: () => unknown };

/**
 * Has no answers of its own to save; both buttons leave the marking of the step and the navigation
 * to the caller.
 */
function PlatformAccessStep({ onOpen, onLater }: PlatformAccessStepProps) {
  const t = useTranslations("onboarding.dashboard.fleet.setup");
  return (
    <>
      <SetupMessage>{t("messages.platform_access")}</SetupMessage>
      <SetupSection title={t("steps.platform_access")} description={t("platformAccess.description")}>
        <div className="flex flex-wrap gap-2">
          <Button size="sm" className="px-4" onClick={onOpen}>
            {t("platformAccess.open")}
          </Button>
          <Button size="sm" variant="ghost" onClick={onLater}>
            {t("later")}
          </Button>
        </div>
      </SetupSection>
    </>
  );
}

/**
 * dispatches changes only the wording of the button, not where it leads.
 */
function SetupEnd({ dispatches, onLeave }: { dispatches: boolean; onLeave: () => void }) {
  const t = useTranslations("onboarding.dashboard.fleet.setup");
  return (
    <>
      <SetupMessage>{t("messages.done")}</SetupMessage>
      <div>
        <Button className="px-6" onClick={onLeave}>
          {t(dispatches ? "finish.dispatch" : "finish.dashboard")}
        </Button>
      </div>
    </>
  );
}

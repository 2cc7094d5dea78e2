/*
 * Runs the setup of a fleet: it derives the open step from the answers and the progress, and
 * returns value, setter and save for the form steps. Until saveUsage creates the fleet, answers
 * live only in this hook; afterwards the saves also write to the stored fleet. The four save
 * functions go through run, which admits one at a time and waits for progress still being written
 * in the background. They end in mark, which records progress and closes a revisited step. A
 * revisited step only lies over the open one, so closing it leads back there.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useRef, useState } from "react";
import { parseFleetProfile, updateFleetPlatformFeatures } from "#app/fleet/settings";
import {
  createFleet,
  type FleetCompany,
  FleetExistsError,
  type FleetRecord,
  openFleet,
  type StoredFleetProfile,
  updateFleetCompany,
  updateFleetProfile,
} from "#app/onboarding/fleet/record";
import { startTmsContractAfterSignup, type TmsSignupSelection, withTmsSignupPath } from "#app/plans-payments/contract";
import {
  type OnboardingStatus,
  parseJsonObject,
  platformDate,
  readMetadataAddress,
  readMetadataVat,
  refusalText,
  reloadPage,
  routeBootstrapKeys,
  sanitizeReturnTo,
  useDashboardLocation,
  useDashboardRouter,
  useRefreshOnboardingStatus,
} from "#app/runtime";
import { trackEvent } from "#app/runtime/analytics";
import { hasChanges } from "#app/runtime/records";
import { useSearchValues } from "#app/runtime/search";
import { addDriverCapability, registerReferral, type SessionUser, workspaceEntryPath } from "#app/session";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import type { FleetFacts } from "../components/fleet-facts-form";
import type { SizeAnswer } from "../components/fleet-size-step";
import {
  completedFleetProfile,
  newFleetProfile,
  profileWithAnswers,
  profileWithUsage,
} from "../rules/fleet-profile-writes";
import { type FleetUsageSelection, usageModeOf, usageOfProfile, usageOfTmsSelection } from "../rules/fleet-usage";
import {
  type FleetSetupProgress,
  type FleetSetupStep,
  fleetOnboardingSearch,
  fleetSetupSteps,
  openSetupStep,
} from "../rules/setup-steps";
import { parseTmsReturnLink } from "../rules/tms-return-link";
import { useCompanyForm } from "./use-company-form";

export type ExistingFleet = OnboardingStatus["organizations"][number];

/**
 * Without a path there is nothing to store, and the empty path itself is returned.
 */
const toStored = ({ path, term, moduleIds }: TmsSignupSelection) => path && { path, term, moduleIds };

const toRecord = ({ id, name, metadata }: ExistingFleet): FleetRecord => ({
  id,
  name: name ?? "",
  metadata: parseJsonObject(metadata),
});

/**
 * Without a fleet this gives an empty form with DE as the country. placeId is read from the raw
 * address, and anything but a string becomes empty.
 */
function companyOf(fleet: FleetRecord | null, logo: string): FleetCompany {
  const { address } = fleet?.metadata ?? {};
  const { placeId } = parseJsonObject(address);
  const { country, ...place } = readMetadataAddress(fleet?.metadata);
  return {
    name: fleet?.name ?? "",
    ...place,
    country: country || "DE",
    vat: readMetadataVat(fleet?.metadata),
    placeId: typeof placeId === "string" ? placeId : "",
    logo,
  };
}

type FleetSetupOptions = { existingFleet: ExistingFleet | null; user: SessionUser | null };

/** The setup of a fleet: what has been answered, and what every answer does. */
export function useFleetSetup({ existingFleet, user }: FleetSetupOptions) {
  const t = useTranslations("onboarding.dashboard.fleet");
  const tReferral = useTranslations("referralApply");
  const { locale, pathname } = useDashboardLocation();
  const router = useDashboardRouter();
  const queryClient = useQueryClient();
  const refreshOnboardingStatus = useRefreshOnboardingStatus();

  const { fleet: namedFleetId, step: wished, returnTo } = useSearchValues(fleetOnboardingSearch);
  // Read once at the start, so a later change of the address bar does not alter the selection.
  const [signupSelection] = useState(() => parseTmsReturnLink(returnTo));
  const [fleet, setFleet] = useState(() => existingFleet && toRecord(existingFleet));
  // The confirmed company, kept here because createFleet only needs it two steps later.
  const [company, setCompany] = useState<FleetCompany | null>(null);
  const [isBusy, setBusy] = useState(false);
  const companyForm = useCompanyForm(companyOf(fleet, existingFleet?.logo ?? ""), isBusy);
  const profile = parseFleetProfile(fleet?.metadata);
  const [progress, setProgress] = useState<FleetSetupProgress>(profile?.setupProgress ?? {});
  // A step named in the address opens again only if the stored progress already has it; otherwise
  // the setup starts at its open step.
  const [revisited, setRevisited] = useState<FleetSetupStep | null>(() =>
    wished && profile?.setupProgress?.[wished] ? wished : null,
  );
  const [size, setSize] = useState<SizeAnswer>({
    size: profile?.size,
    drives: profile?.ownerDrives,
    keepsFleet: false,
  });
  // A usage already stored in the profile wins over the one from the signup link.
  const [usage, setUsage] = useState<FleetUsageSelection>(() =>
    profile?.usageMode || !signupSelection ? usageOfProfile(profile) : usageOfTmsSelection(signupSelection),
  );
  const [facts, setFacts] = useState<FleetFacts>({
    vehicleTypeIds: profile?.vehicleTypes ?? [],
    drives: profile?.ownerDrives ?? false,
  });
  // The answers as they were at the start, for telling whether leaving would lose something.
  const [begun] = useState({ size, usage, facts, company: companyForm.values });
  // A ref, because a second click can come before the busy state has been rendered.
  const isRunning = useRef(false);
  // The answers as they stood when a step was last opened again from the normal course; revisit
  // restores them.
  const saved = useRef([size, usage, facts, companyForm.values, companyForm.mode] as const);
  // The chain of background writes made by finishStep, which run waits for.
  const remembering = useRef(Promise.resolve());

  const usageMode = usageModeOf(usage);
  const isSolo = size.size === "solo";
  // The list follows the current answers, saved or not, so toggling an option can add or remove
  // steps.
  const steps = fleetSetupSteps({
    hasMode: usageMode !== undefined,
    platform: usage.platform,
    drivesAlone: isSolo && size.drives === true,
  });
  const open = openSetupStep(steps, progress);
  // With "drivers" open and "size" revisited, "size" is shown; once revisited is null, "drivers"
  // is back.
  const step = revisited ?? open;
  const isComplete = profile?.setupStatus === "complete";

  // A reload goes on with this fleet.
  const fleetId = fleet?.id;
  const isNamed = namedFleetId === fleetId;
  useEffect(() => {
    // Once the address names the fleet there is nothing left to do, which also ends the effect
    // after its own replace.
    if (!fleetId || isNamed) return;
    const query = new URLSearchParams(returnTo ? { fleet: fleetId, returnTo } : { fleet: fleetId });
    router.replace(`${pathname}?${query}`, { scroll: false });
  }, [fleetId, isNamed, pathname, returnTo, router]);

  /** One answer is saved at a time. What goes wrong is told, and the step stays as it is. */
  async function run(work: () => Promise<void>): Promise<void> {
    // A second save is dropped, not queued.
    if (isRunning.current) return;
    isRunning.current = true;
    setBusy(true);
    try {
      // A write that is still on its way must not put back what this one replaces.
      await remembering.current;
      await work();
    } catch (error) {
      // The existing fleet comes in from outside this hook, so only a fresh load can bring it in.
      if (error instanceof FleetExistsError) reloadPage();
      else toast.error(refusalText(error) || t("setupFailed"));
    } finally {
      isRunning.current = false;
      setBusy(false);
    }
  }

  /** Goes on after a step, or back to where the setup stood before it was opened again. */
  function mark(done: FleetSetupProgress): void {
    // Merges into the known progress, so other steps keep their state.
    setProgress((known) => ({ ...known, ...done }));
    setRevisited(null);
  }

  /** Opens a step again. What was changed in another one without saving is as it was. */
  function revisit(chosen: FleetSetupStep): void {
    // Switching during a save would swap the answers that save is working with.
    if (isRunning.current) return;
    const [savedSize, savedUsage, savedFacts, savedCompany, savedMode] = saved.current;
    // Going from "drivers" to "size" takes the snapshot. Going on from there to "usage" puts it
    // back, which drops an unsaved size but keeps what was entered before the detour.
    if (revisited) {
      setSize(savedSize);
      setUsage(savedUsage);
      setFacts(savedFacts);
      companyForm.reset(savedCompany, savedMode);
    } else {
      saved.current = [size, usage, facts, companyForm.values, companyForm.mode];
    }
    // Another size may have been saved since, and with it who drives.
    const drives = profile?.ownerDrives;
    if (chosen === "fleet_facts" && chosen !== open && drives !== undefined) {
      setFacts((known) => ({ ...known, drives }));
    }
    // Choosing the open step means ending the detour, not starting another.
    setRevisited(chosen === open ? null : chosen);
  }

  // Applies a change to the stored profile and takes over the result as the current fleet. Before
  // the founding it does nothing, so callers can use it without asking.
  async function saveProfile(change: (stored: StoredFleetProfile) => StoredFleetProfile): Promise<void> {
    if (!fleet) return;
    await openFleet(fleet.id);
    setFleet(await updateFleetProfile(fleet.id, change));
    // The guards must not find the fleet as it was before, and lead back here.
    queryClient.removeQueries({ queryKey: routeBootstrapKeys.all });
  }

  const saveSize = () =>
    run(async () => {
      // An unanswered question about driving is left out, so it does not overwrite a stored
      // answer.
      const answers = { size: size.size, ...(size.drives !== undefined && { ownerDrives: size.drives }) };
      await saveProfile((stored) => profileWithAnswers(stored, answers, {}, platformDate().toISOString()));
      mark({ size: "done" });
    });

  const saveCompany = () =>
    run(async () => {
      const confirmed = await companyForm.confirm();
      // The form already shows what is missing or wants a second look, so the step simply stays
      // open.
      if (!confirmed) return;
      // Before the founding the company is only kept in memory, and createFleet takes it from
      // there.
      if (fleet) {
        await openFleet(fleet.id);
        setFleet(await updateFleetCompany(fleet.id, confirmed));
      }
      setCompany(confirmed);
      mark({ company: "done" });
    });

  // Runs after the usage is stored. A failure therefore only warns, and the status is refreshed
  // either way.
  async function updatePlatform(mode: string): Promise<void> {
    try {
      await updateFleetPlatformFeatures(mode !== "trovela_os");
    } catch {
      toast.warning(t("usage.platformUpdateFailed"));
    }
    await refreshOnboardingStatus();
  }

  /** The first time, this founds the fleet. */
  const saveUsage = () =>
    run(async () => {
      if (!usageMode) return;
      if (revisited) return changeUsage(usageMode);
      // A fleet cannot be founded without a confirmed company; empty progress leads back to the
      // first step.
      if (!fleet && !company) return setProgress({});
      const own = withTmsSignupPath(signupSelection, usage.own);
      const now = platformDate().toISOString();
      // An existing fleet is used as it is, so createFleet runs only when there is none.
      const founded =
        fleet ??
        (await createFleet({
          company: company ?? companyForm.values,
          contactName: user?.name ?? "",
          fleetProfile: newFleetProfile({
            usageMode,
            ownSelection: own ? toStored(own) : undefined,
            size: size.size,
            ownerDrives: size.drives,
            now,
          }),
          failedText: t("accountCreateFailed"),
        }));
      // Kept before the calls below, which can still fail: a second try then finds this fleet and
      // does not create another.
      setFleet(founded);
      await openFleet(founded.id);
      if (own) await startTmsContractAfterSignup(founded.id, own);
      await refreshOnboardingStatus();
      mark({ company: "done", usage: "done" });
    });

  // Changes the usage of a revisited step. The contract is started before the profile is written,
  // so if that fails the stored usage stays as it was. Once the profile holds a signup selection,
  // no contract is started from here.
  async function changeUsage(mode: NonNullable<typeof usageMode>): Promise<void> {
    if (!fleet) return mark({ usage: "done" });
    const own = profile?.signupTmsSelection ? undefined : withTmsSignupPath(signupSelection, usage.own);
    await openFleet(fleet.id);
    if (own) await startTmsContractAfterSignup(fleet.id, own);
    const change = { usageMode: mode, ownPath: usage.own, ownSelection: own ? toStored(own) : undefined };
    await saveProfile((stored) => profileWithUsage(stored, { ...change, now: platformDate().toISOString() }));
    // Before the setup is complete this is left to saveFacts, which does it on completion.
    if (isComplete) await updatePlatform(mode);
    mark({ usage: "done" });
  }

  /** Completes the setup; from then on the workspace can be used. */
  const saveFacts = (isSubmitted: boolean) =>
    run(async () => {
      // Dropping only the usage from the progress makes that step open again and keeps the other
      // answers.
      if (!fleet || !usageMode) return setProgress(({ usage: _, ...known }) => known);
      // For a solo fleet the size step has settled this, so it holds even when the facts are
      // skipped. For another size, skipping gives false whatever is ticked.
      const ownerDrives = isSolo ? size.drives === true : isSubmitted && facts.drives;
      // Submitting with neither a size nor a vehicle type counts as skipped.
      const given = isSubmitted && (size.size || facts.vehicleTypeIds.length > 0);
      // A revisited step only replaces its answers; the first pass also completes the profile and
      // sets the platform features.
      if (revisited) {
        const answers = { ownerDrives, vehicleTypes: facts.vehicleTypeIds };
        await saveProfile((stored) =>
          profileWithAnswers(stored, answers, { fleet_facts: "done" }, platformDate().toISOString()),
        );
      } else {
        await saveProfile((stored) =>
          completedFleetProfile(stored, {
            usageMode,
            ownPath: usage.own,
            ownerDrives,
            facts: given ? { size: size.size, vehicleTypes: facts.vehicleTypeIds } : undefined,
            now: platformDate().toISOString(),
          }),
        );
        await updatePlatform(usageMode);
      }
      // The facts are stored by now, so a failure here warns and does not hold up the step.
      if (ownerDrives) await addDriverCapability(fleet.id).catch(() => toast.warning(t("facts.drivesSelfFailed")));
      // Referral and tracking belong to the completion, so changing the facts later does not
      // repeat them.
      if (!revisited) {
        await registerReferral({ failureMessage: tReferral("failed") });
        trackEvent("fleet_wizard_step", {
          step: "completed",
          facts_selected: Boolean(given),
          drives_self: ownerDrives,
          usage_mode: usageMode,
          ...(usage.own && { own_path: usage.own }),
        });
      }
      mark({ fleet_facts: given ? "done" : "skipped" });
    });

  /** The steps that save their answers themselves. */
  function finishStep(finished: FleetSetupStep, as: "done" | "skipped"): void {
    const done = { [finished]: as };
    mark(done);
    // What is only remembered holds nobody up; the next write has it too.
    const known = { ...progress, ...done };
    // Writes the whole progress, not just this step, so a write that failed earlier is made up for
    // by the next.
    const remember = () => saveProfile((stored) => profileWithAnswers(stored, {}, known, platformDate().toISOString()));
    // Chaining keeps the writes in order. The catch keeps the chain from staying rejected, which
    // would make every later save fail in run.
    remembering.current = remembering.current.then(remember).catch(() => {});
  }

  const entry = workspaceEntryPath(locale, "fleet");
  // A signup selection is dealt with inside the setup, so its return link is not followed and the
  // workspace opens instead.
  const destination = signupSelection
    ? entry
    : sanitizeReturnTo({ returnTo, locale, accountType: "fleet", fallbackPath: entry, currentPath: pathname });

  return {
    fleet,
    /** Nothing is stored before the fleet is founded. */
    isUnsaved: fleet === null && hasChanges(begun, { size, usage, facts, company: companyForm.values }),
    steps,
    step,
    progress,
    isRevisited: revisited !== null,
    isOwnLocked: revisited === "usage" && profile?.signupTmsSelection !== undefined,
    isBusy,
    size: { value: size, set: setSize, save: saveSize },
    company: { form: companyForm, save: saveCompany },
    usage: { value: usage, set: setUsage, save: saveUsage },
    facts: { value: facts, set: setFacts, save: saveFacts },
    open,
    revisit,
    finishStep,
    // Replaces the history entry, so going back does not return to the setup.
    leave: (href = destination) => router.replace(href),
  };
}

export type FleetSetup = ReturnType<typeof useFleetSetup>;

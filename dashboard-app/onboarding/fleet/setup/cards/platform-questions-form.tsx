/*
 * Lets the user set a pickup area, a delivery area and who accepts platform orders, and saves them
 * with one button. A proposal read from free text goes through the same setters as edits by hand,
 * so both end up in one draft and one choice. Saving sends the areas first and the visibility
 * second, and onSaved follows when both went through.
 */
import { useEffect, useRef, useState } from "react";
import {
  geocodeOperatingPlaces,
  OperatingAreaField,
  type OperatingAreas,
  useOperatingAreasDraft,
} from "#app/fleet-admin/operating-areas";
import { SetupSection, StepButton } from "#app/onboarding/fleet/parts";
import { requestGeocode } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { MarketplaceOrderVisibility } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useTranslations } from "#ui/environment";
import { RadioGroup, RadioOptionCard } from "#ui/fields";
import { Button } from "#ui/foundation";
import type { FleetSetupAnswer } from "../data/interpret-setup-text";
import { operatingAreasApi as api } from "../data/operating-areas-api";

/**
 * Taken from the answer type by its step, so a field renamed there fails to compile here.
 */
type ProposedFields = Extract<FleetSetupAnswer, { step: "platform_questions" }>["fields"];

/** Each proposal has a higher number than the one before. */
export type PlatformQuestionsProposal = ProposedFields & { id: number };

type Accepting = "dispatchers" | "drivers";
/**
 * Gives the order of the radio cards, and the change handler looks the chosen value up in it; a
 * value that is not listed leaves the question unanswered.
 */
const ACCEPTING: readonly Accepting[] = ["dispatchers", "drivers"];
/**
 * Choosing drivers stores BOTH, not a value for drivers alone.
 */
const VISIBILITY = {
  dispatchers: MarketplaceOrderVisibility.DISPATCHER_ONLY,
  drivers: MarketplaceOrderVisibility.BOTH,
};
/**
 * Also forms the proposal's field names: "pickup" reads pickupScope and pickupPlaces.
 */
const SIDES = ["pickup", "delivery"] as const;

type PlatformQuestionsFormProps = {
  organizationId: string;
  areas: OperatingAreas;
  proposal: PlatformQuestionsProposal | undefined;
  saveVisibility: (visibility: MarketplaceOrderVisibility) => Promise<unknown>;
  onSaved: () => void;
  onSkip: () => void;
};

export function PlatformQuestionsForm(props: PlatformQuestionsFormProps) {
  const { organizationId, areas, proposal, saveVisibility, onSaved, onSkip } = props;
  const t = useTranslations("onboarding.dashboard.fleet.setup");
  const tAreas = useTranslations("operatingAreas");
  const areasForm = useOperatingAreasDraft({ api, organizationId, areas });
  const { draft, setArea } = areasForm;
  // Starts undefined, and the continue button stays disabled until a proposal or the user sets it;
  // no answer is preselected.
  const [accepting, setAccepting] = useState<Accepting>();
  useProposal(proposal, setArea, setAccepting);

  const save = useChange({
    send: async (who: Accepting) => {
      // If this fails, the visibility is not sent. If the visibility fails afterwards, the areas
      // are stored already, and pressing the button again runs both steps once more.
      await areasForm.save.mutateAsync();
      await saveVisibility(VISIBILITY[who]);
    },
    // Both only set what was chosen.
    ifUnanswered: "again",
    onSuccess: onSaved,
  });
  const isSaving = save.isPending;

  return (
    <>
      <SetupSection title={t("steps.platform_questions")}>
        <div className="grid gap-6 sm:grid-cols-2">
          {SIDES.map((side) => (
            <OperatingAreaField
              key={side}
              label={tAreas(side)}
              area={draft[side]}
              disabled={isSaving || !areas.canEdit}
              onChange={(area) => setArea(side, area)}
            />
          ))}
        </div>
        <div className="flex flex-col gap-3">
          <h3 className="font-semibold text-base">{t("platformQuestions.whoLabel")}</h3>
          <RadioGroup
            aria-label={t("platformQuestions.whoLabel")}
            value={accepting ?? null}
            disabled={isSaving}
            onValueChange={(chosen) => setAccepting(ACCEPTING.find((who) => who === chosen))}
          >
            {ACCEPTING.map((who) => (
              <RadioOptionCard
                key={who}
                value={who}
                label={t(`platformQuestions.who.${who}.title`)}
                description={t(`platformQuestions.who.${who}.description`)}
                selected={who === accepting}
                disabled={isSaving}
              />
            ))}
          </RadioGroup>
          <p className="text-sm text-trovela-grey">{t("platformQuestions.changeLater")}</p>
        </div>
        {save.isError && (
          <p role="alert" className="text-destructive text-sm">
            {areasForm.problem(t("platformQuestions.saveFailed")) ?? t("platformQuestions.saveFailed")}
          </p>
        )}
      </SetupSection>
      <div className="flex flex-wrap gap-2">
        <StepButton isBusy={isSaving} disabled={!accepting} onClick={() => accepting && save.mutate(accepting)}>
          {t("continue")}
        </StepButton>
        <Button variant="ghost" disabled={isSaving} onClick={onSkip}>
          {t("later")}
        </Button>
      </div>
    </>
  );
}

/** The step may be left and opened again; what the user changed there since must stay. */
const filledIn = new WeakSet<PlatformQuestionsProposal>();

type SetArea = ReturnType<typeof useOperatingAreasDraft>["setArea"];

/** Fills in each new proposal once. Places are looked up first; a newer proposal ends the search. */
function useProposal(
  proposal: PlatformQuestionsProposal | undefined,
  setArea: SetArea,
  setAccepting: (who: Accepting) => void,
): void {
  // The searches finish long after the render that started them, so they reach the setters through
  // a ref renewed on each render; setters captured by the effect could be outdated by then.
  const fill = useRef({ setArea, setAccepting });
  fill.current = { setArea, setAccepting };

  // biome-ignore lint/correctness/useExhaustiveDependencies: its number says whether a proposal is new.
  useEffect(() => {
    // The set knows proposals by object, not by number, and holds them weakly, so it keeps none of
    // them in memory.
    if (!proposal || filledIn.has(proposal)) return;
    const lookup = new AbortController();
    if (proposal.whoAccepts) fill.current.setAccepting(proposal.whoAccepts);
    // Both sides run at once. A scope of germany or europe is set before any waiting, while a side
    // with places waits for its own lookup and does not hold up the other.
    const searches = SIDES.map(async (side) => {
      const scope = proposal[`${side}Scope`];
      const names = proposal[`${side}Places`] ?? [];
      if (scope === "germany" || scope === "europe") fill.current.setArea(side, { scope, places: [] });
      // A side without a scope, or with places but no names, keeps the draft it has.
      if (scope !== "places" || names.length === 0) return;
      const places = await geocodeOperatingPlaces(names, requestGeocode, lookup.signal);
      // Checked again after the wait, since a late result must not overwrite what a newer proposal
      // filled in. When no place was found, the draft stays as it was.
      if (!lookup.signal.aborted && places.length > 0) fill.current.setArea(side, { scope: "", places });
    });
    // Marked as filled in after both searches ended without an abort. A proposal cut short by
    // leaving the step is therefore filled in again when the step is opened next.
    Promise.all(searches).then(() => lookup.signal.aborted || filledIn.add(proposal));
    return () => lookup.abort();
  }, [proposal?.id]);
}

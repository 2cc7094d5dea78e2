/*
 * Lists the drafts as cards and lets the ones that are ready be created with one press. The
 * fleet's settings and vehicle types are read once here and handed to each card. A card hands up a
 * create function while it is ready; the functions are kept in a ref and their draft ids in state,
 * which drives the button and its count. Edits and created order ids belong to the parent and only
 * pass through.
 */
import { useCallback, useMemo, useRef, useState } from "react";
import { useFleetSettings } from "#app/fleet/settings";
import { useFleetVehicleTypes } from "#app/fleet/vehicle-types";
import { useFleetTariffsConfigured } from "#app/fleet-admin/tariffs";
import type { IntakeDraft, IntakeDraftEdit, IntakeDraftsResult } from "#sdk/agent";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { nextFocusRef } from "#ui/overlays";
import { LoadFailure } from "#ui/tables";
import type { IntakeArrival } from "../rules/intake-draft-windows";
import { type CreateIntakeOrder, IntakeDraftCard } from "./intake-draft-card";

export type AgentIntakeDraftsProps = {
  drafts: readonly IntakeDraft[];
  vehicleTypes: IntakeDraftsResult["vehicleTypes"];
  /**
   * False puts a notice above the cards; it does not block creating.
   */
  duplicateCheckComplete: boolean;
  organizationId: string;
  /** What the user has changed, by draft. */
  draftEdits: Readonly<Record<string, IntakeDraftEdit>>;
  /**
   * Gets the draft's whole edit each time, not only the part that changed.
   */
  onDraftEdits: (draftId: string, edit: IntakeDraftEdit) => void;
  /** The orders that have been made of drafts, by draft. */
  createdOrderIds: Readonly<Record<string, string>>;
  onCreated: (draftId: string, orderId: string) => void;
  disabled: boolean;
  /** Opens a draft in the order form. */
  onReview: (draft: IntakeDraft, windows: readonly IntakeArrival[]) => void;
  onOpenOrder: (orderId: string) => void;
  /** Nothing for a source that cannot be opened. */
  onOpenSource: (draft: IntakeDraft) => (() => void) | undefined;
};

/**
 * Stands in while the settings are loading, and also when they hold a slot length of 0, because
 * the fallback uses `||`.
 */
const USUAL_SLOT_MINUTES = 60;

/** The orders that the assistant has read, to be checked and created. */
export function AgentIntakeDrafts({
  drafts,
  vehicleTypes,
  duplicateCheckComplete,
  organizationId,
  ...props
}: AgentIntakeDraftsProps) {
  const t = useTranslations("fleetDispatch.aiAgent.intake");
  const tOwn = useTranslations("agentIntake");
  const { data: settings, hasFailed, refetch: readSettings } = useFleetSettings(organizationId);
  // They say whether an order needs a price.
  const isDisabled = props.disabled || !settings;
  // Has three values: undefined until the settings are there, then true or false. The cards need
  // to tell "not known yet" from "no prices".
  const pricingVisible = settings && settings.internalOrderCreatePricingVisible === true;
  const fleetTariffsConfigured = useFleetTariffsConfigured(pricingVisible === true);
  const { cards, isLoading, error } = useFleetVehicleTypes(settings);
  // Memoized so that the cards get the same object until one of its inputs changes; the names
  // become a map for lookup by id.
  const vehicles = useMemo(() => {
    const names = new Map(vehicleTypes.map(({ id, name }) => [id, name]));
    return { vehicles: cards, isLoading, error, names };
  }, [cards, isLoading, error, vehicleTypes]);
  const timing = {
    windowsEnabled: settings?.internalOrderTimeWindowsEnabled === true,
    windowsOnly: settings?.internalOrderTimeWindowsOnly === true,
    slotMinutes: settings?.timeSlotMinutes || USUAL_SLOT_MINUTES,
  };

  // Kept in a ref because a replaced function needs no new render. `readyIds` mirrors its keys,
  // since a change in a ref alone would not update the button.
  const creators = useRef(new Map<string, CreateIntakeOrder>());
  const [readyIds, setReadyIds] = useState<ReadonlySet<string>>(new Set());
  const [isCreatingAll, setCreatingAll] = useState(false);
  // Must keep its identity: each card has it among the dependencies of its effect. A new function
  // per render would make the cards sign off and on again, which sets state here and renders anew.
  const note = useCallback((draftId: string, create: CreateIntakeOrder | undefined) => {
    if (create) creators.current.set(draftId, create);
    else creators.current.delete(draftId);
    // Gives back the same set when nothing changes for this draft, so React can skip the render. A
    // ready card that reports again leaves it as it is; one that signs off leads to a fresh copy
    // of the ref's keys.
    setReadyIds((known) => (known.has(draftId) === Boolean(create) ? known : new Set(creators.current.keys())));
  }, []);

  /** One after the other; a card that fails says so itself. */
  async function createAll() {
    setCreatingAll(true);
    // Each function is looked up when its turn comes, so a draft that is not ready by then is
    // skipped. The cards catch failed requests themselves, which lets the loop go on to the next.
    for (const { id } of drafts) await creators.current.get(id)?.();
    setCreatingAll(false);
  }

  return (
    <section ref={nextFocusRef} aria-label={t("title")} className="flex flex-col gap-3">
      {drafts.length > 1 && (
        <header className="flex flex-wrap items-center justify-between gap-2">
          <p className="font-semibold text-sm">{t("summary", { count: drafts.length })}</p>
          {readyIds.size > 0 && (
            <Button variant="outline" size="chat" disabled={isDisabled || isCreatingAll} onClick={createAll}>
              {t("createReady", { count: readyIds.size })}
            </Button>
          )}
        </header>
      )}
      {!duplicateCheckComplete && (
        <p role="status" className="text-amber-text text-sm">
          {t("partialDuplicateCheck")}
        </p>
      )}
      {hasFailed && <LoadFailure inline message={tOwn("settingsFailed")} onRetry={readSettings} />}
      {drafts.map((draft, index) => (
        <IntakeDraftCard
          key={draft.id}
          draft={draft}
          title={
            drafts.length > 1 ? (
              t("draftNumbered", { number: index + 1 })
            ) : (
              <>
                {t("draft")}
                {!props.createdOrderIds[draft.id] && (
                  <span className="font-normal text-trovela-grey"> · {t("notCreated")}</span>
                )}
              </>
            )
          }
          timing={timing}
          vehicles={vehicles}
          pricingVisible={pricingVisible}
          fleetTariffsConfigured={fleetTariffsConfigured}
          organizationId={organizationId}
          initialEdits={props.draftEdits[draft.id]}
          onEditsChange={props.onDraftEdits}
          onReady={note}
          orderId={props.createdOrderIds[draft.id]}
          onCreated={props.onCreated}
          disabled={isDisabled}
          onReview={props.onReview}
          onOpenOrder={props.onOpenOrder}
          onOpenSource={props.onOpenSource(draft)}
        />
      ))}
    </section>
  );
}

/*
 * Edits the tariff of one vehicle type, either the platform's price or the fleet's own three
 * amounts. The typed draft lives in the record form, is checked by `readTariffDraft` and becomes a
 * request in `chosenPrices`. Saving and removing both send the version they started from, and both
 * refresh the tariff queries afterwards. An own tariff with several distance tiers is shown
 * read-only, as the form has room for a single price per kilometre.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { useQueryClient } from "@tanstack/react-query";
import { type FormEvent, useRef, useState } from "react";
import { refusalText, useSession } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { useRecordForm } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { focusInvalid } from "#ui/fields";
import { Button, Input, Spinner } from "#ui/foundation";
import { toast } from "#ui/toast";
import {
  FLEET_TARIFFS_QUERY_KEY,
  fleetTariffsQueryOptions,
  removeFleetTariff,
  saveFleetTariff,
  type TariffChoice,
} from "../data/fleet-tariffs";
import {
  type FleetTariff,
  isStandardTariffUnpriced,
  readTariffDraft,
  type TariffDraft,
  tariffDraft,
} from "../rules/fleet-tariff";
import { ChoiceCardGroup } from "./choice-card-group";
import { TariffBreakdown } from "./tariff-breakdown";

export type FleetTariffBandsProps = {
  vehicle: { id: string; name: string };
  /**
   * Null and undefined are treated alike: nothing is stored yet, so there is no remove button and
   * the expected version is 0.
   */
  tariff: FleetTariff | null | undefined;
  /** The platform has a price for this vehicle type. */
  standardPricingAvailable: boolean;
  onCancel?: () => void;
  onSaved?: () => void;
  onRemoved?: () => void;
};

/**
 * Undefined for errors that are no ConnectError, so they match none of the codes compared below
 * and get the general message.
 */
const codeOf = (error: unknown) => (error instanceof ConnectError ? error.code : undefined);

/**
 * Sets what transports with one vehicle type cost: the platform's price or an own one. Another vehicle needs a React key of
 * its own.
 */
export function FleetTariffBands(props: FleetTariffBandsProps) {
  const { vehicle, tariff, standardPricingAvailable, onCancel, onSaved, onRemoved } = props;
  const t = useTranslations("fleetManagement.bookingPages.tariffs");
  const tPricing = useTranslations("fleetTariffPricing");
  const queryClient = useQueryClient();
  const organizationId = useSession().data?.session.activeOrganizationId;
  const [isAttempted, setAttempted] = useState(false);
  const fields = useRef<HTMLFormElement>(null);
  // Matches by the start of the key, so it reaches the tariff queries of every organization in the
  // cache.
  const reload = () => queryClient.invalidateQueries({ queryKey: FLEET_TARIFFS_QUERY_KEY });

  async function readTariff(): Promise<FleetTariff | null> {
    // A stale time of 0 makes `fetchQuery` ask the server even if the cache was filled a moment
    // ago. A cached list could hide what somebody else has just stored.
    const { tariffs } = await queryClient.fetchQuery({ ...fleetTariffsQueryOptions(organizationId), staleTime: 0 });
    return tariffs.find(({ vehicleTypeId }) => vehicleTypeId === vehicle.id) ?? null;
  }

  const form = useRecordForm<FleetTariff | null, TariffDraft>({
    record: tariff ?? null,
    valuesOf: (known) => tariffDraft(known, standardPricingAvailable),
    // Whoever types a price chooses own prices.
    together: (["baseFare", "perKm", "minFare"] as const).map((price) => ["source", price]),
    read: readTariff,
    // The expected version comes from the record the form hands over, with 0 standing for no
    // tariff so far. The refresh is awaited, so the active tariff queries have been fetched again
    // before the saved tariff is returned.
    async save({ record, values }) {
      const saved = await saveFleetTariff({
        ...chosenPrices(values),
        vehicleTypeId: vehicle.id,
        expectedVersion: record?.version ?? 0,
      });
      await reload();
      return saved ?? null;
    },
  });
  const { values: draft, save } = form;
  const remove = useChange({
    send: () => removeFleetTariff(vehicle.id, tariff?.version ?? 0),
    // Without an answer, a fresh read settles the matter: true when the tariff is gone, and
    // undefined rather than false when it is still there.
    ifUnanswered: async () => !(await readTariff()) || undefined,
    async onSuccess() {
      await reload();
      form.reset();
      toast.success(t("removed"));
      onRemoved?.();
    },
    onError(error) {
      // Aborted is handled as a stale version: the list is loaded again and the server's own
      // explanation is shown if there is one. Other errors get the general text.
      const isStale = codeOf(error) === Code.Aborted;
      if (isStale) reload();
      toast.error((isStale && refusalText(error)) || t("removeFailed"));
    },
  });
  // One flag for both requests, so that a save and a removal, which rely on the same version,
  // cannot be started side by side from here.
  const isBusy = save.isPending || remove.isPending;

  const cancelButton = onCancel && (
    <Button variant="secondary" size="sm" disabled={isBusy} onClick={onCancel} className="px-4">
      {t("cancel")}
    </Button>
  );
  const removeButton = tariff && (
    <Button variant="ghost" size="sm" disabled={isBusy} onClick={() => remove.mutate()} className="ms-auto px-4">
      {remove.isPending && <Spinner className="size-4" />}
      {t("remove")}
    </Button>
  );

  // Saving from the form writes exactly one tier, which would wipe out the other stretches, so
  // here a tiered tariff can only be looked at or removed. The return has to stay below the hooks,
  // because React needs them to run in the same order on every render.
  if (tariff?.pricingSource === "custom" && tariff.tiers.length > 1) {
    return (
      <div className="flex flex-col gap-3">
        <TariffBreakdown tariff={tariff} title={t("tiered")} />
        <p className="text-sm text-trovela-grey">{t("tieredReadOnly")}</p>
        <div className="flex gap-2">
          {cancelButton}
          {removeButton}
        </div>
      </div>
    );
  }

  // Read anew on every render, so once errors are showing they follow the typing.
  const { prices, problems } = readTariffDraft(draft);
  const errorOf = (name: keyof typeof problems) => {
    // Problems stay hidden until a submit has failed; otherwise the empty price per kilometre
    // would be marked before anyone typed.
    const problem = isAttempted ? problems[name] : undefined;
    if (!problem) return undefined;
    return problem === "invalidPrice" ? t("invalidPrice") : tPricing("minimumNotAboveBase");
  };

  function submit(event: FormEvent) {
    event.preventDefault();
    // React events bubble through the component tree, even out of portals, so a form around this
    // one would receive the submit too.
    event.stopPropagation();
    if (isBusy) return;
    // Only own prices have to be readable. With the platform's price chosen, leftover text in the
    // hidden fields does not block saving.
    if (draft.source === "custom" && !prices) {
      setAttempted(true);
      focusInvalid(fields.current);
      return;
    }
    save.mutate(undefined, {
      onSuccess() {
        setAttempted(false);
        toast.success(t("saved"));
        onSaved?.();
      },
      onError(error) {
        const code = codeOf(error);
        // For these two codes the server's reason is preferred. If it has none, a failed
        // precondition is reported as a missing standard price and anything else as a failed save.
        const isExplained = code === Code.Aborted || code === Code.FailedPrecondition;
        const ownWords = t(code === Code.FailedPrecondition ? "noStandard" : "saveFailed");
        toast.error((isExplained && refusalText(error)) || ownWords);
      },
    });
  }

  const field = (name: "baseFare" | "perKm" | "minFare", placeholder: string, helperText?: string) => (
    <Input
      size="sm"
      inputMode="decimal"
      autoComplete="off"
      label={`${t(name)} (€)`}
      placeholder={placeholder}
      value={draft[name]}
      disabled={isBusy}
      helperText={helperText}
      errorText={errorOf(name)}
      className="tabular-nums"
      onChange={({ target }) => form.change({ [name]: target.value })}
    />
  );

  return (
    <form ref={fields} noValidate onSubmit={submit} className="flex flex-col gap-4">
      <ChoiceCardGroup
        value={draft.source}
        idPrefix={`tariff-${vehicle.id}`}
        disabled={isBusy}
        aria-label={vehicle.name}
        options={[
          {
            id: "platform",
            label: t("useStandard"),
            disabled: !standardPricingAvailable,
            disabledNote: t("noStandard"),
          },
          { id: "custom", label: t("useCustom") },
        ]}
        onValueChange={(source) => {
          // Starts the newly chosen side without error marks from an earlier attempt.
          setAttempted(false);
          form.change({ source });
        }}
      />
      {draft.source === "platform" ? (
        <>
          {tariff?.pricingSource === "platform" && !isStandardTariffUnpriced(tariff) && (
            <TariffBreakdown tariff={tariff} />
          )}
          <p className="text-sm text-trovela-grey">{t("standardHint")}</p>
        </>
      ) : (
        <div className="grid items-start gap-4 sm:grid-cols-3">
          {field("baseFare", "9.90")}
          {field("perKm", "1.20")}
          {field("minFare", "15.00")}
        </div>
      )}
      <div className="flex flex-wrap gap-2">
        {cancelButton}
        <Button type="submit" size="sm" disabled={isBusy} className="px-4">
          {save.isPending && <Spinner className="size-4" />}
          {t("save")}
        </Button>
        {removeButton}
      </div>
    </form>
  );
}

/**
 * Turns the draft into what is sent. "9.90", "1.20" and "15.00" become a base fare of 990, a
 * minimum of 1500 and one tier at 120 cents from 0 metres with no end, so it covers the whole
 * route.
 */
function chosenPrices(draft: TariffDraft): TariffChoice {
  const { prices } = readTariffDraft(draft);
  if (draft.source === "platform") return { pricingSource: "platform" };
  // `submit` already stops on unreadable prices, so this guards against a caller that skips the
  // check, and narrows the type for the lines below.
  if (!prices) throw new Error("The prices cannot be read");
  const { pricePerKmCents, ...fares } = prices;
  return { pricingSource: "custom", ...fares, tiers: [{ startMeters: 0, endMeters: 0, pricePerKmCents }] };
}

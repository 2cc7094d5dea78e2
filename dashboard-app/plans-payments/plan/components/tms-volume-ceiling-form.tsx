/*
 * A drawer form for the monthly order limit and for what happens beyond it. Edits are kept apart
 * from the values that hold now, and what is shown is derived from both on each render. Submitting
 * sends only what differs, except on a first setup, where both values go out. On success the
 * answer of the server is used for tracking and for the toast, and then onDone hands control back
 * to the parent.
 */
import { useState } from "react";
import { TmsOverageChoice, TmsVolumeTierPicker } from "#app/plans-payments/choices";
import {
  overageFromRenewalChoice,
  renewalChoiceFromOverage,
  type TmsOverage,
  type TmsPriceList,
  tmsBilledModuleIds,
  tmsPricingTerm,
  tmsQuoteTotal,
  tmsUnitPriceAbove,
  tmsVolumeOptionFor,
  tmsVolumeOptions,
  useSetTmsVolumeCeiling,
} from "#app/plans-payments/contract";
import { trackEvent } from "#app/runtime/analytics";
import { useUnsavedChanges } from "#app/runtime/records";
import type { TmsContract } from "#sdk/gen/payments/v1/tms_contract_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { DrawerPanelBody, DrawerPanelFooter } from "#ui/overlays";
import { toast } from "#ui/toast";

type TmsVolumeCeilingFormProps = {
  contract: TmsContract;
  priceList: TmsPriceList;
  /** The limit that holds now, in orders a month. */
  current: number | undefined;
  currentOverage: TmsOverage;
  recentUnits: number | undefined;
  onDone: () => void;
};

/** Sets how many orders a month the fleet plans for, and what happens beyond. */
export function TmsVolumeCeilingForm(props: TmsVolumeCeilingFormProps) {
  const { contract, priceList, current, currentOverage, recentUnits, onDone } = props;
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.volume");
  const locale = useLocale();
  const save = useSetTmsVolumeCeiling(contract.organizationId);
  // Holds only what the user touched. An untouched field stays undefined and follows the props, so
  // a newer current value still comes through.
  const [edits, setEdits] = useState<{ units?: number; overage?: TmsOverage }>({});
  // Individual options have no tier to pick here, so they can be neither chosen nor recommended.
  const options = tmsVolumeOptions(priceList).filter(({ individual }) => !individual);
  // Unknown use gives no recommendation. Use of 0 does find an option to preselect, but the picker
  // doesn't mark it as recommended.
  const recommended = recentUnits === undefined ? undefined : tmsVolumeOptionFor(options, recentUnits);
  // The user's pick wins, then the limit in force, then the recommendation, then the first option.
  // With a limit of 500 and a recommendation of 1000 the form opens on 500. A 0 means there is no
  // option at all or a limit of 0, and the overage choice is then hidden.
  const value = edits.units ?? current ?? recommended?.units ?? options[0]?.units ?? 0;
  const overage = edits.overage ?? currentOverage;
  // Compares values and not touches: going from 500 to 1000 and back is no edit. A preselected
  // recommendation doesn't count either, as the user hasn't picked it.
  const isEdited = (edits.units !== undefined && value !== current) || overage !== currentOverage;
  useUnsavedChanges(isEdited, save.isPending);
  // Merging keeps the other field's edit. The reset clears a failed save, so its alert disappears
  // as soon as the user changes something.
  const change = (edit: typeof edits) => {
    setEdits((earlier) => ({ ...earlier, ...edit }));
    save.reset();
  };

  // With a limit of 500 and only the overage changed, only the overage is sent. Without a limit
  // yet, the preselected value goes out with the overage even if nothing was edited, which is why
  // the button is enabled then. BigInt throws on fractions, so units must be whole.
  const submit = () =>
    save.mutate(
      {
        ...(value !== current && { volumeCeilingUnits: BigInt(value) }),
        ...((current === undefined || overage !== currentOverage) && {
          volumeCeilingOverage: renewalChoiceFromOverage(overage),
        }),
      },
      {
        onSuccess: (contract) => {
          // The parameter hides the outer contract: this is the saved one. If it or its limit is
          // missing, the submitted value is reported instead.
          const units = Number(contract?.volumeCeilingUnits ?? value);
          const choice = contract ? overageFromRenewalChoice(contract.volumeCeilingOverage) : overage;
          trackEvent("tms_volume_ceiling_changed", { volume_ceiling: units, volume_overage: choice });
          const ceiling = units.toLocaleString(locale);
          toast.success(choice === "stop" ? t("savedStop", { ceiling }) : t("saved", { ceiling }));
          onDone();
        },
      },
    );

  return (
    <form
      className="flex min-h-0 flex-1 flex-col"
      onSubmit={(event) => {
        event.preventDefault();
        submit();
      }}
    >
      <DrawerPanelBody className="flex flex-col gap-5">
        <p className="text-sm text-trovela-grey">{t("sheetLead")}</p>
        <TmsVolumeTierPicker
          tiers={options}
          value={value}
          recommended={recentUnits ? recommended?.units : undefined}
          recentUnits={recentUnits ?? null}
          priceList={priceList}
          disabled={save.isPending}
          onChange={(units) => change({ units })}
        />
        {value > 0 && (
          <TmsOverageChoice
            value={overage}
            ceiling={value}
            unitCents={tmsUnitPriceAbove(priceList, value)}
            ceilingCents={tmsQuoteTotal(
              priceList,
              value,
              tmsPricingTerm(contract, priceList),
              tmsBilledModuleIds(contract.modules),
            )}
            currency={priceList.currency}
            disabled={save.isPending}
            onChange={(choice) => change({ overage: choice })}
          />
        )}
        {save.isError && (
          <p role="alert" className="text-destructive text-sm">
            {t("failed")}
          </p>
        )}
      </DrawerPanelBody>
      <DrawerPanelFooter>
        <Button type="submit" size="sm" disabled={save.isPending || (!isEdited && current !== undefined)}>
          {save.isPending && <Spinner className="size-4" />}
          {t("save")}
        </Button>
      </DrawerPanelFooter>
    </form>
  );
}

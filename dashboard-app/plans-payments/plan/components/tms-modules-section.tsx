/*
 * Lists the modules of a contract and those it could add, and carries out the switches between
 * them. Most switches go through a drawer: choose stores module and action, the preview is loaded
 * for that pair, and confirm sends it. Resuming an ending module skips the drawer and sends at
 * once. Both ways share one mutation, so a pending change disables the row buttons. The row
 * components at the end compare the present contract with the previewed one to say what will
 * happen and what a month will cost.
 */
import { useEffect, useState } from "react";
import {
  formatTmsDate,
  formatTmsMoney,
  isTmsCheckoutOpen,
  type TmsModulePrice,
  type TmsModuleWithStatus,
  type TmsPriceList,
  tmsModuleChange,
  tmsModuleDisplayName,
  tmsModuleFeeChange,
  tmsModuleStatuses,
  tmsModuleStatusOf,
  useChangeTmsContract,
  useTmsChangePreview,
  useTmsPriceList,
} from "#app/plans-payments/contract";
import { TMS_CARD_LIST_CLASS, TmsChangePreviewDrawer, TmsThisMonthRow } from "#app/plans-payments/contract-view";
import { trackEvent } from "#app/runtime/analytics";
import { FleetCompanyDetailRow } from "#app/verification/legal-forms";
import type { PreviewTmsContractChangeResponse } from "#sdk/gen/payments/v1/fleet_billing_pb";
import { TmsCommitmentState, type TmsContract, TmsModuleAction } from "#sdk/gen/payments/v1/tms_contract_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { nextFocusRef } from "#ui/overlays";
import { toast } from "#ui/toast";
import { TmsModuleRow } from "./tms-module-row";

const { SWITCH_ON, SWITCH_OFF, KEEP } = TmsModuleAction;
/**
 * Names used for tracking only. The record is partial, so an action without a name is carried out
 * but not tracked.
 */
const ACTION_NAMES: Partial<Record<TmsModuleAction, string>> = {
  [SWITCH_ON]: "switch_on",
  [SWITCH_OFF]: "switch_off",
  [KEEP]: "keep",
};

type Chosen = { module: TmsModulePrice; action: TmsModuleAction };

type TmsModulesSectionProps = {
  contract: TmsContract;
  priceList: TmsPriceList;
  /** The module that a link has brought the user here for. */
  focusModuleId?: string | undefined;
};

/** The modules on a contract and those that it could have. */
export function TmsModulesSection({ contract, priceList, focusModuleId }: TmsModulesSectionProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.modulesSection");
  const locale = useLocale();
  const { organizationId, nextPriceListVersion } = contract;
  const change = useChangeTmsContract(organizationId);
  // The version is a bigint, hence 0n and the conversion. Version 0 means no coming list is asked
  // for, and as long as there is no data the rows get next as undefined.
  const coming = useTmsPriceList({ version: Number(nextPriceListVersion), enabled: nextPriceListVersion > 0n });
  // Kept apart from isOpen on purpose of order: closing the drawer leaves the choice in place, so
  // title and labels don't switch to those of another action while it goes away. The next choose
  // replaces it.
  const [chosen, setChosen] = useState<Chosen | null>(null);
  const [isOpen, setOpen] = useState(false);
  const [error, setError] = useState<string>();
  // Null while the drawer is closed, so the preview follows the open drawer and not the choice
  // left over from last time.
  const chosenChange = isOpen && chosen ? tmsModuleChange(chosen.module.id, chosen.action) : null;
  const preview = useTmsChangePreview(organizationId, chosenChange);

  // Runs after the rows are in the document, which the lookup by id depends on. It runs again only
  // when the focused module changes, so later renders don't move the page; an unknown id does
  // nothing.
  useEffect(() => {
    if (focusModuleId) document.getElementById(`tms-module-${focusModuleId}`)?.scrollIntoView({ block: "center" });
  }, [focusModuleId]);

  const isEnded = contract.state === TmsCommitmentState.ENDED;
  const isUncommitted = contract.state === TmsCommitmentState.UNCOMMITTED;
  const isChosenAtCheckout = isTmsCheckoutOpen(contract.state);
  const { own, available } = tmsModuleStatuses(contract, priceList.modules);
  const nameOf = ({ id }: TmsModulePrice) => tmsModuleDisplayName(priceList, id, locale);
  const dayOf = (day: Date | undefined) => (day ? formatTmsDate(day, locale, "long") : "");

  // Called from success handlers, so a failed change leaves no event. The undo flag tells a
  // reversal from a fresh switch.
  const record = ({ module, action }: Chosen, undo = false) => {
    const name = ACTION_NAMES[action];
    if (name) trackEvent("tms_module_switched", { module_id: module.id, action: name, undo });
  };
  const failed = () => {
    toast.error(t("failed"));
  };
  // The one way to the mutation. Failures end in a toast unless the caller passes its own handler,
  // as confirm does to show the error inside the drawer.
  const send = ({ module, action }: Chosen, onSuccess: (contract: TmsContract | undefined) => void, onError = failed) =>
    change.mutate(tmsModuleChange(module.id, action), { onSuccess, onError });
  // The undo sends the opposite action directly, without a preview. It is tracked on success but
  // raises no toast of its own, so an undo can't be undone from there.
  const undoWith = (undo: Chosen) => ({
    actionProps: { children: t("undo"), onClick: () => void send(undo, () => record(undo, true)) },
  });

  // Clears the error first, or a message from an earlier attempt would greet the user in a drawer
  // for another module.
  const choose = (next: Chosen) => {
    setError(undefined);
    setChosen(next);
    setOpen(true);
  };
  // No drawer here, so there is no preview and no inline error: a failure shows as the default
  // toast. SWITCH_ON is what takes back a pending end.
  const resume = (module: TmsModulePrice) => {
    const resumed = { module, action: SWITCH_ON };
    send(resumed, () => {
      record(resumed);
      toast.success(t("resumed", { name: nameOf(module) }), undoWith({ module, action: SWITCH_OFF }));
    });
  };
  const confirm = () => {
    if (!chosen) return;
    const name = nameOf(chosen.module);
    // Read before sending, so the success text rests on the preview the user confirmed. Without a
    // loaded preview it is falsy and the plain "switchedOn" text is used.
    const planned = preview.data?.contract && tmsModuleStatusOf(preview.data.contract, chosen.module.id);
    send(
      chosen,
      () => {
        record(chosen);
        setOpen(false);
        // Keeping has no undo, and neither has switching on from the drawer; only a removal offers
        // one. A trial is announced with its end date only if the preview had one.
        if (chosen.action === KEEP) toast.success(t("kept", { name }));
        else if (chosen.action === SWITCH_OFF) {
          toast.success(t("switchedOff", { name }), undoWith({ module: chosen.module, action: SWITCH_ON }));
        } else if (planned?.kind === "trial" && planned.until) {
          toast.success(t("trialStarted", { name, date: dayOf(planned.until) }));
        } else toast.success(t("switchedOn", { name }));
      },
      () => setError(t("failed")),
    );
  };

  /** What can be done with a module in its state. */
  const tmsModuleActionFor = ({ module, status }: TmsModuleWithStatus) => {
    // Modules for another audience can be listed, but get no add, remove or resume button. Keep is
    // offered whatever the audience.
    const isForFleets = module.audience === "fleet";
    const button = (label: string, onClick: () => void) => (
      <Button variant="outline" size="chat" disabled={isEnded || change.isPending} onClick={onClick}>
        {label}
      </Button>
    );
    // Returning undefined leaves the row without a button. On an ended contract unused and paused
    // modules lose theirs, while those for active and ending modules stay visible but disabled.
    switch (status.kind) {
      case "none":
      case "paused":
        if (isUncommitted || isEnded || !isForFleets) return undefined;
        return button(t("add"), () => choose({ module, action: SWITCH_ON }));
      case "trial":
        // While the checkout is open the choice of modules belongs there, so a trial gets no keep
        // button; the note above the list says so unless the contract is uncommitted.
        return isChosenAtCheckout ? undefined : button(t("keep"), () => choose({ module, action: KEEP }));
      case "active":
        return isForFleets ? button(t("remove"), () => choose({ module, action: SWITCH_OFF })) : undefined;
      case "ending":
        return isForFleets ? button(t("resume"), () => resume(module)) : undefined;
    }
  };
  const list = (modules: TmsModuleWithStatus[]) => (
    <ul className={TMS_CARD_LIST_CLASS}>
      {modules.map((entry) => (
        <TmsModuleRow
          key={entry.module.id}
          {...entry}
          currency={priceList.currency}
          isCurrent={entry.module.id === focusModuleId}
          next={coming.data?.modules.find(({ id }) => id === entry.module.id)}
          nextFrom={contract.nextPriceListFrom}
          action={tmsModuleActionFor(entry)}
        />
      ))}
    </ul>
  );

  const action = chosen?.action;
  const name = chosen ? nameOf(chosen.module) : "";
  // The same lookup as in confirm, but redone on each render, so the description can change once
  // the preview arrives.
  const plannedKind =
    chosen && preview.data?.contract && tmsModuleStatusOf(preview.data.contract, chosen.module.id).kind;
  const description = () => {
    if (action === KEEP) return t("keepDescription");
    // Waits for the preview: until the planned kind is known there is no description, and a module
    // that would start on trial gets none either.
    return action === SWITCH_ON && plannedKind && plannedKind !== "trial" ? t("addDescription") : undefined;
  };
  const heading = "mb-3 font-semibold text-lg";

  return (
    <div ref={nextFocusRef} className="flex flex-col gap-8">
      {own.length > 0 && (
        <section aria-labelledby="tms-own-modules">
          <h3 id="tms-own-modules" className={heading}>
            {t("ownTitle")}
          </h3>
          {isUncommitted && <p className="-mt-2 mb-3 text-sm text-trovela-grey">{t("pausedWithoutCommitment")}</p>}
          {!isUncommitted && isChosenAtCheckout && own.some(({ status }) => status.kind === "trial") && (
            <p className="-mt-2 mb-3 text-sm text-trovela-grey">{t("chooseWithCommitment")}</p>
          )}
          {list(own)}
        </section>
      )}
      {available.length > 0 && (
        <section aria-labelledby="tms-more-modules">
          <h3 id="tms-more-modules" className={heading}>
            {own.length > 0 ? t("moreTitle") : t("title")}
          </h3>
          {list(available)}
        </section>
      )}
      <TmsChangePreviewDrawer
        organizationId={organizationId}
        change={chosenChange}
        priceList={priceList}
        title={t(action === KEEP ? "keepTitle" : action === SWITCH_OFF ? "removeTitle" : "addTitle", { name })}
        description={description()}
        rows={(loaded) =>
          chosen && <ModuleChangeRows contract={contract} priceList={priceList} preview={loaded} {...chosen} />
        }
        confirmLabel={t(action === SWITCH_OFF ? "remove" : action === KEEP ? "keep" : "add")}
        pending={change.isPending}
        error={error}
        onConfirm={confirm}
        onOpenChange={setOpen}
      />
    </div>
  );
}

type ModuleChangeRowsProps = Chosen & {
  contract: TmsContract;
  priceList: TmsPriceList;
  preview: PreviewTmsContractChangeResponse;
};

/**
 * Turns the preview into rows for the drawer, in three forms: a trial or a kept module, a module
 * that runs out, and a change that takes effect otherwise. Only the last adds the row for this
 * month.
 */
function ModuleChangeRows({ module, action, contract, priceList, preview }: ModuleChangeRowsProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.modulesSection");
  const locale = useLocale();
  const current = tmsModuleStatusOf(contract, module.id);
  // If the preview brings no contract, the present status stands in and the rows describe no
  // change of status.
  const planned = preview.contract ? tmsModuleStatusOf(preview.contract, module.id) : current;
  const dayOf = (day: Date | undefined) => (day ? formatTmsDate(day, locale, "long") : "");
  // The fee counts as later when the module is ending or is being kept, since it then depends on
  // the end of a paid period or a trial.
  const fee = (
    <TmsModuleFeeRows
      contract={contract}
      priceList={priceList}
      preview={preview}
      module={module}
      isLater={planned.kind === "ending" || action === KEEP}
    />
  );

  // KEEP is tested besides the planned kind because a kept module may no longer be planned as a
  // trial, yet its free days still have to be shown.
  if (action === KEEP || planned.kind === "trial") {
    // For such a module the end of the trial comes from the present contract. If neither side is
    // on trial, the date is an empty string.
    const trial = planned.kind === "trial" ? planned : current;
    const date = dayOf(trial.kind === "trial" ? trial.until : undefined);
    const days = priceList.moduleTrialDays;
    // With SWITCH_ON and 14 trial days the row names both the days and the end date. With 0 days,
    // or with KEEP, it gives just the date.
    const isNewTrial = action === SWITCH_ON && days > 0;
    return (
      <>
        <FleetCompanyDetailRow label={isNewTrial ? t("trialLabel") : t("freeUntil")}>
          {isNewTrial ? t("trialFromToday", { days, date }) : date}
        </FleetCompanyDetailRow>
        {fee}
      </>
    );
  }
  if (planned.kind === "ending") {
    return (
      <>
        <FleetCompanyDetailRow label={t("runsUntil")}>{dayOf(planned.until)}</FleetCompanyDetailRow>
        {fee}
      </>
    );
  }
  return (
    <>
      {fee}
      <TmsThisMonthRow preview={preview} priceList={priceList} />
    </>
  );
}

type TmsModuleFeeRowsProps = Omit<ModuleChangeRowsProps, "action"> & {
  /** The new fee only counts when something else has ended. */
  isLater: boolean;
};

/** What a month costs before and after the change. */
function TmsModuleFeeRows({ contract, priceList, preview, module, isLater }: TmsModuleFeeRowsProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.modulesSection");
  const locale = useLocale();
  // For an individual fee there is no before and after to compare, so the module's own monthly
  // price is shown. Otherwise 4900 and 6800 cents appear as a change from the one to the other.
  const { isIndividual, beforeCents, afterCents, ifKept, from } = tmsModuleFeeChange(
    contract,
    preview,
    priceList,
    module.id,
  );
  const money = (cents: number) => formatTmsMoney(cents, priceList.currency, locale);
  // The order matters: ifKept wins over isLater, and a start date is given only when neither
  // holds. Without a date the line stays empty.
  const when = () => {
    if (ifKept) return t("feeAfterIfKept");
    if (isLater) return t("feeAfter");
    return from && t("feeFrom", { date: formatTmsDate(from, locale, "long") });
  };
  return (
    <FleetCompanyDetailRow label={t("monthlyFee")}>
      <span className="tabular-nums">
        {isIndividual
          ? t("price", { amount: money(module.monthlyAmountCents) })
          : t("monthlyFeeChange", { before: money(beforeCents), after: money(afterCents) })}
      </span>
      <span className="mt-1 block text-trovela-grey">{when()}</span>
    </FleetCompanyDetailRow>
  );
}

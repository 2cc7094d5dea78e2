/*
 * Lists the blocked drivers and subcontractors and lets those who may edit add, change or remove a
 * block. useRuleSaving supplies the rules, the saving function and the frame props of the dialog;
 * useOpened holds which entry is open. A click opens the dialog, its result becomes a RuleChange
 * through changeBlock, and store applies it and closes the dialog on success.
 */
import { Plus } from "lucide-react";
import { type BlockedEntry, changeBlock, type RuleChange, useRuleSaving } from "#app/fleet/company-rules";
import type { FleetDriver } from "#app/fleet/drivers";
import { dateFormats } from "#app/runtime";
import { NotRead } from "#app/runtime/reading";
import { FleetTabHeader, useOpened } from "#app/runtime/records";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Skeleton } from "#ui/foundation";
import { BlockedEntryDialog } from "./blocked-entry-dialog";
import { RulesEmptyState, RulesListRow, RulesSection } from "./rules-list";

type BlocksViewProps = {
  organizationId: string;
  canEdit: boolean;
  drivers: readonly FleetDriver[];
};

/** Whom the fleet does not want to drive, and why. */
export function BlocksView({ organizationId, canEdit, drivers }: BlocksViewProps) {
  const t = useTranslations("fleetManagement.companyRules");
  const tBlocks = useTranslations("fleetManagement.companyRules.blocks");
  const locale = useLocale();
  const { rules, apply, frame, forgetError } = useRuleSaving(organizationId);
  // The content is the entry being edited, or null for a new one.
  const dialog = useOpened<BlockedEntry | null>();
  // Until the rules are read both lists are empty, so the counts and sets below need no check of
  // their own.
  const { blockedDrivers = [], blockedCarriers = [] } = rules.data?.rules ?? {};
  // Drivers are looked up by id, so a changed name shows at once; one no longer in the list
  // appears as a former driver. A subcontractor's name comes from the entry.
  const nameOf = (entry: BlockedEntry) =>
    entry.kind === "driver" ? (drivers.find(({ id }) => id === entry.driverId)?.name ?? t("formerDriver")) : entry.name;

  const open = (entry: BlockedEntry | null) => {
    // Clears the error of an earlier save, so it does not appear beside the entry now opened.
    forgetError();
    dialog.open(entry);
  };
  const store = async (change: RuleChange) => {
    // After a failed save the dialog stays open with what the user has entered.
    if (await apply(change)) dialog.close();
  };

  // False for those who may not edit, which renders nothing. The button waits for the rules to be
  // read.
  const add = canEdit && (
    <Button size="chat" className="h-10" disabled={!rules.data} onClick={() => open(null)}>
      <Plus aria-hidden="true" />
      {t("blocked.add")}
    </Button>
  );
  // Also true before the rules are read. The header then shows no button, and on an empty list the
  // button appears in the empty state instead, so it is not there twice.
  const isEmpty = blockedDrivers.length + blockedCarriers.length === 0;
  // Without the right to edit, a row gets no click handler. The since day is read as midnight UTC
  // and formatted in UTC too; in a zone behind UTC it would otherwise show the day before.
  const rows = (entries: BlockedEntry[]) =>
    entries.map((entry) => (
      <RulesListRow
        key={entry.kind === "driver" ? entry.driverId : entry.crmAccountId}
        onClick={canEdit ? () => open(entry) : undefined}
      >
        <span className="flex items-center gap-4">
          <span className="min-w-0 flex-1">
            <span className="block font-medium">{nameOf(entry)}</span>
            <span className="block text-trovela-grey">{entry.reason}</span>
          </span>
          {entry.since && (
            <span className="shrink-0 text-trovela-grey text-xs">
              {tBlocks("since", {
                date: dateFormats(locale, "UTC").date(new Date(`${entry.since}T00:00:00Z`)),
              })}
            </span>
          )}
        </span>
      </RulesListRow>
    ));

  const content = () => {
    // Must come before the isEmpty check, or a list still loading or failed would be shown as
    // empty.
    if (!rules.data) {
      return (
        <NotRead
          of={rules}
          failed={t("failures.loadFailed")}
          waiting={<Skeleton className="h-48 w-full rounded-xl" />}
        />
      );
    }
    if (isEmpty) {
      return <RulesEmptyState title={tBlocks("emptyTitle")} description={tBlocks("emptyDescription")} action={add} />;
    }
    // Each rule is given its kind here; the row keys, nameOf and the dialog tell the two sorts
    // apart by it.
    return (
      <>
        {blockedDrivers.length > 0 && (
          <RulesSection title={tBlocks("drivers")}>
            {rows(blockedDrivers.map((rule) => ({ kind: "driver", ...rule })))}
          </RulesSection>
        )}
        {blockedCarriers.length > 0 && (
          <RulesSection title={tBlocks("subcontractors")}>
            {rows(blockedCarriers.map((rule) => ({ kind: "subcontractor", ...rule })))}
          </RulesSection>
        )}
      </>
    );
  };

  const initial = dialog.content;
  // A new dialog.opening remounts the dialog, which makes its state start from the current
  // initial. For changeBlock, a null first value means adding and a null second one removing;
  // onRemove is therefore absent while a new block is made.
  return (
    <>
      <FleetTabHeader title={tBlocks("title")} description={tBlocks("description")} actions={!isEmpty && add} />
      {content()}
      <BlockedEntryDialog
        key={dialog.opening}
        {...frame}
        open={dialog.isOpen}
        onClose={dialog.close}
        initial={initial}
        initialName={initial ? nameOf(initial) : ""}
        organizationId={organizationId}
        drivers={drivers}
        blockedDriverIds={new Set(blockedDrivers.map(({ driverId }) => driverId))}
        blockedCarrierKeys={new Set(blockedCarriers.map(({ crmAccountId }) => crmAccountId))}
        onSave={(entry) => store(changeBlock(initial, entry))}
        onRemove={initial ? () => store(changeBlock(initial, null)) : undefined}
      />
    </>
  );
}

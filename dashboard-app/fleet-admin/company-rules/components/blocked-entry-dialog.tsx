/*
 * Adds a block on a driver or subcontractor, or edits the reason of an existing one. The local
 * entry function is the centre: it builds the BlockedEntry from the current inputs, or gives null
 * when they are not enough. Both the error message and the submit rely on it, so they cannot
 * disagree. The finished entry goes to onSave, and the parent does the storing.
 */
import { useState } from "react";
import type { BlockedEntry } from "#app/fleet/company-rules";
import type { FleetDriver } from "#app/fleet/drivers";
import { CrmAccountPicker, type CustomerChoice } from "#app/fleet/partners";
import { ChoiceCardGroup } from "#app/fleet-admin/tariffs";
import { useTranslations } from "#ui/environment";
import { Input } from "#ui/foundation";
import { CompanyRuleDialog, type RuleDialogFrame, RuleField } from "./company-rule-dialog";
import { DriverPicker } from "./driver-picker";

type BlockedEntryDialogProps = RuleDialogFrame & {
  /**
   * Null means a new block. With an entry, the kind and the party are fixed and shown as text.
   */
  initial: BlockedEntry | null;
  /**
   * The name to show when editing, passed in because a driver's entry is identified by driverId
   * alone.
   */
  initialName: string;
  organizationId: string;
  drivers: readonly FleetDriver[];
  /**
   * Drivers in this set are left out of the picker. Subcontractors are instead checked after the
   * choice, through blockedCarrierKeys.
   */
  blockedDriverIds: ReadonlySet<string>;
  blockedCarrierKeys: ReadonlySet<string>;
  onSave: (entry: BlockedEntry) => void;
};

/** Blocks a driver or subcontractor; afterwards only the reason can be changed. */
export function BlockedEntryDialog({ initial, onSave, ...props }: BlockedEntryDialogProps) {
  const t = useTranslations("fleetManagement.companyRules");
  const tBlocks = useTranslations("fleetManagement.companyRules.blocks");
  const [kind, setKind] = useState(initial?.kind ?? "driver");
  // These two choices serve new blocks only. When editing they stay null, and entry takes the
  // party from initial.
  const [driverId, setDriverId] = useState<string | null>(null);
  const [partner, setPartner] = useState<CustomerChoice | null>(null);
  const [reason, setReason] = useState(initial?.reason ?? "");
  const [isAttempted, setAttempted] = useState(false);

  // Limited to new subcontractor blocks. An entry being edited is itself among the blocked ones
  // and would otherwise count as its own double.
  const isDouble = !initial && kind === "subcontractor" && props.blockedCarrierKeys.has(partner?.crmAccountId ?? "");
  const isReasonMissing = !reason.trim();
  // The reason and the double are checked first, as they can stop any save. Editing comes before
  // the kinds, because the choices are null then. Editing driver "d1" with the reason " late "
  // gives the same entry with "late", and its other fields, such as since, are kept.
  const entry = (): BlockedEntry | null => {
    if (isReasonMissing || isDouble) return null;
    if (initial) return { ...initial, reason: reason.trim() };
    // The kind decides which choice counts. A driver picked before switching to subcontractor
    // stays in state but does not get into the entry.
    if (kind === "driver") return driverId ? { kind, driverId, reason: reason.trim() } : null;
    if (!partner?.crmAccountId) return null;
    return { kind, crmAccountId: partner.crmAccountId, name: partner.name.trim(), reason: reason.trim() };
  };
  // A double is named first, even if the reason is missing too; all other gaps share one general
  // message.
  const invalid = entry() ? null : t(isDouble ? "blocked.alreadyBlocked" : "invalid");

  return (
    <CompanyRuleDialog
      {...props}
      title={t(initial ? "blocked.editTitle" : "blocked.add")}
      invalid={isAttempted ? invalid : null}
      values={{ kind, driverId, partner, reason }}
      onSubmit={() => {
        setAttempted(true);
        const made = entry();
        if (made) onSave(made);
      }}
    >
      {initial ? (
        <RuleField label={t(`blocked.${kind}`)}>
          <p className="font-medium text-base">{props.initialName}</p>
        </RuleField>
      ) : (
        <>
          <RuleField label={t("blocked.kind")}>
            <ChoiceCardGroup
              value={kind}
              idPrefix="blocked-kind"
              aria-label={t("blocked.kind")}
              disabled={props.isSaving}
              options={[
                { id: "driver", label: t("blocked.driver") },
                { id: "subcontractor", label: t("blocked.subcontractor") },
              ]}
              onValueChange={setKind}
              className="grid-cols-2"
            />
          </RuleField>
          {kind === "driver" ? (
            <RuleField label={t("blocked.driver")} isMissing={isAttempted && !driverId}>
              <DriverPicker
                id="blocked-driver"
                drivers={props.drivers}
                value={driverId}
                excludedIds={props.blockedDriverIds}
                label={t("blocked.driver")}
                onValueChange={setDriverId}
              />
            </RuleField>
          ) : (
            <RuleField label={t("blocked.subcontractor")} isMissing={isAttempted && !partner?.crmAccountId}>
              <CrmAccountPicker
                id="blocked-partner"
                organizationId={props.organizationId}
                value={partner}
                label={t("blocked.subcontractor")}
                placeholder={t("pickers.subcontractorPlaceholder")}
                accountFilter="subcontractor"
                allowName={false}
                onValueChange={setPartner}
              />
            </RuleField>
          )}
        </>
      )}
      <Input
        size="sm"
        label={tBlocks("reason")}
        value={reason}
        maxLength={200}
        placeholder={tBlocks("reasonPlaceholder")}
        helperText={tBlocks("reasonHint")}
        aria-invalid={isAttempted && isReasonMissing}
        onChange={({ target }) => setReason(target.value)}
      />
    </CompanyRuleDialog>
  );
}

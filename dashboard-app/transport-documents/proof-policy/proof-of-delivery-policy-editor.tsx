/*
 * Renders a proof policy as a form without keeping a copy of it. A switch or number field names
 * just the field it changes, `change` lays that over `value`, and the whole policy goes to
 * `onChange`; the new state shows only once the parent hands it back as `value`. The rows come
 * from `POD_POLICY_ROWS` and fall into a pickup and a delivery group. The text of a photo count is
 * the exception: it lives in the input itself while somebody types.
 */
import { type ReactNode, useId } from "react";
import { useTranslations } from "#ui/environment";
import { Switch } from "#ui/fields";
import { cn, Input } from "#ui/foundation";
import { defaultPodPolicy, isPaidPodRequirementKey, type PodPolicy, parsePhotoCountInput } from "./policy";
import { POD_POLICY_ROWS, type PodPolicyRow } from "./policy-rows";

export type ProofOfDeliveryPolicyEditorProps = {
  value: PodPolicy;
  /**
   * Receives the complete policy, not only the field that changed.
   */
  onChange: (policy: PodPolicy) => void;
  /** Delivery notes are attached, so they come back signed. */
  signedDeliveryNoteLocked?: boolean;
  /** Stands in place of the requirements that the organization's plan does not hold. */
  paidRequirementsUpsell?: ReactNode;
  /**
   * Adds the switch for the location check, which stays usable while proof is switched off.
   */
  arrivalLocationCheck?: boolean;
  enabledControlClassName?: string;
};

/** What drivers have to bring from a pickup and from every later stop. */
export function ProofOfDeliveryPolicyEditor({
  value,
  onChange,
  signedDeliveryNoteLocked = false,
  paidRequirementsUpsell,
  arrivalLocationCheck = false,
  enabledControlClassName,
}: ProofOfDeliveryPolicyEditorProps) {
  const t = useTranslations("dashboardPodPolicy");
  // With an upsell given, paid rows such as `pickupBarcodeRequired` are left out and the upsell
  // stands below the table. Their values stay in `value` and travel along with every change.
  const rows = POD_POLICY_ROWS.filter(({ field }) => !paidRequirementsUpsell || !isPaidPodRequirementKey(field));
  // Each call starts from the `value` of the current render, so fields that belong together must
  // go into one call.
  const change = (changes: Partial<PodPolicy>) => onChange({ ...value, ...changes });
  // Looks at all rows, also those hidden behind the upsell, so a hidden barcode requirement still
  // counts as asking. Rows that merely allow something are passed over, and a photo count of 0
  // counts as nothing asked.
  const asksForNothing = POD_POLICY_ROWS.every(({ field, control }) => control === "allowed" || !value[field]);

  // Switching off sets only `disabled`, so a policy with 3 photos has its 3 photos again when it
  // is switched back on. If all requirements are off, switching on brings the default of one photo
  // and a signature at either end.
  function switchProof(isRequired: boolean): void {
    // These two are choices rather than requirements, so the defaults must not overwrite them.
    const { dropoffLeftAtDoorAllowed, arrivalLocationCheckDisabled } = value;
    // Proof that asks for nothing counts as the usual one, so it begins with that.
    const usual = { ...defaultPodPolicy(), dropoffLeftAtDoorAllowed, arrivalLocationCheckDisabled };
    // Spreading `false` adds nothing, which leaves `disabled` as the single change when proof is
    // switched off or already asks for something.
    change({ ...(isRequired && asksForNothing && usual), disabled: !isRequired });
  }

  return (
    <div className="flex flex-col gap-5">
      <SwitchRow
        label={t("enabledLabel")}
        description={t("enabledDescription")}
        checked={!value.disabled}
        disabled={signedDeliveryNoteLocked}
        onChange={switchProof}
        className={enabledControlClassName}
      />
      {arrivalLocationCheck && (
        <SwitchRow
          label={t("arrival.locationCheckLabel")}
          description={t("arrival.locationCheckDescription")}
          checked={!value.arrivalLocationCheckDisabled}
          onChange={(isChecked) => change({ arrivalLocationCheckDisabled: !isChecked })}
        />
      )}
      {!value.disabled && (
        <>
          <table aria-label={t("table.ariaLabel")} className="w-full text-sm">
            <thead className="sr-only">
              <tr>
                <th scope="col">{t("table.requirementHeader")}</th>
                <th scope="col">{t("table.policyHeader")}</th>
              </tr>
            </thead>
            {(["pickup", "delivery"] as const).map((scope) => (
              <tbody key={scope}>
                <tr>
                  <th colSpan={2} scope="rowgroup" className="pt-5 pb-1 text-start font-semibold text-base">
                    <span className="sr-only">{t("table.scopeHeader")}: </span>
                    {t(scope === "pickup" ? "table.pickupWaypoints" : "table.deliveryWaypoints")}
                    <span className="block font-normal text-sm text-trovela-grey">
                      {t(scope === "pickup" ? "pickup.description" : "dropoff.description")}
                    </span>
                  </th>
                </tr>
                {rows
                  .filter((row) => row.scope === scope)
                  .map((row) => (
                    <PolicyRow
                      key={row.id}
                      row={row}
                      value={value}
                      onChange={change}
                      isLocked={signedDeliveryNoteLocked && row.id === "delivery-note"}
                      disabled={signedDeliveryNoteLocked && row.id === "delivery-left-at-door"}
                    />
                  ))}
              </tbody>
            ))}
          </table>
          {paidRequirementsUpsell}
        </>
      )}
    </div>
  );
}

type SwitchRowProps = {
  label: string;
  description: string;
  checked: boolean;
  disabled?: boolean;
  onChange: (checked: boolean) => void;
  className?: string | undefined;
};

/**
 * The ids tie label and description to the switch for screen readers. `useId` keeps them apart, as
 * the editor can show two of these rows.
 */
function SwitchRow({ label, description, checked, disabled = false, onChange, className }: SwitchRowProps) {
  const id = useId();
  return (
    <div className={cn("flex items-start justify-between gap-4", className)}>
      <div className="text-sm">
        <p id={id} className="font-medium">
          {label}
        </p>
        <p id={`${id}-description`} className="text-trovela-grey">
          {description}
        </p>
      </div>
      <Switch
        aria-labelledby={id}
        aria-describedby={`${id}-description`}
        checked={checked}
        disabled={disabled}
        onCheckedChange={onChange}
      />
    </div>
  );
}

type PolicyRowProps = {
  row: PodPolicyRow;
  value: PodPolicy;
  /**
   * Takes only the changed field; the editor merges it into the policy.
   */
  onChange: (changes: Partial<PodPolicy>) => void;
  /**
   * Shows the row as on whatever the policy holds, blocks its switch and explains why.
   */
  isLocked: boolean;
  /**
   * Blocks the switch too, but the row goes on showing what the policy holds.
   */
  disabled: boolean;
};

function PolicyRow({ row, value, onChange, isLocked, disabled }: PolicyRowProps) {
  const t = useTranslations("dashboardPodPolicy");
  const id = useId();
  // For photo rows the count decides: 0 is off, 1 or more is on.
  const isOn = isLocked || Boolean(value[row.field]);
  // The order matters: the word for off comes first and the one for on second, as `isOn` picks the
  // index.
  const states = row.control === "allowed" ? (["notAllowed", "allowed"] as const) : (["optional", "required"] as const);
  // A photo row turns its switch into a number: on gives 1 and off gives 0. A count of 3 that is
  // switched off and on again therefore starts at 1. While it is on, the number field takes the
  // place of the status word.
  return (
    <tr className="border-trovela-creme border-t">
      <th scope="row" className="py-3 pe-4 text-start font-normal">
        <span id={id} className="font-medium">
          {t(`${row.text}Label`)}
        </span>
        <span id={`${id}-description`} className="block text-trovela-grey">
          {isLocked ? t("dropoff.signedDeliveryNoteLocked") : t(`${row.text}Description`)}
        </span>
      </th>
      <td className="py-3">
        <div className="flex items-center justify-end gap-3">
          {row.control === "photos" && isOn ? (
            <PhotoCount row={row} value={value[row.field]} onChange={(count) => onChange({ [row.field]: count })} />
          ) : (
            <span className="whitespace-nowrap text-trovela-grey">{t(`table.${states[isOn ? 1 : 0]}`)}</span>
          )}
          <Switch
            {...(row.control === "photos"
              ? { "aria-label": t(`${row.scope === "pickup" ? "pickup" : "dropoff"}.photosToggleLabel`) }
              : { "aria-labelledby": id })}
            aria-describedby={`${id}-description`}
            checked={isOn}
            disabled={isLocked || disabled}
            onCheckedChange={(on) => onChange({ [row.field]: row.control === "photos" ? Number(on) : on })}
          />
        </div>
      </td>
    </tr>
  );
}

type PhotoCountProps = {
  row: PodPolicyRow & { control: "photos" };
  value: number;
  /**
   * Is called only with counts above 0; the switch of the row is what sets 0.
   */
  onChange: (count: number) => void;
};

function PhotoCount({ row, value, onChange }: PhotoCountProps) {
  const t = useTranslations("dashboardPodPolicy");
  return (
    <Input
      size="sm"
      inputMode="numeric"
      className="h-9 w-14 px-1 text-center tabular-nums"
      aria-label={t(row.scope === "pickup" ? "pickup.minPhotosLabel" : "dropoff.minPhotosLabel")}
      title={t("table.photoCountDescription")}
      // An emptied field waits for its number; left so, it asks for one photo.
      defaultValue={value}
      onChange={({ target }) => {
        const count = parsePhotoCountInput(target.value);
        // Passing on 0 would switch the row off, and this field would vanish in the middle of
        // typing.
        if (count > 0) onChange(count);
      }}
      onBlur={({ target }) => {
        // Puts back the count that the policy holds: "12 photos" becomes "12", and a field cleared
        // in one go from 3 shows 3 again.
        target.value = String(value);
      }}
    />
  );
}

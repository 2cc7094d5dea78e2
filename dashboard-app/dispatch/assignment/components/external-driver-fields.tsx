/*
 * Collects the details of a driver from outside: four text inputs, the plates and a checkbox for
 * the link. It stores nothing itself; each edit passes a whole new driver object up, with the
 * untouched fields copied from the current value. The checkbox travels through its own callback,
 * because it is not part of the driver.
 */
import { useId } from "react";
import { EMPTY_SUBCONTRACT_PLATES, SubcontractPlateFields } from "#app/dispatch/subcontractors";
import { wrongContact } from "#app/order-creation/booking";
import { useTranslations } from "#ui/environment";
import { Checkbox } from "#ui/fields";
import { Input, Label } from "#ui/foundation";
import type { ExternalDriver } from "../rules/assignment-requests";

type ExternalDriverFieldsProps = {
  value: ExternalDriver;
  onChange: (driver: ExternalDriver) => void;
  /** Shows which of them reaches nobody. */
  isChecked: boolean;
  sendsLink: boolean;
  onSendsLinkChange: (sendsLink: boolean) => void;
};

/**
 * Each name serves as the key in ExternalDriver, as the input's name and as the translation key of
 * its label, so a new entry has to exist in all three.
 */
const FIELDS = [
  { name: "name", type: "text", autoComplete: "off" },
  { name: "phone", type: "tel", autoComplete: "off" },
  { name: "email", type: "email", autoComplete: "off" },
  { name: "company", type: "text", autoComplete: "off" },
] as const;

/** Somebody who drives without an account of his own. */
export function ExternalDriverFields({
  value,
  onChange,
  isChecked,
  sendsLink,
  onSendsLinkChange,
}: ExternalDriverFieldsProps) {
  const t = useTranslations("dispatchBoard.assignDrawer");
  const tWrong = useTranslations("fleetBookingPage.public.validation");
  const tLink = useTranslations("fleetInternalOrders.podShare");
  const linkId = useId();
  // Nothing is marked wrong until the caller sets isChecked. The result is a single field name, so
  // one input at a time shows an error: "phone" gets the phone text, another match the email text.
  const wrong = isChecked ? wrongContact(value) : undefined;
  return (
    <div className="flex flex-col gap-4">
      {FIELDS.map(({ name, ...field }) => (
        <Input
          key={name}
          {...field}
          name={name}
          size="sm"
          label={t(name)}
          value={value[name]}
          errorText={
            wrong === name ? tWrong(wrong === "phone" ? "customerPhoneInvalid" : "customerEmailInvalid") : undefined
          }
          onChange={({ target }) => onChange({ ...value, [name]: target.value })}
        />
      ))}
      <SubcontractPlateFields
        value={value.plates ?? EMPTY_SUBCONTRACT_PLATES}
        onChange={(plates) => onChange({ ...value, plates })}
      />
      <Label htmlFor={linkId} className="flex items-center gap-2 font-normal text-sm">
        <Checkbox id={linkId} checked={sendsLink} onCheckedChange={onSendsLinkChange} />
        {tLink("title")}
      </Label>
    </div>
  );
}

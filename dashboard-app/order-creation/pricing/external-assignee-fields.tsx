import { useId, useState } from "react";
import { useWhatsAppDeliveryEnabled } from "#app/session/notification-preferences";
import { useTranslations } from "#ui/environment";
import { Checkbox } from "#ui/fields";
import { Input, Label } from "#ui/foundation";
import { wrongContact } from "../booking/wrong-contact";
import { CrmPartyField } from "../customer/crm-party-field";
import type { ExternalAssigneeInput } from "../rules/assignment-request";
import { inviteDeliveryCapabilities } from "../rules/invite-targets";
import { EMPTY_EXTERNAL_ASSIGNEE, type InternalOrderInputs } from "./internal-order-inputs";

type ExternalAssigneeFieldsProps = {
  organizationId: string;
  inputs: Pick<InternalOrderInputs, "internalPodUploadInvite"> & { internalExternalAssignee: ExternalAssigneeInput };
  onChange: (inputs: InternalOrderInputs) => void;
};

const FIELDS = [
  { name: "name", text: "contactPerson", type: "text" },
  { name: "phone", text: "phoneNumber", type: "tel" },
  { name: "email", text: "email", type: "email" },
] as const;

/** Somebody who drives for another company, and how he gets the order. */
export function ExternalAssigneeFields({ organizationId, inputs, onChange }: ExternalAssigneeFieldsProps) {
  const t = useTranslations("dashboardPlaceOrder.internalAssignment");
  const tLink = useTranslations("fleetInternalOrders.podShare");
  const tContact = useTranslations("deliveryModal");
  const tWrong = useTranslations("fleetBookingPage.public.validation");
  const linkId = useId();
  const whatsAppId = useId();
  const hasWhatsApp = useWhatsAppDeliveryEnabled();
  const { internalExternalAssignee: assignee, internalPodUploadInvite: invite } = inputs;
  // Nothing is wrong with what is still being typed.
  const [typed, setTyped] = useState<string>();
  const wrong = wrongContact(assignee);
  const sendsLink = invite?.enabled ?? false;
  // The text message goes out anyway, so WhatsApp has to be asked for.
  const usesWhatsApp = invite?.deliveryMethods.includes("whatsapp") ?? false;

  function change(externalAssignee: ExternalAssigneeInput, enabled = sendsLink, whatsappEnabled = usesWhatsApp): void {
    const deliveryMethods = inviteDeliveryCapabilities({ mode: "external", externalAssignee, whatsappEnabled });
    onChange({
      internalExternalAssignee: externalAssignee,
      internalPodUploadInvite: { enabled, deliveryMethods },
    });
  }

  return (
    <div className="flex flex-col gap-4">
      <CrmPartyField
        organizationId={organizationId}
        label={t("company")}
        value={assignee.crmAccountId ? { id: assignee.crmAccountId, name: assignee.company ?? "" } : undefined}
        onPick={(party) =>
          change(
            party
              ? {
                  name: party.contactName,
                  phone: party.contactPhone,
                  email: party.contactEmail,
                  company: party.accountDisplayName,
                  crmAccountId: party.accountId,
                  crmContactId: party.contactId,
                }
              : { ...EMPTY_EXTERNAL_ASSIGNEE },
          )
        }
      />
      <div className="grid gap-4 sm:grid-cols-3">
        {FIELDS.map(({ name, text, type }) => (
          <Input
            key={name}
            size="sm"
            type={type}
            autoComplete="off"
            label={tContact(text)}
            value={assignee[name] ?? ""}
            errorText={
              wrong === name && typed !== name
                ? tWrong(wrong === "phone" ? "customerPhoneInvalid" : "customerEmailInvalid")
                : undefined
            }
            onFocus={() => setTyped(name)}
            onBlur={() => setTyped(undefined)}
            onChange={({ target }) => change({ ...assignee, [name]: target.value })}
          />
        ))}
      </div>
      <Label htmlFor={linkId} className="flex items-center gap-2 font-normal text-sm">
        <Checkbox id={linkId} checked={sendsLink} onCheckedChange={(isSent) => change(assignee, isSent)} />
        {tLink("title")}
      </Label>
      {sendsLink && hasWhatsApp && assignee.phone?.trim() && (
        <Label htmlFor={whatsAppId} className="ms-6 flex items-center gap-2 font-normal text-sm">
          <Checkbox
            id={whatsAppId}
            checked={usesWhatsApp}
            onCheckedChange={(isAsked) => change(assignee, sendsLink, isAsked)}
          />
          {tLink("methods.whatsapp")}
        </Label>
      )}
    </div>
  );
}

/*
 * Collects the outside company that takes an order and, where that company is not a partner with a
 * carrier record, the driver and how he gets his link. Nothing about the order is stored here: the
 * values come in through inputs and each edit goes back through change, which sends the assignee
 * and the invite together. Picking a company first looks up a partner carrier, and the answer
 * decides whether the driver fields stay on screen. Because that lookup takes time, two refs keep
 * the latest render and the latest pick at hand for when it returns.
 */
import { useId, useRef, useState } from "react";
import { useWhatsAppDeliveryEnabled } from "#app/session/notification-preferences";
import type { CrmOrderPrefill } from "#sdk/gen/crm/v1/crm_pb";
import { useTranslations } from "#ui/environment";
import { Checkbox } from "#ui/fields";
import { Input, Label } from "#ui/foundation";
import { wrongContact } from "../booking/wrong-contact";
import { readPartnerCarrier } from "../customer/crm-directory";
import { CrmPartyField } from "../customer/crm-party-field";
import type { ExternalAssigneeInput } from "../rules/assignment-request";
import { inviteDeliveryCapabilities } from "../rules/invite-targets";
import { type InternalOrderInputs, withCompany, withDriver } from "./internal-order-inputs";

type ExternalAssigneeFieldsProps = {
  organizationId: string;
  /**
   * The assignee must be present here, while the invite may be missing and then counts as no link
   * and no WhatsApp.
   */
  inputs: Pick<InternalOrderInputs, "internalPodUploadInvite"> & { internalExternalAssignee: ExternalAssigneeInput };
  onChange: (inputs: InternalOrderInputs) => void;
};

/**
 * Each name is a key of the assignee as well as a value that wrongContact can return, so one entry
 * drives reading, writing and the error of its input. The text is a translation key.
 */
const FIELDS = [
  { name: "name", text: "contactPerson", type: "text" },
  { name: "phone", text: "phoneNumber", type: "tel" },
  { name: "email", text: "email", type: "email" },
] as const;

/** The company that drives, and who drives there. A partner names his driver himself. */
export function ExternalAssigneeFields({ organizationId, inputs, onChange }: ExternalAssigneeFieldsProps) {
  const t = useTranslations("dashboardPlaceOrder.internalAssignment");
  const { internalExternalAssignee: assignee, internalPodUploadInvite: invite } = inputs;
  const sendsLink = invite?.enabled ?? false;
  // The text message goes out anyway, so WhatsApp has to be asked for.
  const usesWhatsApp = invite?.deliveryMethods.includes("whatsapp") ?? false;

  // Callers pass just what they change; the defaults keep the link and WhatsApp choices of the
  // current render. The delivery methods are worked out again on every call, since a new phone
  // number or email can change how the link may be sent. Typing a phone number thus also refreshes
  // the invite.
  function change(externalAssignee: ExternalAssigneeInput, enabled = sendsLink, whatsappEnabled = usesWhatsApp): void {
    const deliveryMethods = inviteDeliveryCapabilities({ mode: "external", externalAssignee, whatsappEnabled });
    onChange({
      internalExternalAssignee: externalAssignee,
      internalPodUploadInvite: { enabled, deliveryMethods },
    });
  }

  // While the directory is asked, somebody types on.
  const latest = useRef({ assignee, change });
  // Renewed on each render, so that code resuming after an await finds the current assignee and a
  // change function whose defaults match the current checkboxes.
  latest.current = { assignee, change };
  const picked = useRef<CrmOrderPrefill>(undefined);
  // Remembers the pick before it waits, then applies the answer to the state of that later moment.
  // The comparison is by object identity, so an older answer is dropped even if it arrives last.
  async function pick(party: CrmOrderPrefill | undefined): Promise<void> {
    picked.current = party;
    // A cleared field or a party without an account skips the lookup and goes on to withCompany.
    const carrier = party?.accountId && (await readPartnerCarrier(organizationId, party.accountId));
    // Or picks another company, whose answer may come first.
    if (picked.current !== party) return;
    const now = latest.current;
    // With a carrier the assignee is built from scratch, so a driver typed earlier is dropped and
    // his fields disappear. Without one, withCompany starts from the newest assignee, which
    // includes what was typed during the lookup.
    if (carrier) now.change({ company: party.accountDisplayName, crmAccountId: party.accountId, carrier });
    else now.change(withCompany(now.assignee, party));
  }

  return (
    <div className="flex flex-col gap-4">
      <CrmPartyField
        organizationId={organizationId}
        label={t("company")}
        value={assignee.crmAccountId ? { id: assignee.crmAccountId, name: assignee.company ?? "" } : undefined}
        onPick={pick}
      />
      {!assignee.carrier && (
        <DriverFields assignee={assignee} sendsLink={sendsLink} usesWhatsApp={usesWhatsApp} onChange={change} />
      )}
    </div>
  );
}

type DriverFieldsProps = {
  assignee: ExternalAssigneeInput;
  sendsLink: boolean;
  usesWhatsApp: boolean;
  /**
   * The two flags are optional: a text edit leaves them out and so keeps both, while a checkbox
   * passes the unchanged assignee along with its new state.
   */
  onChange: (assignee: ExternalAssigneeInput, sendsLink?: boolean, usesWhatsApp?: boolean) => void;
};

/** Somebody who drives for another company, and how he gets the order. */
function DriverFields({ assignee, sendsLink, usesWhatsApp, onChange }: DriverFieldsProps) {
  const tLink = useTranslations("fleetInternalOrders.podShare");
  const tContact = useTranslations("deliveryModal");
  const tWrong = useTranslations("fleetBookingPage.public.validation");
  const linkId = useId();
  const whatsAppId = useId();
  const hasWhatsApp = useWhatsAppDeliveryEnabled();
  // Nothing is wrong with what is still being typed.
  const [typed, setTyped] = useState<string>();
  // Names at most one faulty field at a time. Its message waits until that field loses focus.
  const wrong = wrongContact(assignee);

  return (
    <>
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
            onChange={({ target }) => onChange(withDriver(assignee, { [name]: target.value }))}
          />
        ))}
      </div>
      <Label htmlFor={linkId} className="flex items-center gap-2 font-normal text-sm">
        <Checkbox id={linkId} checked={sendsLink} onCheckedChange={(isSent) => onChange(assignee, isSent)} />
        {tLink("title")}
      </Label>
      {sendsLink && hasWhatsApp && assignee.phone?.trim() && (
        <Label htmlFor={whatsAppId} className="ms-6 flex items-center gap-2 font-normal text-sm">
          <Checkbox
            id={whatsAppId}
            checked={usesWhatsApp}
            onCheckedChange={(isAsked) => onChange(assignee, sendsLink, isAsked)}
          />
          {tLink("methods.whatsapp")}
        </Label>
      )}
    </>
  );
}

import type { FleetDriver } from "#app/fleet/drivers";
import type { CrmOrderPrefill } from "#sdk/gen/crm/v1/crm_pb";
import { wrongContact } from "../booking/wrong-contact";
import type { ExternalAssigneeInput } from "../rules/assignment-request";
import { carryCashStopIndex } from "../rules/cash-stop";
import type { OrderDraft } from "../rules/order-draft";

export const EMPTY_EXTERNAL_ASSIGNEE: Readonly<ExternalAssigneeInput> = Object.freeze({
  name: "",
  phone: "",
  email: "",
  company: "",
  crmAccountId: "",
  crmContactId: "",
});

/** Another company. Its contact drives, unless somebody else was typed before: the link would go to the wrong one. */
export function withCompany(
  { contact: earlier, ...assignee }: ExternalAssigneeInput,
  party: CrmOrderPrefill | undefined,
): ExternalAssigneeInput {
  const typed = (field: "name" | "phone" | "email") =>
    assignee[field] === earlier?.[field] ? "" : (assignee[field]?.trim() ?? "");
  const [name, phone, email] = [typed("name"), typed("phone"), typed("email")];
  if (!party) return { ...EMPTY_EXTERNAL_ASSIGNEE, name, phone, email };
  const contact = {
    id: party.contactId,
    name: party.contactName,
    phone: party.contactPhone,
    email: party.contactEmail,
  };
  const company = { company: party.accountDisplayName, crmAccountId: party.accountId, contact };
  const isContact = name ? name === contact.name : !phone && !email;
  if (!isContact) return { ...company, name, phone, email };
  return {
    ...company,
    name: contact.name,
    phone: phone || contact.phone,
    email: email || contact.email,
    crmContactId: contact.id,
  };
}

/** The driver as he is being typed. Under another name he is no longer the company's contact. */
export function withDriver(
  assignee: ExternalAssigneeInput,
  typed: Pick<ExternalAssigneeInput, "name" | "phone" | "email">,
): ExternalAssigneeInput {
  const driver = { ...assignee, ...typed };
  const { name, contact } = driver;
  return { ...driver, crmContactId: contact && contact.name === name ? contact.id : "" };
}

type InternalField = Extract<keyof OrderDraft, `internal${string}`>;

/** Kept beside the fields whose names say that they belong to a fleet's own order. */
const KEPT_FIELDS = ["externalTmsReference", "proofOfDeliveryPolicyOverride", "emailIntakeDriverPreference"] as const;

/** What a fleet decides about its own order beyond route, goods and vehicle. */
export type InternalOrderInputs = Pick<OrderDraft, InternalField | "cashStopIndex" | (typeof KEPT_FIELDS)[number]>;

/** Another driver, or nobody. His vehicle follows him, and whom an e-mail has asked for no longer counts. */
export const driverFields = (driver: FleetDriver | undefined): InternalOrderInputs => ({
  internalDriverId: driver?.memberId ?? "",
  internalDriverUserId: driver?.userId ?? "",
  internalDriverName: driver?.name ?? "",
  internalFleetVehicleId: undefined,
  internalFleetVehicleLabel: undefined,
  emailIntakeDriverPreference: undefined,
});

/**
 * The inputs of the form, as the draft keeps them, for the stops that the form has by now. A draft that says nothing begins
 * with the fleet's tariff.
 */
export function restoreInternalOrderInputs(
  draft: OrderDraft | null,
  stops: readonly { id: string }[],
): InternalOrderInputs &
  Required<
    Pick<
      InternalOrderInputs,
      | "internalPricingMode"
      | "internalPrice"
      | "internalFleetAgreedPrice"
      | "internalReference"
      | "internalAssignmentMode"
      | "internalDriverId"
      | "internalDriverUserId"
      | "internalExternalAssignee"
      | "internalDriverCollectsCash"
    >
  > {
  const kept = Object.fromEntries(
    Object.entries(draft ?? {}).filter(
      ([field]) => field.startsWith("internal") || KEPT_FIELDS.some((kept) => kept === field),
    ),
  ) as InternalOrderInputs;
  const hasPrice = typeof draft?.internalPrice === "number";
  return {
    ...kept,
    internalPricingMode: draft?.internalPricingMode ?? (hasPrice ? "manual" : "fleet_tariff"),
    internalPrice: draft?.internalPrice ?? "",
    internalFleetAgreedPrice: draft?.internalFleetAgreedPrice ?? "",
    internalReference: draft?.internalReference ?? draft?.shipmentDetails?.referenceNumber ?? "",
    internalAssignmentMode: draft?.internalAssignmentMode ?? "fleet",
    internalDriverId: draft?.internalDriverId ?? "",
    internalDriverUserId: draft?.internalDriverUserId ?? "",
    internalExternalAssignee: draft?.internalExternalAssignee ?? EMPTY_EXTERNAL_ASSIGNEE,
    internalDriverCollectsCash: draft?.internalDriverCollectsCash === true,
    ...(draft && { cashStopIndex: carryCashStopIndex(draft, stops) }),
  };
}

/** Somebody from outside is only reached through a company of the directory; naming nobody is fine, or a partner alone. */
export function externalAssigneeProblem({
  internalAssignmentMode,
  internalExternalAssignee = {},
}: InternalOrderInputs): "internalAssignment.externalIncomplete" | undefined {
  const { name, phone, email, company, crmAccountId, carrier } = internalExternalAssignee;
  const isNamed = [name, phone, email, company, crmAccountId].some((text) => text?.trim());
  const isReachable = (phone?.trim() || email?.trim()) && !wrongContact(internalExternalAssignee);
  const isWhole = carrier || (crmAccountId && name?.trim() && isReachable);
  return internalAssignmentMode === "external" && isNamed && !isWhole
    ? "internalAssignment.externalIncomplete"
    : undefined;
}

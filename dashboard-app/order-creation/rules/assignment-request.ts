import { create, isMessage } from "@bufbuild/protobuf";
import type { CarrierRef } from "#app/orders/carriers";
import { AssignmentKind, type OrderAssignment, OrderAssignmentSchema } from "#sdk/gen/orders/v1/order_pb";
import { InternalOrderCreateValidationError } from "./internal-order-error";
import { requestText } from "./request-texts";

type AssigneeNames = { organizationId?: string; snapshotName?: string; snapshotProfilePhotoUrl?: string };

/** A driver without an account, who is known to the customer directory; or a partner, who names his driver himself. */
export type ExternalAssigneeInput = {
  name?: string;
  phone?: string;
  email?: string;
  company?: string;
  crmAccountId?: string;
  crmContactId?: string;
  preferredLocale?: string;
  agreedPriceCents?: number;
  vehiclePlate?: string;
  trailerPlate?: string;
  vehiclePlateCountry?: string;
  trailerPlateCountry?: string;
  /** Whom the directory names at the company, and what of him nobody has typed. */
  contact?: { id: string; name: string; phone: string; email: string };
  /** The company's own organization on the platform, which gets the order as an offer. */
  carrier?: CarrierRef;
};

/** Who is to drive: somebody outside the fleet, or one of its members. */
export type AssignmentInput = AssigneeNames & {
  kind?: "external_driver" | "fleet_member";
  externalAssignee?: ExternalAssigneeInput;
  memberId?: string;
  driverUserId?: string;
  fleetVehicleId?: string;
  agreedPriceCents?: number;
};

/** Drivers are paid in euros, whatever the customer pays in. */
const agreedPrice = (cents: number | undefined) =>
  cents && cents > 0 ? { amountCents: BigInt(Math.round(cents)), currency: "EUR" } : undefined;

/** The assignment that a new order is sent with, if anybody was chosen at all. */
export function toOrderAssignment(input: AssignmentInput | OrderAssignment | undefined): OrderAssignment | undefined {
  if (!input || isMessage(input, OrderAssignmentSchema)) return input;
  const names = {
    organizationId: requestText(input.organizationId),
    snapshotName: requestText(input.snapshotName),
    snapshotProfilePhotoUrl: requestText(input.snapshotProfilePhotoUrl),
  };
  if (input.kind === "external_driver" || input.externalAssignee) return toExternalAssignment(input, names);

  const memberId = requestText(input.memberId);
  const driverUserId = requestText(input.driverUserId);
  const fleetVehicleId = requestText(input.fleetVehicleId);
  if (!memberId && !driverUserId && !fleetVehicleId) return undefined;
  return create(OrderAssignmentSchema, {
    ...names,
    kind: AssignmentKind.FLEET_MEMBER,
    memberId,
    driverUserId,
    fleetVehicleId,
    agreedPrice: agreedPrice(input.agreedPriceCents),
  });
}

function toExternalAssignment(
  { externalAssignee = {} }: AssignmentInput,
  names: Required<AssigneeNames>,
): OrderAssignment | undefined {
  const { agreedPriceCents, ...fields } = externalAssignee;
  const person = {
    name: requestText(fields.name),
    phone: requestText(fields.phone),
    email: requestText(fields.email),
    company: requestText(fields.company),
    crmAccountId: requestText(fields.crmAccountId),
  };
  if (!Object.values(person).some(Boolean)) return undefined;
  if (!person.crmAccountId) throw new InternalOrderCreateValidationError("external_driver_account_required");
  if (!person.name) throw new InternalOrderCreateValidationError("external_driver_name_required");
  if (!person.phone && !person.email) {
    throw new InternalOrderCreateValidationError("external_driver_contact_required");
  }
  return create(OrderAssignmentSchema, {
    ...names,
    kind: AssignmentKind.EXTERNAL_DRIVER,
    snapshotName: names.snapshotName || person.name,
    externalAssignee: {
      ...person,
      crmContactId: requestText(fields.crmContactId),
      preferredLocale: requestText(fields.preferredLocale),
      agreedPrice: agreedPrice(agreedPriceCents),
      vehiclePlate: requestText(fields.vehiclePlate),
      trailerPlate: requestText(fields.trailerPlate),
      vehiclePlateCountry: requestText(fields.vehiclePlateCountry),
      trailerPlateCountry: requestText(fields.trailerPlateCountry),
    },
  });
}

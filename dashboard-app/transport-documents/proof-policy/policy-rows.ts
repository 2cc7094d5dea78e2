/*
 * Lists the requirements of a proof of delivery policy as rows of data, each tying a policy field
 * to its stop, its kind of control and its texts. The types check the table against PodPolicy, so
 * a row whose field is renamed there or given a control of the wrong type no longer compiles. The
 * order of the rows carries meaning and has to survive changes.
 */
import type { PodPolicy } from "./policy";

/**
 * Picks the names of the fields whose type fits Value: each key maps to its own name or to never,
 * and never vanishes from the union.
 */
type FieldsOf<Value> = { [Field in keyof PodPolicy]: PodPolicy[Field] extends Value ? Field : never }[keyof PodPolicy];

/**
 * The control decides which fields are allowed: photos takes a number, required and allowed take a
 * boolean.
 */
type Row = {
  id: string;
  /** The start of its texts in `dashboardPodPolicy`. */
  text: string;
  scope: "pickup" | "delivery";
} & ({ control: "photos"; field: FieldsOf<number> } | { control: "required" | "allowed"; field: FieldsOf<boolean> });

/** What a fleet can ask of its drivers, in the order in which they meet it. */
export const POD_POLICY_ROWS = [
  {
    id: "pickup-photos",
    scope: "pickup",
    control: "photos",
    field: "pickupMinPhotoCount",
    text: "pickup.photos",
  },
  {
    id: "pickup-barcode",
    scope: "pickup",
    control: "required",
    field: "pickupBarcodeRequired",
    text: "pickup.barcode",
  },
  {
    id: "pickup-cargo-description",
    scope: "pickup",
    control: "required",
    field: "pickupCargoDescriptionRequired",
    text: "pickup.cargoDescription",
  },
  {
    id: "pickup-sender-name",
    scope: "pickup",
    control: "required",
    field: "pickupSenderNameRequired",
    text: "pickup.senderName",
  },
  {
    id: "pickup-signature",
    scope: "pickup",
    control: "required",
    field: "pickupSignatureRequired",
    text: "pickup.signature",
  },
  {
    id: "delivery-photos",
    scope: "delivery",
    control: "photos",
    field: "dropoffMinPhotoCount",
    text: "dropoff.photos",
  },
  {
    id: "delivery-recipient-name",
    scope: "delivery",
    control: "required",
    field: "dropoffRecipientNameRequired",
    text: "dropoff.recipientName",
  },
  {
    id: "delivery-signature",
    scope: "delivery",
    control: "required",
    field: "dropoffSignatureRequired",
    text: "dropoff.signature",
  },
  {
    id: "delivery-note",
    scope: "delivery",
    control: "required",
    field: "dropoffSignedDeliveryNoteRequired",
    text: "dropoff.signedDeliveryNote",
  },
  {
    id: "delivery-left-at-door",
    scope: "delivery",
    control: "allowed",
    field: "dropoffLeftAtDoorAllowed",
    text: "dropoff.leftAtDoor",
  },
  {
    id: "delivery-barcode",
    scope: "delivery",
    control: "required",
    field: "dropoffBarcodeRequired",
    text: "dropoff.barcode",
  },
  {
    id: "delivery-age-verification",
    scope: "delivery",
    control: "required",
    field: "dropoffAgeVerificationRequired",
    text: "dropoff.ageVerification",
  },
] as const satisfies readonly Row[];

/**
 * The const assertion keeps the literal values and satisfies checks them without widening, so this
 * is a union of the exact rows.
 */
export type PodPolicyRow = (typeof POD_POLICY_ROWS)[number];

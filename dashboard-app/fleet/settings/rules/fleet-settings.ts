/*
 * Turns the server's fleet settings into a complete plain object and turns edits back into a
 * request. Reading fills gaps with defaults, and saving picks out the operational fields that were
 * given. For proof of delivery the two directions depend on each other: a policy that asks for
 * nothing and isn't disabled reads as the usual one, so an emptied policy has to be marked as
 * disabled when it is saved.
 */
import { normalizeTimeWindowStep, TIME_WINDOW_STEP_MINUTES } from "#app/runtime";
import { defaultPodPolicy, type PodPolicy } from "#app/transport-documents/proof-policy";
import {
  type FleetSettings as FleetSettingsMessage,
  InternalOrderVehicleLayout,
  MarketplaceOrderVisibility,
  TrackingLinkChatMode,
  type UpdateFleetSettingsRequest,
} from "#sdk/gen/vehicles/v1/vehicles_pb";

/**
 * Drops the message's own bookkeeping fields and makes the remaining ones required, so that a
 * plain object can have this type.
 */
type Fields<Message> = Omit<Required<Message>, "$typeName" | "$unknown">;

export type ProofOfDeliveryPolicy = PodPolicy;
export type VehicleTypeAdditionPolicy = {
  configured: boolean;
  fleetControlVehicleTypeIds: string[];
  driverVehicleTypeIds: string[];
};

/** How a fleet works, with the usual choice wherever it has made none. */
export type FleetSettings = Omit<
  Fields<FleetSettingsMessage>,
  "proofOfDeliveryPolicy" | "vehicleTypeAdditionPolicy"
> & {
  proofOfDeliveryPolicy: ProofOfDeliveryPolicy;
  vehicleTypeAdditionPolicy: VehicleTypeAdditionPolicy;
};

/**
 * The keys matter as much as the values, because `requirements` is taken from them: a requirement
 * that isn't listed here neither counts as asked for nor is copied when a policy is read.
 * `dropoffLeftAtDoorAllowed` is a permission and stays out, so a policy with that alone still gets
 * the usual proof.
 */
const NOTHING_ASKED_FOR = {
  pickupMinPhotoCount: 0,
  pickupBarcodeRequired: false,
  pickupCargoDescriptionRequired: false,
  pickupSignatureRequired: false,
  pickupSenderNameRequired: false,
  dropoffMinPhotoCount: 0,
  dropoffRecipientNameRequired: false,
  dropoffSignatureRequired: false,
  dropoffBarcodeRequired: false,
  dropoffAgeVerificationRequired: false,
  dropoffSignedDeliveryNoteRequired: false,
};
const requirements = Object.keys(NOTHING_ASKED_FOR) as (keyof typeof NOTHING_ASKED_FOR)[];

/** One photo and a signature at either end. */
export const DEFAULT_PROOF_OF_DELIVERY_POLICY: Readonly<ProofOfDeliveryPolicy> = Object.freeze(defaultPodPolicy());

/**
 * A photo count asks for something from 1 upwards, a flag when it is true; 0, false and a missing
 * field ask for nothing.
 */
export const hasProofOfDeliveryRequirement = (policy: Partial<ProofOfDeliveryPolicy>): boolean =>
  requirements.some((name) => Boolean(policy[name]));

/** Proof that is switched on but asks for nothing means the usual proof. */
export function normalizeProofOfDeliveryPolicy(
  policy: Partial<ProofOfDeliveryPolicy> | null | undefined,
): ProofOfDeliveryPolicy {
  // The shared default is frozen, so callers get a copy that they may change.
  if (!policy) return { ...DEFAULT_PROOF_OF_DELIVERY_POLICY };
  const { dropoffLeftAtDoorAllowed = false, disabled = false, arrivalLocationCheckDisabled = true } = policy;
  // Once one requirement is set, or proof is disabled, missing requirements read as not asked for
  // instead of taking the default. `{ pickupMinPhotoCount: 2 }` thus gives two photos at pickup
  // and no signature at either end, while `{}` leaves `asked` empty and the defaults stand. For
  // this to work, `asked` has to be spread after the defaults below.
  const asked =
    disabled || hasProofOfDeliveryRequirement(policy)
      ? Object.fromEntries(requirements.map((name) => [name, policy[name] ?? NOTHING_ASKED_FOR[name]]))
      : {};
  return {
    ...DEFAULT_PROOF_OF_DELIVERY_POLICY,
    ...asked,
    dropoffLeftAtDoorAllowed,
    disabled,
    arrivalLocationCheckDisabled,
  };
}

/** A policy as it is saved. One from which everything was taken away means no proof, and would else be read as the usual one. */
export const policyToSave = (policy: ProofOfDeliveryPolicy): ProofOfDeliveryPolicy =>
  hasProofOfDeliveryRequirement(policy) ? policy : { ...policy, disabled: true };

/** Time windows begin at the quarter, half or full hour. */
export const TIME_SLOT_MINUTES = TIME_WINDOW_STEP_MINUTES;
export const normalizeTimeSlotMinutes = normalizeTimeWindowStep;

const { BOTH, DISPATCHER_ONLY } = MarketplaceOrderVisibility;
const { TILES, CAROUSEL } = InternalOrderVehicleLayout;
const { OFF, DISPATCH, DISPATCH_AND_DRIVER } = TrackingLinkChatMode;

/**
 * `??` fills in absent flags alone, so a stored false survives. The enums are compared with the
 * values they may keep, and whatever else arrives, an unspecified value included, takes the
 * default: a layout other than `TILES` becomes `CAROUSEL`. The lists of the addition policy are
 * copied, so changing them leaves the message as it was.
 */
export function normalizeFleetSettings({ $typeName: _, $unknown: __, ...sent }: FleetSettingsMessage): FleetSettings {
  const addition = sent.vehicleTypeAdditionPolicy;
  return {
    ...sent,
    marketplaceOrderVisibility: sent.marketplaceOrderVisibility === BOTH ? BOTH : DISPATCHER_ONLY,
    proofOfDeliveryPolicy: normalizeProofOfDeliveryPolicy(sent.proofOfDeliveryPolicy),
    driverMarketplaceFareVisible: sent.driverMarketplaceFareVisible ?? true,
    internalOrderLiveMapTrackingEnabled: sent.internalOrderLiveMapTrackingEnabled ?? true,
    internalOrderCreatePricingVisible: sent.internalOrderCreatePricingVisible ?? false,
    internalOrderCreateBuyPriceVisible: sent.internalOrderCreateBuyPriceVisible ?? true,
    internalOrderShipmentDetailsVisible: sent.internalOrderShipmentDetailsVisible ?? true,
    internalOrderStopActivitiesEnabled: sent.internalOrderStopActivitiesEnabled ?? false,
    timeSlotMinutes: normalizeTimeSlotMinutes(sent.timeSlotMinutes),
    internalOrderVehicleLayout: sent.internalOrderVehicleLayout === TILES ? TILES : CAROUSEL,
    internalOrderOrderingPartyVisible: sent.internalOrderOrderingPartyVisible ?? true,
    trackingLinkChatMode: [OFF, DISPATCH].includes(sent.trackingLinkChatMode)
      ? sent.trackingLinkChatMode
      : DISPATCH_AND_DRIVER,
    captureWaypointLocation: sent.captureWaypointLocation ?? true,
    vehicleTypeAdditionPolicy: {
      configured: addition?.configured ?? false,
      fleetControlVehicleTypeIds: [...(addition?.fleetControlVehicleTypeIds ?? [])],
      driverVehicleTypeIds: [...(addition?.driverVehicleTypeIds ?? [])],
    },
  };
}

/** What is saved together with the settings of orders. */
const OPERATIONAL_FIELDS = [
  "allowDriverSelf",
  "marketplaceOrderVisibility",
  "driverCustomerFareVisible",
  "driverMarketplaceFareVisible",
  "internalOrderLiveMapTrackingEnabled",
  "internalOrderCreatePricingVisible",
  "internalOrderCreateBuyPriceVisible",
  "internalOrderShipmentDetailsVisible",
  "internalOrderStopActivitiesEnabled",
  "internalOrderTimeWindowsEnabled",
  "internalOrderTimeWindowsOnly",
  "timeWindowToleranceMinutes",
  "timeSlotMinutes",
  "internalOrderVehicleLayout",
  "internalOrderOrderingPartyVisible",
  "internalOrderStopCustomersEnabled",
  "dispatcherJoinsOrderChat",
  "trackingLinkChatMode",
  "captureWaypointLocation",
  "proofOfDeliveryPolicy",
] as const satisfies readonly (keyof FleetSettings)[];

/**
 * Derived from the list of operational fields, so a field added there can be changed and sent
 * without touching this type.
 */
export type FleetSettingsChanges = Partial<Pick<FleetSettings, (typeof OPERATIONAL_FIELDS)[number]>> & {
  /** Switches requests of drivers to join on or off. */
  driverJoinRequestsEnabledChange?: boolean;
};

/** What somebody has changed. Of the policy of proofs, too, that is a part. */
export type FleetSettingsEdit = Omit<FleetSettingsChanges, "proofOfDeliveryPolicy"> & {
  proofOfDeliveryPolicy?: Partial<ProofOfDeliveryPolicy>;
};

/**
 * Unlike an edit, a request takes the policy of proofs whole, so a partial one must be merged with
 * the stored policy first.
 */
type Request = Partial<Fields<Omit<UpdateFleetSettingsRequest, "proofOfDeliveryPolicy">>> & {
  proofOfDeliveryPolicy?: ProofOfDeliveryPolicy;
};

/** The settings as a save sends them. What is left out stays as it is. */
export function toSettingsRequest(changes: FleetSettingsChanges): Request {
  const { driverJoinRequestsEnabledChange } = changes;
  // Undefined means untouched, while false and 0 are real values and are sent. `{
  // captureWaypointLocation: false, timeSlotMinutes: undefined }` yields a request with the first
  // field alone. Complete settings may be passed too; what isn't operational is dropped.
  const fields = OPERATIONAL_FIELDS.filter((name) => changes[name] !== undefined);
  return {
    ...Object.fromEntries(fields.map((name) => [name, changes[name]])),
    ...(driverJoinRequestsEnabledChange !== undefined && { driverJoinRequestsEnabledChange }),
  };
}

import { TelematicsSource } from "#sdk/gen/vehicles/v1/vehicles_pb";

/** Providers that a fleet can connect, by the names they give themselves. */
export const TELEMATICS_PROVIDERS: readonly (readonly [TelematicsSource, string])[] = [
  [TelematicsSource.GEOTAB, "Geotab"],
  [TelematicsSource.SAMSARA, "Samsara"],
  [TelematicsSource.WEBFLEET, "Webfleet"],
  [TelematicsSource.MERCEDES_FLEET_API, "Mercedes Fleet API"],
  [TelematicsSource.VOLVO_CONNECT, "Volvo Connect"],
  [TelematicsSource.SCANIA_RFMS, "Scania rFMS"],
  [TelematicsSource.MAN_RIO, "MAN RIO"],
  [TelematicsSource.DAF_CONNECT, "DAF Connect"],
  [TelematicsSource.OEM_API, "OEM API"],
  [TelematicsSource.FMS_HARDWARE, "FMS"],
];

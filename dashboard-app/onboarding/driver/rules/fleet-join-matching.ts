/*
 * Maps a driver's request to join a fleet to a display state and the actions on offer. Confirmed
 * and ended requests are settled by status; otherwise the presence of an offer decides.
 */
import type { DriverFleetJoinRequest } from "./driver-onboarding-session";

export type FleetJoinAction = "confirm" | "decline" | "restart" | "drive_independently" | "open_workspaces";

export type FleetJoinMatching = {
  state: "matching" | "awaiting_driver_confirmation" | "confirmed" | "closed";
  primary: readonly FleetJoinAction[];
  secondary: readonly FleetJoinAction[];
};

/** How far a driver's search for a fleet has come, and what can be done about it. */
export function fleetJoinMatchingState(request: DriverFleetJoinRequest | null | undefined): FleetJoinMatching {
  switch (request?.status) {
    case "confirmed":
      return { state: "confirmed", primary: ["open_workspaces"], secondary: [] };
    case "withdrawn":
    case "closed":
      return { state: "closed", primary: ["restart"], secondary: ["drive_independently"] };
    // No request at all lands here too and reads as "matching". With an offer, the driver can
    // confirm or decline; driving independently stays possible either way.
    default:
      return request?.offer
        ? { state: "awaiting_driver_confirmation", primary: ["confirm", "decline"], secondary: ["drive_independently"] }
        : { state: "matching", primary: [], secondary: ["drive_independently"] };
  }
}

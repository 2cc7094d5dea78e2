/*
 * Checks the rules for putting a vehicle on an assignment, for searching vehicles, and for
 * choosing the stop and the ways by which proof of delivery is asked for. The orders are built
 * from the generated schema, so fields that a test leaves out have their protobuf defaults.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { AssignmentKind, OrderSchema, StopActivity, WaypointKind } from "#sdk/gen/orders/v1/order_pb";
import { defaultProofInvite, proofInviteWaypointChoices } from "./proof-invite";
import { assignmentWithVehicle, isSelectableVehicle } from "./vehicle-assignment";

const { PICKUP, STOP, DROPOFF } = WaypointKind;

it("changes nothing of an assignment but its vehicle", () => {
  const assignment = { driverUserId: "u1", agreedPrice: { amountCents: 6_000n, currency: "EUR" } };
  const order = create(OrderSchema, { organizationId: "org", assignment });
  // The driver passed in has the user id "u2", yet "u1" is expected to stay along with the agreed
  // price: the existing assignment wins over the driver.
  expect(assignmentWithVehicle(order, { driverId: "m1", driverUserId: "u2" }, "v1")).toMatchObject({
    ...assignment,
    kind: AssignmentKind.FLEET_MEMBER,
    organizationId: "org",
    memberId: "m1",
    fleetVehicleId: "v1",
  });
});

it("finds vehicles by parts of their plates and models, of the driver alone when there is one", () => {
  const vehicle = { licensePlate: "K-RT 214", maskedPlate: "", brandName: "Halvar", modelName: "Cargo" };
  const vehicles = [
    { ...vehicle, assignedDriverId: "u1" },
    { ...vehicle, assignedDriverId: null, licensePlate: "K-RT 99" },
  ];
  const count = (search: string, ...driverIds: string[]) =>
    vehicles.filter((each) => isSelectableVehicle(each, { search, driverIds })).length;
  // In turn: blanks around the search and its case do not count, and "rt 2" is in "K-RT 214" but
  // not in "K-RT 99"; a search may span brand and model; one matching driver id is enough; an
  // unknown driver gets no vehicle.
  expect([count(" rt 2"), count("halvar c"), count("", "m1", "u1"), count("", "u9")]).toEqual([1, 2, 1, 0]);
});

it("asks for proof where goods are handed over", () => {
  const order = create(OrderSchema, {
    stops: [{ address: "Load here" }, { address: " Lindenallee 12 " }],
    routeWaypoints: [PICKUP, STOP, STOP, DROPOFF].map((kind, index) => ({ kind, index, waypointId: `w${index}` })),
    stopActivities: [{ waypoint: { index: 1, kind: STOP }, activity: StopActivity.LOAD }],
    assignment: { driverUserId: "u1", externalAssignee: { name: "Ute", email: "ute@example.com" } },
  });
  // The pickup and the stop that loads are left out. The two addresses belong to the two stops on
  // the way, so w2 gets the second one, trimmed, and the drop-off has none.
  expect(proofInviteWaypointChoices(order)).toEqual([
    { waypointId: "w2", index: 2, final: false, address: "Lindenallee 12" },
    { waypointId: "w3", index: 3, final: true, address: "" },
  ]);
  expect(defaultProofInvite(order)).toMatchObject({ waypointId: "w3", deliveryMethods: ["link", "email", "push"] });
});

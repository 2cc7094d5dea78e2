import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { wrongContact } from "#app/order-creation/booking";
import { OrderSchema, ProofOfDeliveryDeliveryMethod } from "#sdk/gen/orders/v1/order_pb";
import { externalDriverInvite, NO_EXTERNAL_DRIVER } from "./assignment-requests";

const { LINK, EMAIL, SMS } = ProofOfDeliveryDeliveryMethod;
const order = create(OrderSchema, { routeWaypoints: [{ index: 0 }, { index: 1 }, { index: 2, waypointId: "last" }] });

it.each([
  { phone: "+49 171 3920012", email: "", ways: [LINK, SMS] },
  { phone: "", email: "milena@horvat.example", ways: [LINK, EMAIL] },
  { phone: "0171 3920012", email: "milena@horvat.example", ways: [LINK, EMAIL, SMS] },
])("sends the link for the last delivery to $phone $email", ({ ways, ...contact }) => {
  const driver = { ...NO_EXTERNAL_DRIVER, name: "Milena Horvat", ...contact };
  const invite = externalDriverInvite(order, driver, { requestId: "once", locale: "en" });
  expect(invite).toMatchObject({ orderExecution: true, waypointIndex: 2, waypointId: "last", deliveryMethods: ways });
  expect(wrongContact(driver)).toBeUndefined();
});

it.each([
  { phone: "12", email: "", wrong: "phone" },
  { phone: "", email: "milena@", wrong: "email" },
  { phone: "0171 3920012", email: "milena", wrong: "email" },
])("reaches nobody by $phone $email", ({ wrong, ...contact }) => expect(wrongContact(contact)).toBe(wrong));

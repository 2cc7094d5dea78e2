export * from "./data/people-queries";
export * from "./data/phone-invites";
export * from "./data/resolve-order-person";
export * from "./data/use-person-detail";
export * from "./rules/driver-orders";
export * from "./rules/known-person";
export * from "./rules/member-display";
export * from "./rules/person-detail";

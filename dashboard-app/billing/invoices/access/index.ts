// A door of its own: whoever only asks whether a fleet writes invoices does not load how.
export * from "../data/use-fleet-invoicing";
export * from "../rules/fleet-invoicing-access";

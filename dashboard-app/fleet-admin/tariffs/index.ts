export * from "./components/choice-card-group";
export * from "./components/fleet-tariff-bands";
export * from "./data/fleet-tariffs";
export * from "./data/use-fleet-tariffs-configured";
export * from "./rules/fleet-tariff";
export * from "./rules/tariff-amount";

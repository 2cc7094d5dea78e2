export * from "./components/fleet-upsell-link";
export * from "./components/module-upsell-card";
export * from "./components/module-upsell-notice";
export * from "./data/use-fleet-upsell-href";

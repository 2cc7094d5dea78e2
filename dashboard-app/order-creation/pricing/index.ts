export { ExtrasList } from "./extras-list";
export { useExtrasLabels } from "./extras-sections";
export { InternalPriceInput, InternalPricingModeSelect } from "./internal-pricing-controls";

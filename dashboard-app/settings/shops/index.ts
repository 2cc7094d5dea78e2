export * from "./components/commerce-operations-section";
export * from "./components/shopify-section";
export * from "./components/shopware-section";
export * from "./components/woocommerce-section";

export * from "./extra-services";
export * from "./shipping-price-policy";
export * from "./shop-activity";
export * from "./shop-money";
export * from "./woocommerce";

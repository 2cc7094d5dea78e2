export * from "../components/order-repeat-picker";
export * from "../components/order-repeat-section";

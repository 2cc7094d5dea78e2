export * from "./components/preference-card";
export * from "./notes/order-consignments";
export * from "./notes/order-consignments-host";

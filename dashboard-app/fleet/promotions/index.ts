export * from "./components/banner-proof-link";
export * from "./pages/banner-vehicle-workspace";
export * from "./pages/driver-promotions-workspace";
export * from "./rules/constants";

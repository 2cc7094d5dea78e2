export * from "./components/freight-profile-drawer";
export * from "./components/trailers-section";

export * from "./components/account-frame";
export * from "./components/account-type-section";
export * from "./components/add-workspace-dialog";
export * from "./pages/account-profile-page";
export * from "./pages/account-select-page";
export * from "./pages/account-type-page";
export * from "./rules/account-auto-selection";
export * from "./rules/add-workspace";

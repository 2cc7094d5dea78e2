export * from "./components/organization-billing";

// The editor with its forms; whoever only asks what a company is takes the door above.
export * from "../components/business-profile-fields";
export * from "../components/fleet-bank-details-drawer";
export * from "../components/fleet-business-profile-drawer";
export * from "../components/use-business-profile-step";

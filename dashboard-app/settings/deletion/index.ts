export * from "./account-deletion";
export * from "./deletion-plans";

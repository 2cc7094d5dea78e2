export * from "./fleet-getting-started-panel";

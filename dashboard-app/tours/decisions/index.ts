export * from "./stop-attempt-decision-card";

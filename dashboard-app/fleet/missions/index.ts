export * from "./pages/mission-workspace";

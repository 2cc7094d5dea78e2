export * from "./components/language-settings";

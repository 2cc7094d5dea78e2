export * from "./desktop-native-notifications";

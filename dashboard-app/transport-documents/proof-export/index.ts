export * from "./components/pod-destinations-section";
export { isNonWebhookDestinationType } from "./rules/destination";

export * from "./components/pod-destinations-section";
/** For lists that name the place of a delivery. @public */
export { isNonWebhookDestinationType } from "./rules/destination";

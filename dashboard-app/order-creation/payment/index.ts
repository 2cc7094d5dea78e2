export * from "./online-payment";
export * from "./order-submission";
export * from "./payment-calls";
export * from "./submission-failure";
export type { SubmissionServices } from "./submission-services";

/*
 * Maps the known problems of a draft to text keys under "problems.", and falls back to
 * "problems.unknown" for the rest.
 */
import { FleetInvoiceIssueProblem as Problem } from "#sdk/gen/payments/v1/fleet_invoice_pb";

/**
 * UNSPECIFIED has no entry, so issueProblemKey sorts it out before it looks here.
 */
const KEYS = {
  [Problem.SETUP_INCOMPLETE]: "setupIncomplete",
  [Problem.CUSTOMER_ADDRESS_INCOMPLETE]: "customerAddress",
  [Problem.CUSTOMER_EMAIL_MISSING]: "customerEmail",
  [Problem.XRECHNUNG_DETAILS_MISSING]: "xrechnung",
  [Problem.SERVICE_DATE_IN_FUTURE]: "futureService",
  [Problem.DUE_DATE_PASSED]: "dueDatePassed",
  [Problem.STANDARDS_FAILED]: "standards",
} as const;

/** The text key that says why a draft cannot be issued. */
export const issueProblemKey = (problem: Problem) =>
  `problems.${problem === Problem.UNSPECIFIED ? "unknown" : (KEYS[problem] ?? "unknown")}` as const;

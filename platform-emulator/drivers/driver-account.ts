/*
 * Answers whether the tax check still holds a driver back, and closes that check itself once its
 * time is over.
 */
import { BillingProfileStatus } from "#sdk/gen/payments/v1/payments_common_pb";
import { admissionRecords } from "../admission/admission-records";
import { approve } from "../admission/review";
import type { Backend } from "../backend";
import type { DriverApplication } from "./driver-application";

/** After the application, the taxes are checked too. */
const CHECK_ENDS_MS = 75_000;

/** Whether an approved driver may begin. */
export function isDriverAccountChecked(
  backend: Backend,
  organizationId: string,
  application: DriverApplication | undefined,
): boolean {
  const { status } = admissionRecords(backend).taxCaseOf(organizationId);
  // Any other status does not hold the driver back here, whatever it says.
  if (status !== BillingProfileStatus.PENDING_VERIFICATION) return true;
  // Counted from the submission, not from the approval: 70 seconds after it the answer is no, at
  // exactly 75 it is yes.
  if (backend.clock.now().getTime() - Date.parse(application?.submittedAt ?? "") < CHECK_ENDS_MS) return false;
  // Asking has an effect: the first question after the deadline approves the organization.
  approve(backend, organizationId);
  return true;
}

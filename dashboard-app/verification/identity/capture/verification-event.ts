import type { CaptureResult } from "./capture-with-verification-sdk";

const ERRORS: Readonly<Record<string, CaptureResult>> = {
  sessionExpired: "expired",
  cameraAccessDenied: "camera_denied",
};

type VerificationEvent = { type?: unknown; data?: { type?: unknown } | null };

/** What a message of the vendor's page means: how the check ended, or that its user wants to leave. Null for the many others. */
export function readVerificationEvent(message: unknown): CaptureResult | "failed" | "leaving" | null {
  const { type, data } = parse(message);
  switch (type) {
    case "didit:completed":
      return "completed";
    case "didit:cancelled":
      return "cancelled";
    case "didit:close_request":
      return "leaving";
    case "didit:error":
      return ERRORS[String(data?.type)] ?? "failed";
    default:
      return null;
  }
}

function parse(message: unknown): VerificationEvent {
  try {
    return (typeof message === "string" ? JSON.parse(message) : message) ?? {};
  } catch {
    return {};
  }
}

const UPLOAD_TIMEOUT_MS = 60_000;

/** Sends a picture to the address that the platform has prepared for it. */
export async function sendPicture(uploadUrl: string, file: File, failureMessage: string): Promise<void> {
  const body = new FormData();
  body.append("file", file);
  const response = await fetch(uploadUrl, { method: "POST", body, signal: AbortSignal.timeout(UPLOAD_TIMEOUT_MS) });
  if (!response.ok) throw new Error((await response.text().catch(() => "")) || failureMessage);
}

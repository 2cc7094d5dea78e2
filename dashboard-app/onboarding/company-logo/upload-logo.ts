import { requestOrganizationLogoUploadUrl } from "#app/settings/user";

const UPLOAD_TIMEOUT_MS = 60_000;

/** Sends a logo, and gives the address under which everybody sees it. */
export async function uploadLogo(file: File): Promise<string> {
  const { uploadUrl, imageUrl } = await requestOrganizationLogoUploadUrl({
    contentType: file.type,
    contentLength: file.size,
  });
  const body = new FormData();
  body.append("file", file);
  const response = await fetch(uploadUrl, { method: "POST", body, signal: AbortSignal.timeout(UPLOAD_TIMEOUT_MS) });
  if (response.ok) return imageUrl;
  throw new Error((await response.text().catch(() => "")) || "Logo upload failed");
}

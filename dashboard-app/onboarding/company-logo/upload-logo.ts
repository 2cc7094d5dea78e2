import { requestOrganizationLogoUploadUrl, sendPicture } from "#app/session/user";

/** Sends a logo, and gives the address under which everybody sees it. */
export async function uploadLogo(file: File): Promise<string> {
  const { uploadUrl, imageUrl } = await requestOrganizationLogoUploadUrl({
    contentType: file.type,
    contentLength: file.size,
  });
  await sendPicture(uploadUrl, file, "Logo upload failed");
  return imageUrl;
}

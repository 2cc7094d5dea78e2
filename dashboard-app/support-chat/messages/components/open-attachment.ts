import type { DashboardPlatform } from "#app/runtime";
import { webAddress } from "../rules/ai-call-to-action";

/** Addresses that a chat may show or open: whoever sends a message also names those of its files. */
export const attachmentAddress = (address: string | undefined): string | undefined =>
  address?.startsWith("blob:") ? address : webAddress(address);

type Opening = {
  platform: Pick<DashboardPlatform, "surface" | "openExternal">;
  resolve: () => Promise<string | null | undefined>;
  previewUrl: string;
};

/** Opens a file outside the page, under an address that is still good. */
export async function openAttachment({ platform, resolve, previewUrl }: Opening): Promise<void> {
  const resolveAddress = async () => attachmentAddress((await resolve())?.trim() || previewUrl);
  if (platform.surface === "desktop") {
    const address = await resolveAddress().catch(() => undefined);
    if (address) await platform.openExternal(new URL(address)).catch(() => {});
    return;
  }
  // Browsers only open a window right after the click.
  const blank = window.open("about:blank", "_blank");
  if (blank) blank.opener = null;
  try {
    const address = await resolveAddress();
    if (!address) blank?.close();
    else if (blank) blank.location.replace(address);
    else window.open(address, "_blank", "noopener,noreferrer");
  } catch {
    blank?.close();
  }
}

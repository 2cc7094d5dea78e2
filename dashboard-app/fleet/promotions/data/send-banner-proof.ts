import { uploadToPresignedUrl, WordedError } from "#app/runtime";
import type { useBannerProofMutations } from "./use-promotions-driver";

export type BannerProofTarget = {
  programKey: string;
  applicationId: string;
  /** Empty for a driver's own vehicle. */
  fleetVehicleId: string;
  monthYear: string;
};

type Mutations = Pick<ReturnType<typeof useBannerProofMutations>, "prepareUpload" | "submitProofMutation">;

/** Sends the photo of a month: first the file, then the word that it is there. `refused` says what people read when the storage refuses it. */
export async function sendBannerProof(
  { prepareUpload, submitProofMutation }: Mutations,
  target: BannerProofTarget,
  file: File,
  refused: (status: number) => string,
): Promise<void> {
  const { uploadUrl, uploadHeaders } = await prepareUpload.mutateAsync({
    ...target,
    fileName: file.name,
    fileSize: BigInt(file.size),
    fileType: file.type,
  });
  const headers = Object.fromEntries(
    Object.entries(uploadHeaders).filter(([name]) => name.toLowerCase() !== "content-type"),
  );
  const { ok, status } = await uploadToPresignedUrl({
    url: uploadUrl,
    headers: { ...headers, "Content-Type": file.type },
    body: file,
  });
  if (!ok) throw new WordedError(refused(status));
  await submitProofMutation.mutateAsync({ ...target, uploadUrl });
}

/*
 * Sends one paper and turns the outcome into a toast and a yes or no. The call runs through
 * `useChange`, which is also told how to look for the sent paper in a freshly fetched case when no
 * answer came. Success refreshes the readiness data, and `upload` folds both outcomes into a
 * boolean for the caller to branch on.
 */
import { getDashboardPlatform } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import {
  DocumentTypeError,
  fetchFleetVerificationCase,
  uploadVerificationDocument,
  useInvalidateFleetMarketplaceReadiness,
  VersionConflictError,
} from "#app/verification/readiness";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";

type Upload = { file: File; documentType: string; validUntil: string | null };

/** Hands in a paper. Afterwards the review is known anew, so that the next open step can be told. */
export function useVerificationDocumentUpload() {
  const t = useTranslations("documentCase");
  const refresh = useInvalidateFleetMarketplaceReadiness();
  const { mutateAsync, isPending, variables } = useChange({
    send: ({ file, documentType, validUntil }: Upload) => uploadVerificationDocument(file, documentType, validUntil),
    ifUnanswered: {
      // An upload that was begun but has no `completedAt` does not count as handed in.
      newIn: async () => (await fetchFleetVerificationCase()).documents.filter(({ completedAt }) => completedAt),
      isIt: ({ filename, documentType }, sent) => filename === sent.file.name && documentType === sent.documentType,
    },
    onSuccess: async () => {
      toast.success(t("uploaded"));
      await refresh();
    },
    onError: (error) => {
      if (error instanceof VersionConflictError) toast.error(t("conflict"));
      else toast.error(error instanceof DocumentTypeError ? t("wrongType") : t("failed"));
    },
  });
  // The type is given only while a call is pending, so null also tells callers that nothing is
  // under way.
  return {
    supported: getDashboardPlatform().capabilities.presignedFileTransfers,
    /** Answers whether the paper was taken; it never throws. */
    upload: (file: File, documentType: string, validUntil: string | null = null): Promise<boolean> =>
      mutateAsync({ file, documentType, validUntil }).then(
        () => true,
        () => false,
      ),
    uploadingType: isPending ? variables.documentType : null,
  };
}

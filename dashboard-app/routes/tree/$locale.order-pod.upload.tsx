import { createFileRoute } from "@tanstack/react-router";
import { useSearchParams } from "#app/runtime";
import { PublicProofPage } from "#app/transport-documents/proof/pages";

export const Route = createFileRoute("/$locale/order-pod/upload")({ component: ProofUploadPage });

function ProofUploadPage() {
  return <PublicProofPage token={useSearchParams().get("token")?.trim() ?? ""} />;
}

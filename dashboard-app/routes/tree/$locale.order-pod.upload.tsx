/*
 * Reads the token from the search and passes it to the proof page. A link without a token passes
 * an empty string.
 */
import { createFileRoute } from "@tanstack/react-router";
import { PublicProofPage } from "#app/transport-documents/proof/pages";
import { tokenSearch, useSearchValues } from "../search";

export const Route = createFileRoute("/$locale/order-pod/upload")({ component: ProofUploadPage });

function ProofUploadPage() {
  const { token = "" } = useSearchValues(tokenSearch);
  return <PublicProofPage token={token} />;
}

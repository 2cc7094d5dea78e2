/*
 * Leads a signer from the link to the note in two steps: the invitation is loaded with the token,
 * the phone is confirmed, and the review token gained from that opens the review. The review token
 * is held in this component's state alone, and whether it is set decides which step is shown.
 * Going back means clearing it.
 */
import { onlineManager, useQuery } from "@tanstack/react-query";
import { useState, useSyncExternalStore } from "react";
import { useTranslations } from "#ui/environment";
import { PRIVATE } from "../components/consignment-dialog";
import type { ConsignmentLinkClient } from "../data/consignment-clients";
import { consignmentPublicQueryKeys } from "../data/consignment-queries";
import { classifyConsignmentLinkError } from "../rules/failures";
import { isConsignmentLinkToken } from "../rules/link-tokens";
import { PhoneStep } from "./phone-step";
import { PageSpinner, PublicNoteLayout } from "./public-note-layout";
import { ReviewStep } from "./review-step";
import { SignPageFailure } from "./sign-page-failure";

/**
 * Follows the query library's own idea of being online, so the page and its queries agree. The
 * last function answers when there is no browser, and assumes a connection.
 */
const useIsOnline = () =>
  useSyncExternalStore(
    (listener) => onlineManager.subscribe(listener),
    () => onlineManager.isOnline(),
    () => true,
  );

type SigningPageProps = { token: string; client: ConsignmentLinkClient };

/** Where sender and consignee sign without an account, and read their copies. */
export function ConsignmentSigningPage({ token, client }: SigningPageProps) {
  const t = useTranslations("consignments.signPage");
  const isOnline = useIsOnline();
  const [visit] = useState(() => crypto.randomUUID());
  const [reviewToken, setReviewToken] = useState<string>();
  const isWellFormed = isConsignmentLinkToken(token);
  // The invitation never goes stale, so returning to the window or regaining the connection does
  // not load it again while somebody is typing a code.
  const { data, error, refetch } = useQuery({
    queryKey: consignmentPublicQueryKeys.invitation(visit),
    queryFn: ({ signal }) => client.getConsignmentInvitation({ token }, { signal }),
    enabled: isWellFormed,
    retry: false,
    gcTime: 0,
    staleTime: Number.POSITIVE_INFINITY,
    meta: { silent: true },
  });
  // The invitation query above stays mounted during the review. When the session expires, the
  // phone step can therefore appear at once from the data already there.
  if (reviewToken) {
    return (
      <div {...PRIVATE}>
        <ReviewStep {...{ token, reviewToken, client, isOnline }} onExpired={() => setReviewToken(undefined)} />
      </div>
    );
  }
  // A malformed token is refused without a request, and an error counts only while there is no
  // invitation to show. "expired" here concerns the link itself, so it gets no retry, unlike an
  // expired review, which the phone step can renew.
  const failure = !isWellFormed ? "forbidden" : !data && error ? classifyConsignmentLinkError(error) : undefined;
  return (
    <PublicNoteLayout {...PRIVATE}>
      {!isOnline && <p role="status">{t("offline")}</p>}
      {failure ? (
        <SignPageFailure failure={failure} onRetry={failure === "expired" ? undefined : refetch} />
      ) : data ? (
        <PhoneStep {...{ token, client, isOnline }} invitation={data} onVerified={setReviewToken} />
      ) : (
        <PageSpinner label={t("title")} />
      )}
    </PublicNoteLayout>
  );
}

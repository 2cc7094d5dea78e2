/*
 * Looks up a printed verification key through the client and shows a spinner, a failure, or the
 * verdict with its facts, seals and digest. The form of the key is tested first, and a malformed
 * one is told as unknown without a request. Once data has arrived, the verdict picks the panel's
 * tone and the key of its title.
 */
import { useQuery } from "@tanstack/react-query";
import { useState } from "react";
import {
  ConsignmentDocumentKind,
  ConsignmentFormat,
  ConsignmentSignatureDecision,
} from "#sdk/gen/documents/v1/consignments_pb";
import { useTranslations } from "#ui/environment";
import { ConsignmentCopyButton } from "../components/consignment-dialog";
import { SignatureList, signatureOfSeal } from "../components/signature-list";
import type { ConsignmentLinkClient } from "../data/consignment-clients";
import { consignmentPublicQueryKeys } from "../data/consignment-queries";
import { classifyLinkPageFailure } from "../rules/failures";
import { isConsignmentVerificationKey } from "../rules/link-tokens";
import { consignmentStage } from "../rules/stage";
import { consignmentVerdict } from "../rules/verdict";
import { LinkFailureView } from "./link-failure-view";
import { PageSpinner, PublicNoteLayout } from "./public-note-layout";
import { DigestBlock, Facts, VerdictPanel } from "./verdict-panel";

/**
 * Indexed by the result of consignmentVerdict, which also forms the text key `verify.<verdict>`; a
 * further verdict needs both a tone and a text.
 */
const TONES = { authentic: "good", superseded: "warning", cancelled: "bad", replaced: "bad" } as const;

type VerificationPageProps = { verificationKey: string; client: ConsignmentLinkClient };

/** Says whether a printed note is genuine and current. It names no people, addresses or goods. */
export function ConsignmentVerificationPage({ verificationKey: key, client }: VerificationPageProps) {
  const t = useTranslations("consignments");
  // One id for each mount, made in the state initializer so that renders don't change it: a new id
  // would mean a new query. It takes the place of the verification key in the query key, and
  // another mount doesn't reuse this answer.
  const [visit] = useState(() => crypto.randomUUID());
  const isWellFormed = isConsignmentVerificationKey(key);
  const { data, error, refetch } = useQuery({
    queryKey: consignmentPublicQueryKeys.verification(visit),
    queryFn: ({ signal }) => client.verifyConsignmentDocument({ key }, { signal }),
    enabled: isWellFormed,
    retry: false,
    gcTime: 0,
    meta: { silent: true },
  });
  if (!data) {
    // A disabled query yields neither data nor error, so without the test of the form a malformed
    // key would leave the spinner turning. While a request is under way there is no error, failure
    // stays empty and the spinner shows.
    const failure = !isWellFormed ? "unknown" : error && classifyLinkPageFailure(error);
    return (
      <PublicNoteLayout>
        {failure ? (
          <LinkFailureView page="verify" failure={failure} onRetry={refetch} />
        ) : (
          <PageSpinner label={t("verify.title")} />
        )}
      </PublicNoteLayout>
    );
  }

  const verdict = consignmentVerdict(data);
  const numbers = {
    // The number does not break after its first part.
    number: data.documentNumber.replace("-", "\u2011"),
    revision: data.revisionNumber,
    latest: data.latestRevisionNumber,
  };
  // Seals carry a role but consignmentStage wants decisions too, so each seal counts as an
  // acceptance. An issued note with the seals of sender and carrier is thus shown as in transit.
  const signed = data.seals.map(({ role }) => ({ role, decision: ConsignmentSignatureDecision.ACCEPT }));
  const isDomestic = data.profile === ConsignmentDocumentKind.GERMAN_FREIGHT_NOTE;
  return (
    <PublicNoteLayout reference={data.documentNumber}>
      <p className="text-sm text-trovela-grey">{t("verify.title")}</p>
      <VerdictPanel tone={TONES[verdict]} title={t(`verify.${verdict}`, numbers)}>
        {verdict === "superseded" && t("verify.supersededDetail", numbers)}
      </VerdictPanel>
      <Facts
        facts={[
          [t("verify.document"), t(isDomestic ? "domestic" : "international")],
          [t("verify.revision"), data.revisionNumber],
          [t("verify.status"), t(`status.${consignmentStage(data.state, ConsignmentFormat.ELECTRONIC, signed)}`)],
        ]}
      />
      {data.seals.length > 0 && (
        <section className="flex flex-col gap-3">
          <h2 className="font-semibold">{t("verify.seals")}</h2>
          <SignatureList variant="seals" signatures={data.seals.map(signatureOfSeal)} goods={[]} />
        </section>
      )}
      <section className="flex flex-col gap-2">
        <h2 className="font-semibold">{t("verify.sha256")}</h2>
        <DigestBlock digest={data.revisionSha256} />
        <ConsignmentCopyButton value={data.revisionSha256} label={t("verify.copy")} />
      </section>
      <p className="text-sm text-trovela-grey">{t("verify.explanation")}</p>
    </PublicNoteLayout>
  );
}

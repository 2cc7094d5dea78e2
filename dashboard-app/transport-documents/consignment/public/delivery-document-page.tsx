/*
 * Checks a delivery document by the key in its link and shows the verdict with the facts about it.
 * A malformed key and one the server doesn't find get the same notice; other failures offer a
 * retry. Once there is an answer, the page says whether the document is current or superseded and
 * lists its details. The reader can then pick a PDF, whose SHA-256 is computed in the browser and
 * compared with the archived one.
 */
import { type Timestamp, timestampDate } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError } from "@connectrpc/connect";
import { useQuery } from "@tanstack/react-query";
import { useRef, useState } from "react";
import { DashboardLink, dateFormats, sha256Hex } from "#app/runtime";
import type { VerifyDeliveryDocumentResponse } from "#sdk/gen/documents/v1/consignments_pb";
import { DocumentType } from "#sdk/gen/documents/v1/documents_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { buttonVariants, cn } from "#ui/foundation";
import { ConsignmentCopyButton } from "../components/consignment-dialog";
import type { ConsignmentLinkClient } from "../data/consignment-clients";
import { consignmentPublicQueryKeys } from "../data/consignment-queries";
import { deliveryCheckCode } from "../rules/check-code";
import { isDeliveryDocumentKey } from "../rules/link-tokens";
import { FailureNotice } from "./link-failure-view";
import { PageSpinner, PublicNoteLayout } from "./public-note-layout";
import { DigestBlock, Facts, VerdictPanel } from "./verdict-panel";

type DeliveryDocumentPageProps = { verificationKey: string; client: ConsignmentLinkClient; isSignedIn: boolean };

/** Says whether a delivery note or proof of delivery is genuine, and compares it with a file that the reader has. */
export function DeliveryDocumentVerificationPage({
  verificationKey: key,
  client,
  isSignedIn,
}: DeliveryDocumentPageProps) {
  const t = useTranslations("deliveryDocumentVerify");
  // Names the query by a random id that lasts as long as the mount, so the document key isn't part
  // of the query key. A later visit gets a new id and asks again rather than reusing an old
  // answer.
  const [visit] = useState(() => crypto.randomUUID());
  // A malformed key isn't sent: the query stays disabled, and the page shows the unknown notice at
  // once instead of a spinner that would never end.
  const isWellFormed = isDeliveryDocumentKey(key);
  const { data, error, isFetching, refetch } = useQuery({
    queryKey: consignmentPublicQueryKeys.deliveryDocumentVerification(visit),
    queryFn: ({ signal }) => client.verifyDeliveryDocument({ key }, { signal }),
    enabled: isWellFormed,
    retry: false,
    gcTime: 0,
    meta: { silent: true },
  });
  if (data) return <Result document={data} isSignedIn={isSignedIn} />;
  // Only NotFound means that the document is unknown. A lost connection, for example, says nothing
  // about it and leads to the unavailable notice, which gives way to the spinner while a retry
  // runs.
  const isUnknown = !isWellFormed || (error !== null && ConnectError.from(error).code === Code.NotFound);
  return (
    <PublicNoteLayout>
      {isUnknown ? (
        <FailureNotice title={t("unknownTitle")} body={t("unknownBody")} />
      ) : error && !isFetching ? (
        <FailureNotice
          title={t("unavailableTitle")}
          body={t("unavailableBody")}
          retryLabel={t("retry")}
          onRetry={refetch}
        />
      ) : (
        <PageSpinner label={t("title")} />
      )}
    </PublicNoteLayout>
  );
}

/**
 * Being signed in changes only the link to the order, which also needs an order id. The verdict is
 * the same for everybody.
 */
type ResultProps = { document: VerifyDeliveryDocumentResponse; isSignedIn: boolean };

function Result({ document, isSignedIn }: ResultProps) {
  const t = useTranslations("deliveryDocumentVerify");
  const locale = useLocale();
  // The two numbers decide the verdict: revision 2 with latest 3 gives the warning, revision 3
  // with latest 3 the good one.
  const { revisionNumber: revision, latestRevisionNumber: latest, issuedAt, sealedAt } = document;
  // U+2011 is the non-breaking hyphen, which keeps a number such as AB-12-7 on one line. The
  // layout's reference still gets the number with its plain hyphens.
  const number = document.documentNumber.replaceAll("-", "\u2011");
  // Kinds other than POD_SUMMARY are all named as delivery notes.
  const name = t(document.kind === DocumentType.POD_SUMMARY ? "proofOfDelivery" : "deliveryNote");
  // Derived from the hash of the source, not from that of the PDF which the comparison below uses.
  // If no code comes out, its row is left out.
  const checkCode = deliveryCheckCode(document.sourceSha256);
  const timeOf = (time: Timestamp) => dateFormats(locale).moment(timestampDate(time));
  return (
    <PublicNoteLayout reference={document.documentNumber}>
      <p className="text-sm text-trovela-grey">{t("title")}</p>
      {latest > revision ? (
        <VerdictPanel tone="warning" title={t("superseded", { latest })}>
          {t("supersededDetail", { revision, number })}
        </VerdictPanel>
      ) : (
        <VerdictPanel tone="good" title={t("authentic", { document: name, number, revision })} />
      )}
      <Facts
        facts={[
          document.issuerLegalName !== "" && [t("issuer"), document.issuerLegalName],
          issuedAt !== undefined && [t("issued"), timeOf(issuedAt)],
          [t("order"), document.orderReference],
          [t("revision"), revision],
          checkCode !== undefined && [
            t("checkCode"),
            <>
              <span className="font-mono">{checkCode}</span>
              <span className="block text-trovela-grey text-xs">{t("checkCodeHint")}</span>
            </>,
          ],
          [t("seal"), sealedAt ? t("sealed", { date: timeOf(sealedAt) }) : t("sealPending")],
        ]}
      />
      <PdfComparison pdfSha256={document.pdfSha256} />
      <section className="flex flex-col gap-2">
        <h2 className="font-semibold">{t("sha256")}</h2>
        <DigestBlock digest={document.pdfSha256} />
        <ConsignmentCopyButton value={document.pdfSha256} label={t("copy")} />
      </section>
      {isSignedIn && document.orderId && (
        <DashboardLink
          href={`/${locale}/o/${document.orderId}`}
          className={cn(buttonVariants({ variant: "outline", size: "sm" }), "self-start px-4")}
        >
          {t("openOrder")}
        </DashboardLink>
      )}
      <p className="text-sm text-trovela-grey">{t("explanation")}</p>
    </PublicNoteLayout>
  );
}

/** Compares a file with the archived one without sending it anywhere. */
function PdfComparison({ pdfSha256 }: { pdfSha256: string }) {
  const t = useTranslations("deliveryDocumentVerify");
  // Undefined means that nothing can be said: no file was chosen yet, it is still being hashed, or
  // it couldn't be read.
  const [result, setResult] = useState<"match" | "mismatch">();
  // A ref, because compare must see the newest choice after its await, where a state value would
  // still be the one from its own render.
  const latest = useRef<File>(undefined);

  async function compare(file: File) {
    latest.current = file;
    // What was said of another file says nothing about this one, which may not be readable.
    setResult(undefined);
    // A file that can't be read gives undefined and ends without a verdict, as calling it a
    // mismatch would say something about contents nobody has seen.
    const digest = await sha256Hex(file).catch(() => undefined);
    // Hashing may finish out of order. If a large file A is chosen and then a small B, B is judged
    // first, and A's late digest is dropped because latest now holds B.
    if (digest && latest.current === file) setResult(digest === pdfSha256 ? "match" : "mismatch");
  }

  return (
    <section className="flex flex-col items-start gap-2">
      <h2 className="font-semibold">{t("compareTitle")}</h2>
      <p className="text-sm text-trovela-grey">{t("compareHint")}</p>
      <input
        id="delivery-document-compare"
        type="file"
        accept="application/pdf,.pdf"
        className="peer sr-only"
        onChange={({ target }) => {
          // Taken before the value is cleared, since clearing also empties the input's file list.
          const file = target.files?.[0];
          // The same file may be chosen again once it was saved anew.
          target.value = "";
          // Without a file nothing is compared, and the verdict on the previous one stays.
          if (file) compare(file);
        }}
      />
      <label
        htmlFor="delivery-document-compare"
        className={cn(
          buttonVariants({ variant: "outline", size: "sm" }),
          "cursor-pointer px-4 peer-focus-visible:ring-2 peer-focus-visible:ring-trovela-blue",
        )}
      >
        {t("compareChoose")}
      </label>
      <p role="status" className={cn("text-sm", result === "match" ? "text-green-text" : "text-destructive")}>
        {result && t(result === "match" ? "compareMatch" : "compareMismatch")}
      </p>
    </section>
  );
}

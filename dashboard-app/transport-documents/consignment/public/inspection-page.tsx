/*
 * Shows a consignment note to whoever holds an inspection link, with the link token as the sole
 * thing the reader has to bring. The token is checked for form, one query loads the view, and the
 * same token is sent again when the reader asks for a PDF. Two early returns deal with failure and
 * waiting, so everything after them can rely on a view that has contents. Loaded data outranks a
 * later error, and a download that fails is reported in the footer while the note stays on screen.
 */
import { useQuery } from "@tanstack/react-query";
import { Download } from "lucide-react";
import { useState } from "react";
import { useChange } from "#app/runtime/changes";
import { openDocumentDownload } from "#app/transport-documents";
import { ConsignmentPartyRole } from "#sdk/gen/documents/v1/consignments_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { PRIVATE } from "../components/consignment-dialog";
import { ConsignmentSummary } from "../components/consignment-summary";
import { SignatureList, signatureOfInspection } from "../components/signature-list";
import { useConsignmentFormat } from "../components/use-consignment-format";
import type { ConsignmentLinkClient } from "../data/consignment-clients";
import { consignmentPublicQueryKeys } from "../data/consignment-queries";
import { classifyLinkPageFailure, linkPageFailureKey } from "../rules/failures";
import { isConsignmentLinkToken } from "../rules/link-tokens";
import { consignmentTitleKey } from "../rules/note-facts";
import { consignmentStage } from "../rules/stage";
import { LinkFailureView } from "./link-failure-view";
import { PageSpinner, PublicNoteLayout } from "./public-note-layout";

type InspectionPageProps = { token: string; client: ConsignmentLinkClient };

/** What an inspector sees who was shown a note on a phone. */
export function ConsignmentInspectionPage({ token, client }: InspectionPageProps) {
  const t = useTranslations("consignments");
  const format = useConsignmentFormat();
  // Made once per mount and used in the query key in place of the token. The token stays out of
  // the key, and a new mount does not meet an entry from an earlier one.
  const [visit] = useState(() => crypto.randomUUID());
  const isWellFormed = isConsignmentLinkToken(token);
  const { data, error, refetch } = useQuery({
    queryKey: consignmentPublicQueryKeys.inspection(visit),
    queryFn: ({ signal }) => client.getConsignmentInspection({ token }, { signal }),
    enabled: isWellFormed,
    retry: false,
    gcTime: 0,
    meta: { silent: true },
  });
  // The address is asked for at the moment of the click and opened as soon as it arrives. The
  // button is disabled while that runs, so a second tap does not start a second request.
  const download = useChange({
    send: async () => {
      const { url } = await client.createConsignmentInspectionDownload({ token });
      // view is declared further down, which works because send runs on a click, after the render
      // has given the constant its value. A document number of "A-17" gives "A-17.pdf", and a
      // missing or empty one gives "cmr.pdf".
      openDocumentDownload(url, view?.documentNumber ? `${view.documentNumber}.pdf` : "cmr.pdf");
    },
    ifUnanswered: "again",
  });
  const view = data?.view;
  const contents = view?.contents;

  // With a malformed token the query is disabled and yields neither data nor error, so without the
  // first condition the page would stay on the spinner. The second one asks for missing data as
  // well, so a failed refetch does not take away a note already shown.
  if (!isWellFormed || (error && !data)) {
    // There is no error to classify for a malformed token. LinkFailureView offers no retry for
    // "unknown", and asking again could not mend such a link.
    const failure = isWellFormed ? classifyLinkPageFailure(error) : "unknown";
    return (
      <PublicNoteLayout {...PRIVATE}>
        <LinkFailureView page="inspect" failure={failure} onRetry={refetch} />
      </PublicNoteLayout>
    );
  }
  if (!view || !contents) {
    return (
      <PublicNoteLayout {...PRIVATE}>
        <PageSpinner label={t("inspect.title")} />
      </PublicNoteLayout>
    );
  }

  const { performingCarrier: performing } = contents;
  // Vehicle and trailer fall back on the performing carrier separately, and an empty string counts
  // as missing. A vehicle of "", a performing carrier's vehicle of "AB 12" and a trailer of "CD
  // 34" show as "AB 12 / CD 34". The summary omits both fields because they stand here in large
  // type.
  const plates = [
    contents.vehicleRegistration || performing?.vehicleRegistration,
    contents.trailerRegistration || performing?.trailerRegistration,
  ].filter(Boolean);
  // The list and the search for the sender's entry work on the same converted array. If it is
  // empty, the whole section with its heading is left out.
  const signatures = view.signatures.map(signatureOfInspection);
  const footer = (
    <>
      {download.isError && (
        <p role="alert" className="text-destructive text-sm">
          {t(`${linkPageFailureKey("inspect", classifyLinkPageFailure(download.error))}.title`)}
        </p>
      )}
      <Button className="w-full" disabled={download.isPending} onClick={() => download.mutate()}>
        {download.isPending ? <Spinner className="size-5" /> : <Download aria-hidden="true" />}
        {t("sign.download")}
      </Button>
    </>
  );
  return (
    <PublicNoteLayout {...PRIVATE} reference={view.documentNumber} footer={footer}>
      <header className="flex flex-col gap-1">
        <p className="text-sm text-trovela-grey">
          {joinFacts([
            t("inspect.title"),
            data.expiresAt && t("inspection.validUntil", { time: format.time(data.expiresAt) }),
          ])}
        </p>
        <h1 className="font-semibold text-2xl">{t(consignmentTitleKey(contents))}</h1>
        <p>{joinFacts([view.documentNumber, t("version", { number: view.revisionNumber })])}</p>
        <p className="font-semibold">{t(`status.${consignmentStage(view.state, view.mode, view.signatures)}`)}</p>
      </header>
      {plates.length > 0 && (
        <p>
          <span className="block text-sm text-trovela-grey">{t("vehicleRegistration")}</span>
          <b className="font-semibold text-3xl tabular-nums">{plates.join(" / ")}</b>
        </p>
      )}
      <ConsignmentSummary contents={contents} size="lg" omit={["vehicleRegistration", "trailerRegistration"]} />
      {signatures.length > 0 && (
        <section className="flex flex-col gap-3">
          <h2 className="font-semibold text-lg">{t("inspect.signatures")}</h2>
          <SignatureList
            variant="public"
            signatures={signatures}
            goods={contents.goods}
            sender={signatures.find(({ role }) => role === ConsignmentPartyRole.SENDER)}
          />
        </section>
      )}
    </PublicNoteLayout>
  );
}

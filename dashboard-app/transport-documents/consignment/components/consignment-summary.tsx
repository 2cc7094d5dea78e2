/*
 * Lays out a note's contents as labelled fields: parties and places first, then the goods, then
 * charges and further details. Each value is turned into a list of lines, and one field component
 * prints them. Missing data needs no checks along the way, because a field without text renders
 * nothing and a grid without fields hides itself.
 */
import type { ReactNode } from "react";
import type { ConsignmentContents, ConsignmentParty, ConsignmentPlace } from "#sdk/gen/documents/v1/consignments_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { useConsignmentFormat } from "./use-consignment-format";

/**
 * Each name is at once a key of the contents and a translation key, and the order is the order on
 * screen. A new entry therefore needs a text of the same name.
 */
const DETAILS = [
  "instructions",
  "accompanyingDocuments",
  "cashOnDelivery",
  "declaredValue",
  "specialDeliveryInterest",
  "vehicleRegistration",
  "trailerRegistration",
  "sealNumber",
] as const;

/**
 * The two charge fields are drawn by hand ahead of DETAILS but can be omitted in the same way.
 */
type Detail = (typeof DETAILS)[number] | "chargesPayer" | "transportCharges";

type ConsignmentSummaryProps = {
  contents: ConsignmentContents;
  /** Fields that stand elsewhere already. */
  omit?: readonly Detail[];
  size?: "md" | "lg";
};

/** What a note says, to read. */
export function ConsignmentSummary({ contents, omit = [], size = "md" }: ConsignmentSummaryProps) {
  const t = useTranslations("consignments");
  const format = useConsignmentFormat();
  // An absent party gives an empty list, which makes its field disappear instead of showing a
  // label with nothing under it.
  const partyLines = (party: ConsignmentParty | undefined) =>
    party ? [party.legalName, party.address, format.country(party.countryCode)] : [];
  const placeLines = (place: ConsignmentPlace | undefined) =>
    place ? [place.address, format.country(place.countryCode)] : [];
  const { performingCarrier: performing } = contents;
  // The note's own value wins. Only the two registrations fall back to the performing carrier:
  // with an empty vehicleRegistration on the note and "AB-1" on that carrier, "AB-1" is shown. An
  // empty sealNumber stays empty.
  const textOf = (name: Detail) => {
    const isPlate = name === "vehicleRegistration" || name === "trailerRegistration";
    return contents[name] || (isPlate && performing?.[name]) || "";
  };
  // Splitting at line breaks lets a longer text use the field's layout, with its first line
  // emphasized. An empty value becomes one empty line, and so no field.
  const detail = (name: Detail) =>
    omit.includes(name) ? null : <SummaryField key={name} label={t(name)} lines={textOf(name).split("\n")} />;

  return (
    <div className={cn("flex min-w-0 flex-col gap-5", size === "lg" ? "text-base" : "text-sm")}>
      <SummaryGrid>
        <SummaryField label={t("sender")} lines={partyLines(contents.sender)} />
        <SummaryField label={t("consignee")} lines={partyLines(contents.consignee)} />
        <SummaryField
          label={t("takeover")}
          lines={[...placeLines(contents.takeover), contents.takeoverDate && format.date(contents.takeoverDate)]}
        />
        <SummaryField label={t("delivery")} lines={placeLines(contents.delivery)} />
        <SummaryField label={t("carrier")} lines={partyLines(contents.carrier)} />
        <SummaryField label={t("performingCarrier")} lines={[performing?.name ?? ""]} />
      </SummaryGrid>
      {contents.goods.length > 0 && (
        <section className="flex flex-col gap-2">
          <h3 className="text-trovela-grey text-xs">{t("sections.goods")}</h3>
          <ul className="flex flex-col gap-2">
            {contents.goods.map((line, index) => (
              <li key={line.lineId || index} className="break-words">
                <p className="font-medium">{line.description.trim() || "–"}</p>
                <p className="text-trovela-grey">{joinFacts([format.goods(line), line.marks])}</p>
              </li>
            ))}
          </ul>
        </section>
      )}
      <SummaryGrid>
        {detail("chargesPayer")}
        {detail("transportCharges")}
        {DETAILS.map(detail)}
      </SummaryGrid>
      {contents.openVehicleAgreed && <p>{t("openVehicle")}</p>}
    </div>
  );
}

/**
 * Fields that return null leave the list without children, and empty:hidden then takes it out of
 * the layout, gap included.
 */
const SummaryGrid = ({ children }: { children: ReactNode }) => (
  <dl className="grid gap-x-6 gap-y-4 empty:hidden sm:grid-cols-2">{children}</dl>
);

/**
 * Blank lines are dropped before the first is chosen: "A", " ", "B" shows A emphasized and B
 * beneath it. The line breaks put before the others are visible only because of
 * whitespace-pre-line.
 */
function SummaryField({ label, lines }: { label: string; lines: readonly string[] }) {
  if (lines.every((line) => !line.trim())) return null;
  const [first, ...others] = lines.filter((line) => line.trim());
  return (
    <div className="min-w-0">
      <dt className="text-trovela-grey text-xs">{label}</dt>
      <dd className="whitespace-pre-line break-words">
        <span className="font-medium">{first}</span>
        {others.map((line) => `\n${line}`)}
      </dd>
    </div>
  );
}

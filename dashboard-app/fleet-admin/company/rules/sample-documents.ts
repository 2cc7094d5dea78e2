import { legalFormRequiresRegister } from "#app/verification/legal-forms";
import { legalFormStructure } from "./legal-forms";
import type { DocumentPageId, RegistrationDocumentType } from "./registration-documents";

/** A paper drawn in outline, so that people know what to look for. */
export type SampleDocumentPreview = {
  /** An upright page, or a card twice as wide as it is high. */
  format: "letter" | "card";
  paper?: "green";
  countryBand?: string;
  blocks: SampleBlock[];
};

export type SampleBlock =
  | { kind: "sender" | "title"; text: string }
  /** `highlight` marks what the platform reads. */
  | { kind: "field"; text: string; highlight?: true }
  /** Widths of lines that stand for text, in percent. */
  | { kind: "lines"; widths: readonly number[] }
  | { kind: "gap" };

const PERSON = { first: "Erika", last: "Mustermann" };
const BUSINESS = "Muster Transporte";

const LEGAL_FORM_SUFFIXES: Record<string, string> = {
  ek: "e. K.",
  unincorporated_partnership: "GbR",
  ohg: "OHG",
  kg: "KG",
  gmbh_co_kg: "GmbH & Co. KG",
  gmbh: "GmbH",
  ug: "UG (haftungsbeschränkt)",
  ag: "AG",
  eg: "eG",
  ev: "e. V.",
};

const COMMERCIAL_A = ["Handelsregister A", "HRA 12345"] as const;
const REGISTER_SAMPLES: Record<string, readonly [title: string, number: string]> = {
  ek: COMMERCIAL_A,
  ohg: COMMERCIAL_A,
  kg: COMMERCIAL_A,
  gmbh_co_kg: COMMERCIAL_A,
  eg: ["Genossenschaftsregister", "GnR 123"],
  ev: ["Vereinsregister", "VR 1234"],
};

export type SampleHolder = { name: string; isPerson: boolean };

/** Who such a paper would be issued to: a person, or a company of that legal form. */
export function samplePreviewIdentity(legalForm: string): SampleHolder {
  const form = legalForm.trim().toLowerCase();
  if (legalFormStructure(form) === "sole_owner" && !legalFormRequiresRegister(form)) {
    return { name: `${PERSON.first} ${PERSON.last}`, isPerson: true };
  }
  return { name: `${BUSINESS} ${LEGAL_FORM_SUFFIXES[form] ?? "GmbH"}`, isPerson: false };
}

export const previewShowsPerson = (pageId: DocumentPageId, legalForm: string): boolean =>
  (pageId === "liability_insurance" || pageId === "vehicle_registration") && samplePreviewIdentity(legalForm).isPerson;

const sender = (text: string): SampleBlock => ({ kind: "sender", text });
const title = (text: string): SampleBlock => ({ kind: "title", text });
const field = (text: string): SampleBlock => ({ kind: "field", text });
const read = (text: string): SampleBlock => ({ kind: "field", text, highlight: true });
const lines = (...widths: number[]): SampleBlock => ({ kind: "lines", widths });
const gap: SampleBlock = { kind: "gap" };

export function sampleDocumentPreview(
  documentType: RegistrationDocumentType,
  legalForm: string,
): SampleDocumentPreview | undefined {
  const { name, isPerson } = samplePreviewIdentity(legalForm);
  const business = isPerson ? BUSINESS : name;
  const [register, number] = REGISTER_SAMPLES[legalForm.trim().toLowerCase()] ?? ["Handelsregister B", "HRB 123456"];
  switch (documentType) {
    case "gewerbeanmeldung":
      return letter(
        sender("Stadt Köln · Gewerbeamt"),
        title("Gewerbe-Anmeldung (GewA 1)"),
        lines(92, 78),
        read(`Name: ${PERSON.last}, ${PERSON.first}`),
        read(`Betrieb: ${business}`),
        field("Musterstraße 1, 50667 Köln"),
        gap,
        read("Tätigkeit: Güterbeförderung"),
        field("Beginn der Tätigkeit: 01.03.2024"),
        lines(96, 88, 54),
      );
    case "handelsregisterauszug":
      return letter(
        sender("Amtsgericht Köln"),
        title(`${register} · Aktueller Ausdruck`),
        read(number),
        lines(84),
        read(`Firma: ${name}`),
        field("Sitz: Köln"),
        field("Gegenstand: Güterbeförderung"),
        gap,
        lines(94, 90, 72, 48),
      );
    case "liability_insurance":
      return letter(
        sender("Muster Versicherung AG"),
        read(isPerson ? `${name}, ${BUSINESS}` : name),
        gap,
        title("Versicherungsbestätigung Verkehrshaftung"),
        lines(94, 82),
        read("Gültig 01.01.2026 – 31.12.2026"),
        field("Versicherungssumme 600.000 €"),
        lines(90, 96, 60),
      );
    case "vehicle_registration":
      return {
        format: "card",
        paper: "green",
        countryBand: "D",
        blocks: [
          title("Zulassungsbescheinigung Teil I"),
          read("A   K-MT 1234"),
          ...(isPerson
            ? [read(`C.1.1   ${PERSON.last}`), read(`C.1.2   ${PERSON.first}`)]
            : [read(`C.1.1   ${name}`), field("E   WMU00000000012345")]),
          lines(70, 52),
        ],
      };
    case "transport_licence":
      return letter(
        sender("Stadt Köln · Straßenverkehrsamt"),
        title("Erlaubnis für den gewerblichen Güterkraftverkehr"),
        lines(90, 76),
        read(`Inhaber: ${name}`),
        read("Erlaubnis-Nr. 05315-0042"),
        field("Gültig bis 31.12.2030"),
        lines(94, 86, 40),
      );
    default:
      return undefined;
  }
}

const letter = (...blocks: SampleBlock[]): SampleDocumentPreview => ({ format: "letter", blocks });

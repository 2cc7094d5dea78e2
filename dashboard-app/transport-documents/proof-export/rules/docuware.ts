/*
 * Translates between a DocuWare destination's stored settings and what a form shows: which stops
 * and files are sent, and which index fields they fill. docuwareContentOf and
 * docuwareContentConfig are the two directions for the content. Field mappings travel as JSON
 * text, which docuwareMappingRows opens into editable rows and docuwareMappingText writes again,
 * while docuwareMappingsRequest checks it strictly for a request. The sources a mapping may name
 * come from the SFTP form.
 */
import { isRecord } from "#app/runtime";
import { SFTP_SOURCE_NAMES } from "./sftp-form";

/** The stops and files of a proof that can be sent. */
export const POD_CHECKPOINTS = ["pickup", "dropoff"] as const;
export const POD_ARTIFACTS = ["photo", "signature", "document", "signed_delivery_note"] as const;

export type PodCheckpointName = (typeof POD_CHECKPOINTS)[number];
export type PodArtifactName = (typeof POD_ARTIFACTS)[number];

export type DocuwareContent = {
  preset: "complete" | "signed_delivery_note" | "custom";
  checkpoints: PodCheckpointName[];
  artifactKinds: PodArtifactName[];
};

/**
 * A missing list means every name. A given one is filtered in the order of names, which drops
 * unknown and repeated entries: ["dropoff", "x", "pickup"] becomes ["pickup", "dropoff"].
 */
const known = <Name extends string>(names: readonly Name[], value: unknown): Name[] =>
  Array.isArray(value) ? names.filter((name) => value.includes(name)) : [...names];

/**
 * Comparing lengths and then membership suffices because known yields no duplicates.
 */
const isExactly = (names: readonly string[], ...wanted: string[]) =>
  names.length === wanted.length && wanted.every((name) => names.includes(name));

export function docuwareContentOf(config: Record<string, unknown>): DocuwareContent {
  const content = isRecord(config.exportContent) ? config.exportContent : {};
  const checkpoints = known(POD_CHECKPOINTS, content.checkpoints);
  const artifactKinds = known(POD_ARTIFACTS, content.artifactKinds);
  const isAll = isExactly(checkpoints, ...POD_CHECKPOINTS) && isExactly(artifactKinds, ...POD_ARTIFACTS);
  const isNote = isExactly(checkpoints, "dropoff") && isExactly(artifactKinds, "signed_delivery_note");
  return { preset: isAll ? "complete" : isNote ? "signed_delivery_note" : "custom", checkpoints, artifactKinds };
}

type ContentError = "docuware_content_checkpoint_required" | "docuware_content_artifact_required";

/**
 * The complete preset is stored as no exportContent at all, which docuwareContentOf reads back as
 * every name chosen. A custom choice needs at least one stop and one kind of file.
 */
export function docuwareContentConfig({
  preset,
  checkpoints,
  artifactKinds,
}: DocuwareContent): { exportContent?: object; error?: never } | { error: ContentError } {
  if (preset === "complete") return {};
  if (preset === "signed_delivery_note") {
    return { exportContent: { checkpoints: ["dropoff"], artifactKinds: ["signed_delivery_note"] } };
  }
  if (checkpoints.length === 0) return { error: "docuware_content_checkpoint_required" };
  if (artifactKinds.length === 0) return { error: "docuware_content_artifact_required" };
  return { exportContent: { checkpoints, artifactKinds } };
}

export type DocuwareMapping = { fieldName: string; source: string; literal?: string; itemElementName?: string };
export type DocuwareMappingRow = { fieldName: string; source: string; literal: string; itemElementName: string };

const MAX_MAPPINGS = 100;
const isSource = (source: string) => (SFTP_SOURCE_NAMES as string[]).includes(source);
const textOf = (value: unknown) => (typeof value === "string" ? value : "");

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** Index fields as somebody wrote them, checked item by item. */
export function docuwareMappingsRequest(
  text: string,
): { fieldMappings?: DocuwareMapping[]; error?: never } | { error: "docuware_field_mappings_invalid" } {
  if (!text.trim()) return {};
  const error = "docuware_field_mappings_invalid";
  const items = parse(text);
  // Broken JSON arrives here as undefined and fails the same test as an object or a bare string.
  if (!Array.isArray(items) || items.length > MAX_MAPPINGS) return { error };
  const fieldMappings: DocuwareMapping[] = [];
  for (const item of items) {
    if (!isRecord(item)) return { error };
    const fieldName = textOf(item.fieldName).trim();
    const source = textOf(item.source).trim();
    const literal = textOf(item.literal).trim();
    const itemElementName = textOf(item.itemElementName).trim();
    // textOf makes a missing literal an empty string, so its type is tested on the raw item.
    if (!fieldName || !isSource(source) || (source === "literal" && typeof item.literal !== "string")) return { error };
    // Spreading an empty string adds no properties, so blank optional values leave no key behind.
    fieldMappings.push({ fieldName, source, ...(literal && { literal }), ...(itemElementName && { itemElementName }) });
  }
  return { fieldMappings };
}

/**
 * More lenient than docuwareMappingsRequest: an unknown source becomes an empty choice and the row
 * stays to be corrected, whereas a list holding something other than records is refused whole.
 */
export function docuwareMappingRows(text: string): { rows: DocuwareMappingRow[]; invalid: boolean } {
  if (!text.trim()) return { rows: [], invalid: false };
  const items = parse(text);
  if (!Array.isArray(items) || !items.every(isRecord)) return { rows: [], invalid: true };
  const rows = items.map((item) => {
    const source = textOf(item.source);
    return {
      fieldName: textOf(item.fieldName).trim(),
      source: isSource(source) ? source : "",
      literal: textOf(item.literal),
      itemElementName: textOf(item.itemElementName),
    };
  });
  return { rows, invalid: false };
}

/** Rows that are not finished are left out. */
export function docuwareMappingText(rows: readonly DocuwareMappingRow[]): string {
  const finished = rows.filter(
    ({ fieldName, source, literal }) => fieldName.trim() && source && (source !== "literal" || literal.trim()),
  );
  // Without a finished row the text is empty rather than "[]", and docuwareMappingsRequest turns
  // that into a request without mappings.
  if (finished.length === 0) return "";
  const records = finished.map(({ fieldName, source, literal, itemElementName }) => ({
    fieldName: fieldName.trim(),
    source,
    ...(source === "literal" && { literal: literal.trim() }),
    ...(itemElementName.trim() && { itemElementName: itemElementName.trim() }),
  }));
  return JSON.stringify(records, null, 2);
}

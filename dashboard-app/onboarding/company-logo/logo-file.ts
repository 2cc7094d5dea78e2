/**
 * Holds the picture types a logo may have, and checks a file's declared type first and its size
 * second.
 */
export const LOGO_TYPES = ["image/png", "image/jpeg", "image/webp"] as const;

const MAX_LOGO_BYTES = 5_242_880;

/** What keeps a file from becoming a logo. */
export function logoFileProblem({ type, size }: Pick<File, "type" | "size">): "type" | "size" | undefined {
  const declared = type.trim().toLowerCase();
  // The list lacks image/jpg, so a file declared that way would otherwise be refused.
  const normalized = declared === "image/jpg" ? "image/jpeg" : declared;
  if (!(LOGO_TYPES as readonly string[]).includes(normalized)) return "type";
  return size > MAX_LOGO_BYTES ? "size" : undefined;
}

/** Which part of the form holds a missing field. */
export function editSectionOf(path: string): string {
  const [head = "", index] = path.split(".");
  if (["sender", "carrier", "consignee", "delivery"].includes(head)) return head;
  if (["takeover", "takeoverDate", "route"].includes(head)) return "pickup";
  if (["transportCharges", "chargesPayer"].includes(head)) return "payment";
  if (["issuePlace", "issueDate"].includes(head)) return "more";
  return head === "goods" && index !== undefined ? `goods-${index}` : head;
}

const MAX_PACKAGES = 1_000_000;

/** A number of packages as somebody types it: digits only. */
export const parsePackageCount = (text: string): number => Math.min(Number(text.replace(/\D/g, "")) || 0, MAX_PACKAGES);

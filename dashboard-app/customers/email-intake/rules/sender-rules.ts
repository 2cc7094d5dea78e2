export const APPROVED_SENDER_LIMIT = 100;

const MAX_ADDRESS_LENGTH = 254;
const MAX_LOCAL_LENGTH = 64;
const MAX_DOMAIN_LENGTH = 253;
const LABEL = /^(?!-)[a-z0-9-]{1,63}(?<!-)$/;

export const isValidSenderDomain = (domain: string): boolean =>
  domain.length <= MAX_DOMAIN_LENGTH && domain.split(".").every((label) => LABEL.test(label));

/** A sender as the platform keeps it: a whole address, or "@" with a domain. Nothing for what is neither. */
export function normalizeSenderRule(text: string): string | null {
  const rule = text.trim().toLowerCase();
  if (rule.startsWith("@")) return isValidSenderDomain(rule.slice(1)) ? rule : null;
  if (rule.length > MAX_ADDRESS_LENGTH || /\s/.test(rule)) return null;
  const at = rule.lastIndexOf("@");
  if (at < 1 || at > MAX_LOCAL_LENGTH) return null;
  return isValidSenderDomain(rule.slice(at + 1)) ? rule : null;
}

const piecesOf = (text: string) => text.split(/[\s,;]+/).filter(Boolean);

/** What of a text is no sender, so that it can be mended. */
export const refusedSenders = (text: string): string =>
  piecesOf(text)
    .filter((piece) => !normalizeSenderRule(piece))
    .join(", ");

/** The list with what was typed or pasted, and whether some of it could not be taken. */
export function parseSenderRules(current: readonly string[], text: string) {
  const rules = [...current];
  let invalid = false;
  let limitReached = false;
  for (const piece of piecesOf(text)) {
    const rule = normalizeSenderRule(piece);
    if (!rule) invalid = true;
    else if (rules.includes(rule)) continue;
    else if (rules.length >= APPROVED_SENDER_LIMIT) limitReached = true;
    else rules.push(rule);
  }
  return { rules, invalid, limitReached };
}

/*
 * Joins the contact details that are filled in to one line, with links for email and phone.
 */
import type { ContactInfo } from "#sdk/gen/common/v1/types_pb";

const link = "underline underline-offset-2";

/** Whom a carrier can ask; nothing when nobody is named. */
export function TenderContactLine({ label, contact }: { label: string; contact: ContactInfo | undefined }) {
  const { name, email, phone } = contact ?? {};
  // Gaps are filtered out before the commas are set, so none is left dangling. The tel link keeps
  // digits and plus signs only: "+1 (2) 3-4" becomes "+1234".
  const parts = [
    name && <span key="name">{name}</span>,
    email && (
      <a key="email" className={link} href={`mailto:${email}`}>
        {email}
      </a>
    ),
    phone && (
      <a key="phone" className={link} href={`tel:${phone.replace(/[^\d+]/g, "")}`}>
        {phone}
      </a>
    ),
  ].filter(Boolean);
  if (parts.length === 0) return null;
  return (
    <p className="text-sm text-trovela-grey">
      {label} {parts.flatMap((part, index) => (index > 0 ? [", ", part] : [part]))}
    </p>
  );
}

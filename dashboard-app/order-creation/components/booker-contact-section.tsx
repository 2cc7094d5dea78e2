/*
 * Shows who booked in one line and edits that contact in a popover. The section keeps a draft of
 * its own beside the value from the parent: an edit goes to both at once, and opening the popover
 * copies the value into the draft again. The fields hold no state and hand up a complete contact
 * on each change. There is no step for saving, so closing the popover takes nothing back.
 */
import { Mail, PencilLine, UserRound } from "lucide-react";
import { useState } from "react";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { PhoneInputLazy } from "#ui/fields";
import { Button, buttonVariants, cn, StandardInput } from "#ui/foundation";
import { Popover, PopoverContent, PopoverTitle, PopoverTrigger } from "#ui/overlays";

/**
 * A field without content is "", since the summary and the comparison call trim on all three.
 */
export type ContactValue = { name: string; phone: string; email: string };

/**
 * Sets the order of the parts in the summary and what counts when two contacts are compared.
 */
const FIELDS = ["name", "phone", "email"] as const;
/**
 * Also tells whether a contact is filled in at all: an empty summary brings up the placeholder and
 * the label for adding.
 */
const contactSummary = (contact: ContactValue) => joinFacts(FIELDS.map((field) => contact[field].trim()));
/**
 * Spaces at the ends do not count: "Jana " and "Jana" are the same, so the button for one's own
 * contact stays hidden.
 */
const isSameContact = (one: ContactValue, other: ContactValue) =>
  FIELDS.every((field) => one[field].trim() === other[field].trim());

type ContactFieldsProps = { id: string; value: ContactValue; onChange: (contact: ContactValue) => void };

/**
 * Each change is spread over the current value, so the parent has to pass the new contact back;
 * otherwise the next change in another field would undo this one. The id is the prefix for the
 * three inputs and must be unique on the page.
 */
export function ContactFields({ id, value, onChange }: ContactFieldsProps) {
  const t = useTranslations("orderEdit");
  return (
    <div className="flex flex-col gap-4">
      <StandardInput
        id={`${id}-name`}
        size="sm"
        label={t("name")}
        startIcon={<UserRound className="size-4" />}
        value={value.name}
        onChange={(event) => onChange({ ...value, name: event.target.value })}
      />
      <PhoneInputLazy
        id={`${id}-phone`}
        label={t("phone")}
        value={value.phone}
        onChange={(event) => onChange({ ...value, phone: event.target.value })}
      />
      <StandardInput
        id={`${id}-email`}
        size="sm"
        type="email"
        label={t("email")}
        startIcon={<Mail className="size-4" />}
        value={value.email}
        onChange={(event) => onChange({ ...value, email: event.target.value })}
      />
    </div>
  );
}

type BookerContactSectionProps = ContactFieldsProps & {
  /** The signed-in user's own contact. */
  self?: ContactValue | undefined;
};

/** Who has booked the order. Whoever books for himself fills it in with one press. */
export function BookerContactSection({ id, value, onChange, self }: BookerContactSectionProps) {
  const t = useTranslations("orderEdit");
  // useState takes the value on the first render only, which is why opening the popover sets the
  // draft again.
  const [draft, setDraft] = useState(value);
  // Made from the parent's value and not from the draft, so the line shows what the order really
  // holds.
  const summary = contactSummary(value);

  // Serves both typing and the button for one's own contact, which replaces all three fields at
  // once.
  function edit(contact: ContactValue): void {
    setDraft(contact);
    onChange(contact);
  }

  return (
    <div className="flex min-h-11 flex-wrap items-center gap-x-3 gap-y-1">
      <h3 className="shrink-0 font-medium text-sm">{t("booker")}</h3>
      <p className={cn("ms-auto min-w-0 truncate text-sm", !summary && "text-trovela-grey")} title={summary}>
        {summary || t("bookerEmpty")}
      </p>
      <Popover onOpenChange={(isOpen) => isOpen && setDraft(value)}>
        <PopoverTrigger className={cn(buttonVariants({ variant: "outline", size: "chat" }))}>
          <PencilLine aria-hidden="true" />
          {t(summary ? "editBooker" : "addBooker")}
        </PopoverTrigger>
        <PopoverContent align="end" aria-label={t("booker")} className="w-[min(22rem,calc(100vw-2rem))]">
          <PopoverTitle className="mb-3 font-semibold text-base">{t("booker")}</PopoverTitle>
          <ContactFields id={id} value={draft} onChange={edit} />
          {self && contactSummary(self) && !isSameContact(self, draft) && (
            <Button variant="link" size="auto" className="mt-3 text-sm" onClick={() => edit(self)}>
              {t("useMe")}
            </Button>
          )}
        </PopoverContent>
      </Popover>
    </div>
  );
}

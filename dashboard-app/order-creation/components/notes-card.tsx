import { NotebookPen } from "lucide-react";
import { useState } from "react";
import { useTranslations } from "#ui/environment";
import { StandardTextarea } from "#ui/fields";
import { BookerContactSection, type ContactValue } from "./booker-contact-section";
import { OrderFormCard } from "./frame/order-form-card";

type NotesCardProps = {
  notes: string;
  onNotesChange: (notes: string) => void;
  booker: ContactValue;
  onBookerChange: (booker: ContactValue) => void;
  self?: ContactValue | undefined;
};

/** What the driver should know, and who ordered. */
export function NotesCard({ notes, onNotesChange, booker, onBookerChange, self }: NotesCardProps) {
  const t = useTranslations("orderEdit");
  // Only while somebody types: the order itself can change under the form, and its notes come back trimmed.
  const [typed, setTyped] = useState<string>();
  return (
    <OrderFormCard id="order-notes" icon={NotebookPen} title={t("notes")} summary={notes} contentClassName="pt-1">
      <StandardTextarea
        label={t("notes")}
        containerClassName="[&>label]:sr-only"
        minRows={3}
        placeholder={t("notesPlaceholder")}
        value={typed ?? notes}
        onChange={({ target }) => {
          setTyped(target.value);
          // The window may end at any letter.
          onNotesChange(target.value);
        }}
        onBlur={() => setTyped(undefined)}
      />
      <div className="mt-3">
        <BookerContactSection id="order-booker" value={booker} onChange={onBookerChange} self={self} />
      </div>
    </OrderFormCard>
  );
}

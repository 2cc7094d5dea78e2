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
  const [typed, setTyped] = useState(notes);
  return (
    <OrderFormCard id="order-notes" icon={NotebookPen} title={t("notes")} summary={notes} contentClassName="pt-1">
      <StandardTextarea
        label={t("notes")}
        containerClassName="[&>label]:sr-only"
        minRows={3}
        placeholder={t("notesPlaceholder")}
        value={typed}
        onChange={(event) => setTyped(event.target.value)}
        onBlur={() => onNotesChange(typed)}
      />
      <div className="mt-3">
        <BookerContactSection id="order-booker" value={booker} onChange={onBookerChange} self={self} />
      </div>
    </OrderFormCard>
  );
}

import { InfoPopover } from "#ui/overlays";

/** What is billed by use, behind a small button. */
export function TmsUsageNotesPopover({ label, notes }: { label: string; notes: readonly string[] }) {
  return (
    <InfoPopover label={label} title={label}>
      <ul className="flex flex-col gap-1">
        {notes.map((note) => (
          <li key={note}>{note}</li>
        ))}
      </ul>
    </InfoPopover>
  );
}

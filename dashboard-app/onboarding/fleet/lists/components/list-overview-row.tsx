import { Plus, Upload } from "lucide-react";
import { Button } from "#ui/foundation";

type ListOverviewRowProps = {
  title: string;
  /** Nothing as long as nobody knows. */
  summary: string | undefined;
  uploadLabel: string;
  addLabel: string;
  onUpload: () => void;
  onAdd: () => void;
};

/** What a fleet has of one kind, and the two ways to add to it. */
export function ListOverviewRow({ title, summary, uploadLabel, addLabel, onUpload, onAdd }: ListOverviewRowProps) {
  return (
    <li className="flex flex-wrap items-center gap-3 p-4">
      <div className="min-w-40 flex-1 text-sm">
        <p className="font-medium">{title}</p>
        <p className="truncate text-trovela-grey">{summary}</p>
      </div>
      <Button variant="outline" size="chat" aria-label={`${uploadLabel}: ${title}`} onClick={onUpload}>
        <Upload aria-hidden="true" />
        {uploadLabel}
      </Button>
      <Button variant="ghost" size="chat" aria-label={`${addLabel}: ${title}`} onClick={onAdd}>
        <Plus aria-hidden="true" />
        {addLabel}
      </Button>
    </li>
  );
}

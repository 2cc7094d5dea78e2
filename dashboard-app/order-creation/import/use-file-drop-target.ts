import { type DragEvent, useState } from "react";

type FileDropTarget = {
  /** As in an `accept` attribute: types and endings. */
  accept: string;
  disabled?: boolean;
  onFile: (file: File) => void;
  onRefused: () => void;
};

export function isAcceptedFile({ name, type }: Pick<File, "name" | "type">, accept: string): boolean {
  return accept
    .split(",")
    .map((entry) => entry.trim().toLowerCase())
    .some((entry) => (entry.startsWith(".") ? name.toLowerCase().endsWith(entry) : entry === type.toLowerCase()));
}

const carriesFiles = ({ dataTransfer }: DragEvent) => dataTransfer.types.includes("Files");

/** Dialogs lie elsewhere in the document, although their events arrive here as well. */
const isInside = ({ currentTarget, target }: DragEvent) => currentTarget.contains(target as Node);

/** Lets a part of the page take a file that is dropped on it. */
export function useFileDropTarget({ accept, disabled = false, onFile, onRefused }: FileDropTarget) {
  const [dragging, setDragging] = useState(false);
  if (disabled) return { dragging: false, targetProps: {} };
  const forFiles = (handle: (event: DragEvent) => void) => (event: DragEvent) => {
    if (!carriesFiles(event) || !isInside(event)) return;
    event.preventDefault();
    handle(event);
  };
  return {
    dragging,
    targetProps: {
      onDragEnter: forFiles(() => setDragging(true)),
      onDragLeave(event: DragEvent) {
        if (!event.currentTarget.contains(event.relatedTarget as Node | null)) setDragging(false);
      },
      onDragOver: forFiles(({ dataTransfer }) => {
        dataTransfer.dropEffect = "copy";
      }),
      onDrop: forFiles(({ dataTransfer }) => {
        setDragging(false);
        const [file] = dataTransfer.files;
        if (!file) return;
        if (isAcceptedFile(file, accept)) onFile(file);
        else onRefused();
      }),
    },
  };
}

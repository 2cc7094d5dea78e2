import { Search, X } from "lucide-react";
import { type ComponentPropsWithoutRef, useRef } from "react";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { toolClass, useToolbarPlace } from "./toolbar-place";

type SearchFieldProps = Omit<ComponentPropsWithoutRef<"input">, "type" | "value" | "onChange" | "aria-label"> & {
  /** Names the field, and stands in it until somebody types. */
  label: string;
  value: string;
  onChange: (text: string) => void;
};

/** Finds something in a list. Whoever asks the platform for it waits until the typing rests. */
export function SearchField({ label, value, onChange, className, ...props }: SearchFieldProps) {
  const t = useTranslations("toolbar");
  const place = useToolbarPlace();
  const input = useRef<HTMLInputElement>(null);
  return (
    <label className={cn(toolClass(place), place ? "max-w-68 shrink-0 grow basis-40" : "w-full", className)}>
      <Search aria-hidden="true" className="size-4 shrink-0 text-trovela-grey" />
      <input
        maxLength={128}
        placeholder={label}
        {...props}
        ref={input}
        type="search"
        aria-label={label}
        value={value}
        onChange={({ target }) => onChange(target.value)}
        onKeyDown={(event) => {
          // The list follows the typing. Enter would send the form that the field may stand in.
          if (event.key === "Enter") event.preventDefault();
        }}
        className="min-w-0 flex-1 truncate bg-transparent outline-none placeholder:text-trovela-grey [&::-webkit-search-cancel-button]:hidden"
      />
      {value && (
        <button
          type="button"
          aria-label={t("clearSearch")}
          onClick={() => {
            onChange("");
            input.current?.focus();
          }}
          className="-me-1 flex size-6 shrink-0 items-center justify-center rounded-md text-trovela-grey outline-none hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue"
        >
          <X aria-hidden="true" className="size-4" />
        </button>
      )}
    </label>
  );
}

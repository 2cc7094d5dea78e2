import { type ComponentPropsWithRef, type ReactNode, useState } from "react";
import { createPortal } from "react-dom";
import { cn } from "#ui/foundation";
import { Hint } from "#ui/overlays";
import { headerButton } from "./header-button";

const PLACE_ID = "header-extras";

/** Where the header takes what parts of a workspace bring along. */
export function HeaderExtrasPlace() {
  return <span id={PLACE_ID} className="contents" />;
}

type HeaderExtraProps = Omit<ComponentPropsWithRef<"button">, "children"> & { label: string; children: ReactNode };

/** A button in the header of whoever is loaded after it: there it covers nothing of the page. */
export function HeaderExtra({ label, children, className, ...props }: HeaderExtraProps) {
  const [place] = useState(() => document.getElementById(PLACE_ID));
  if (!place) return null;
  return createPortal(
    <Hint
      label={label}
      render={<button {...props} type="button" aria-label={label} />}
      className={cn(headerButton, "aria-expanded:bg-trovela-creme aria-expanded:text-trovela-navy", className)}
    >
      {children}
    </Hint>,
    place,
  );
}

import { type ReactNode, useEffect, useRef } from "react";

type OrderStepProps = { name: "form" | "review"; children: ReactNode };

/** Form and review take each other's place. The keyboard goes along, or it would begin again at the top of the window. */
export function OrderStep({ name, children }: OrderStepProps) {
  const step = useRef<HTMLDivElement>(null);
  const shown = useRef(name);
  useEffect(() => {
    if (shown.current !== name) step.current?.focus({ preventScroll: true });
    shown.current = name;
  }, [name]);
  return (
    <div ref={step} tabIndex={-1} className="h-full outline-none">
      {children}
    </div>
  );
}

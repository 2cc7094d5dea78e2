import { type ComponentPropsWithRef, type ReactNode, useEffect, useRef, useState } from "react";
import { useLateCode } from "#ui/foundation";
import { useFocusHandover } from "./use-focus-handover";

type ButtonProps = ComponentPropsWithRef<"button"> & { className?: string };

type LateTriggerProps<Code> = {
  /** The same function each time, as for `useLateCode`. */
  load: () => Promise<Code>;
  popup: "menu" | "dialog" | "listbox";
  /** The button. It stands at once and opens the popup, however early it is pressed. */
  button: ButtonProps;
  /** The popup with its own trigger, which takes over these properties. */
  children: (code: Code, trigger: ButtonProps) => ReactNode;
};

/**
 * A button whose popup loads when somebody begins to use the page, and takes its place when the pointer comes near: a page
 * full of such buttons opens as quickly as one of plain buttons.
 */
export function LateTrigger<Code>({ load, popup, button, children }: LateTriggerProps<Code>) {
  const [isNear, setNear] = useState(false);
  const [isPressed, setPressed] = useState(false);
  // Exchanged between press and release, the button would not be clicked.
  const [isHeld, setHeld] = useState(false);
  const code = useLateCode(load, isPressed || undefined);
  const isReady = code !== undefined && isNear && !isHeld;
  const trigger = useRef<HTMLButtonElement>(null);
  const leaving = useFocusHandover(trigger, isReady);
  useEffect(() => {
    if (!isReady || !isPressed) return;
    setPressed(false);
    trigger.current?.click();
  }, [isReady, isPressed]);

  const press = () => {
    setNear(true);
    setPressed(true);
  };

  if (isReady) return children(code, { ...button, ref: trigger });
  return (
    <button
      type="button"
      role={popup === "listbox" ? "combobox" : undefined}
      aria-haspopup={popup}
      aria-expanded={false}
      {...button}
      ref={leaving}
      onPointerEnter={() => setNear(true)}
      onPointerDown={() => setHeld(true)}
      onPointerLeave={() => setHeld(false)}
      onClick={() => {
        setHeld(false);
        press();
      }}
      onKeyDown={(event) => {
        if (popup === "dialog" || (event.key !== "ArrowDown" && event.key !== "ArrowUp")) return;
        event.preventDefault();
        press();
      }}
    />
  );
}

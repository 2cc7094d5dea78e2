import {
  type ComponentPropsWithRef,
  type ReactNode,
  useCallback,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { useLateCode } from "#ui/foundation";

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

/** A button of the first screen whose popup loads when somebody begins to use the page. */
export function LateTrigger<Code>({ load, popup, button, children }: LateTriggerProps<Code>) {
  const [isPressed, setPressed] = useState(false);
  // Exchanged between press and release, the button would not be clicked.
  const [isHeld, setHeld] = useState(false);
  const code = useLateCode(load, isPressed || undefined);
  const isReady = code !== undefined && !isHeld;

  const trigger = useRef<HTMLButtonElement>(null);
  const hadFocus = useRef(false);
  const keepFocus = useCallback((element: HTMLButtonElement) => {
    return () => {
      hadFocus.current = element === document.activeElement;
    };
  }, []);
  useLayoutEffect(() => {
    if (isReady && hadFocus.current) trigger.current?.focus({ preventScroll: true });
    hadFocus.current = false;
  }, [isReady]);
  useEffect(() => {
    if (!isReady || !isPressed) return;
    setPressed(false);
    trigger.current?.click();
  }, [isReady, isPressed]);

  if (isReady) return children(code, { ...button, ref: trigger });
  return (
    <button
      type="button"
      role={popup === "listbox" ? "combobox" : undefined}
      aria-haspopup={popup}
      aria-expanded={false}
      {...button}
      ref={keepFocus}
      onPointerDown={() => setHeld(true)}
      onPointerLeave={() => setHeld(false)}
      onClick={() => {
        setHeld(false);
        setPressed(true);
      }}
      onKeyDown={(press) => {
        if (popup === "dialog" || (press.key !== "ArrowDown" && press.key !== "ArrowUp")) return;
        press.preventDefault();
        setPressed(true);
      }}
    />
  );
}

import { Field as HeadlessField } from "@base-ui/react/field";
import type { ComponentPropsWithRef, ReactNode } from "react";
import { cn, useFieldProblem } from "#ui/foundation";

export type FieldProps = Omit<ComponentPropsWithRef<"div">, "className"> & {
  label: ReactNode;
  hint?: ReactNode;
  error?: ReactNode;
  className?: string | undefined;
  /**
   * Without it, the field ties its label and its message to the one control of the kit within. A control that ties itself gives
   * its id here. Several controls name themselves: then it is `null`, and the label a caption.
   */
  htmlFor?: string | null | undefined;
  /** By this id, a control that ties itself names what is wrong. */
  messageId?: string | undefined;
};

const TIED = { Frame: HeadlessField.Root, Name: HeadlessField.Label, Message: HeadlessField.Description };

/** A control with its label above, and below it what is wrong or what helps. It says itself what a submission found missing. */
export function Field({ label, hint, error: given, className, htmlFor, messageId, children, ...props }: FieldProps) {
  const found = useFieldProblem();
  const error = given || found.problem;
  const message = error || hint;
  const isTied = htmlFor === undefined;
  const { Frame, Name, Message } = isTied ? TIED : { Frame: "div", Name: htmlFor ? "label" : "span", Message: "p" };
  return (
    <Frame
      {...props}
      {...found.handlers}
      {...(isTied && { invalid: Boolean(error) })}
      className={cn("flex min-w-0 flex-col gap-1.5", className)}
    >
      <Name {...(htmlFor && { htmlFor })} className="font-medium text-label text-trovela-navy">
        {label}
      </Name>
      {children}
      {message && (
        <Message
          // An error is told anew where a hint stood.
          key={String(Boolean(error))}
          id={messageId}
          role={error ? "alert" : undefined}
          className={cn("text-xs", error ? "text-destructive" : "text-trovela-grey")}
        >
          {message}
        </Message>
      )}
    </Frame>
  );
}

/** Ties a plain input that it renders to the field around it. */
export const FieldControl = HeadlessField.Control;

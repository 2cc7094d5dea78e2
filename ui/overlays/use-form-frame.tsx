import {
  createContext,
  type ReactNode,
  Suspense,
  useContext,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { enter, type FormFrame, type FormState, holdsBack, mayLeave, nextState, noteTyping } from "./form-frame";

const FrameContext = createContext<FormFrame | null>(null);
const QuestionContext = createContext<ReactNode>(null);

function useReport(frame: FormFrame | null, { isChanged, isSaving, Question }: FormState): void {
  const last = useRef<FormState>(undefined);
  useLayoutEffect(() => {
    const form = nextState(last.current, { isChanged, isSaving, Question });
    last.current = form;
    if (frame && (isChanged || isSaving)) return enter(frame.forms, form);
  }, [frame, isChanged, isSaving, Question]);
}

/**
 * Tells what stands around a form (its drawer or dialog, or the page) whether something has been typed that is not stored, and
 * whether it is being saved. Nothing that ends the form then does so without a question, or before it is saved.
 */
export function useUnsavedChanges(isChanged: boolean, isSaving = false, Question?: FormState["Question"]): void {
  useReport(useContext(FrameContext), { isChanged, isSaving, Question });
}

/**
 * For a button that leads out of a drawer, dialog or page without closing it as Esc does: gives a function that does what leads
 * out once everything around is saved, or somebody has let his changes go.
 */
export function useLeave(): (leave: () => void) => void {
  const frame = useContext(FrameContext);
  return (leave) => {
    if (!frame || !holdsBack(frame)) leave();
    else mayLeave(frame).then((mayGo) => mayGo && leave());
  };
}

type FrameOptions = Pick<FormFrame, "endsWith"> & Partial<Pick<FormFrame, "close" | "Question">> & { isOpen?: boolean };

/** The frame of what is neither drawer nor dialog. Its `question` stands beside its forms, which `around` takes. */
export function useFormFrame({ isOpen = true, endsWith, close, Question }: FrameOptions) {
  const outer = useContext(FrameContext);
  const [asked, setAsked] = useState<{ form: FormState; isOpen: boolean }>();
  const answer = useRef<(mayLeave: boolean) => void>(undefined);
  const latest = useRef({ endsWith, close });
  latest.current = { endsWith, close };
  const [frame] = useState<FormFrame>(() => ({
    forms: new Set(),
    frames: new Set(),
    Question: Question ?? outer?.Question,
    endsWith: (move) => latest.current.endsWith(move),
    ask(form) {
      answer.current?.(false);
      setAsked({ form, isOpen: true });
      return new Promise((resolve) => {
        answer.current = resolve;
      });
    },
    answer(mayGo) {
      setAsked((last) => last && { ...last, isOpen: false });
      answer.current?.(mayGo);
    },
    close: () => latest.current.close?.(),
  }));
  useLayoutEffect(() => (outer && isOpen ? enter(outer.frames, frame) : undefined), [outer, frame, isOpen]);
  useEffect(() => {
    if (outer) return;
    document.addEventListener("input", noteTyping, true);
    return () => document.removeEventListener("input", noteTyping, true);
  }, [outer]);

  const Asking = asked?.form.Question ?? frame.Question;
  const question = asked && Asking && (
    <Suspense>
      <Asking open={asked.isOpen} onKeepEditing={() => frame.answer(false)} onDiscard={() => frame.answer(true)} />
    </Suspense>
  );
  return { frame, question, around: (forms: ReactNode) => <FrameContext value={frame}>{forms}</FrameContext> };
}

type Closing = { cancel: () => void };

/** What `Dialog`, `AlertDialog` and `Drawer` take for a form whose state is known around them, not in them. */
export type FramedForm = Partial<Pick<FormState, "isChanged" | "isSaving" | "Question">>;

type Overlay<Details extends Closing> = FramedForm & {
  open?: boolean | undefined;
  onOpenChange?: ((open: boolean, details: Details) => void) | undefined;
  children?: ReactNode;
};

/** The frame of an overlay: it stays open while a form in it saves, and asks before typed changes go. */
export function useOverlayFrame<Details extends Closing>(overlay: Overlay<Details>) {
  const { open, onOpenChange, isChanged = false, isSaving = false, Question, children } = overlay;
  const actionsRef = useRef<{ close: () => void; unmount: () => void }>(null);
  const close = () => actionsRef.current?.close();
  const { frame, question, around } = useFormFrame({
    isOpen: open !== false,
    endsWith: ({ isNote }) => !isNote,
    close,
  });
  useReport(frame, { isChanged, isSaving, Question });

  function change(next: boolean, details: Details): void {
    const held = next ? undefined : holdsBack(frame);
    if (held) details.cancel();
    else onOpenChange?.(next, details);
    if (held === "changed") mayLeave(frame).then((mayGo) => mayGo && close());
  }
  return {
    open,
    onOpenChange: change,
    actionsRef,
    children: around(<QuestionContext value={question}>{children}</QuestionContext>),
  };
}

/** Stands in an overlay's popup, so that the question lies over it. */
export const FrameQuestion = () => useContext(QuestionContext);

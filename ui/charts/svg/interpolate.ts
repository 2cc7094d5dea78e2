import type { Transition } from "../scene/states";
import { numberText } from "../scene/value-text";

/** Attributes that can move from one value to another. */
const MOVING = new Set(
  "cx cy d fill-opacity font-size fx fy height offset opacity r rx stroke-opacity stroke-width transform width x x1 x2 y y1 y2".split(
    " ",
  ),
);
const NUMBER = /-?(?:\d+(?:\.\d*)?|\.\d+)(?:e[-+]?\d+)?/iy;

/** A value between two others of an attribute, or nothing when they cannot be matched. */
export function interpolator(name: string, from: string, to: string): ((share: number) => string) | undefined {
  if (!MOVING.has(name)) return undefined;
  const start = splitNumbers(from, name === "d");
  const end = splitNumbers(to, name === "d");
  if (start.skeleton !== end.skeleton || end.numbers.length === 0) return undefined;
  return (share) => {
    const numbers = end.numbers.map((number, index) => {
      const first = start.numbers[index] ?? number;
      return numberText(first + (number - first) * share);
    });
    return end.skeleton.replace(/#/g, () => numbers.shift() ?? "").replace(/!(.)/g, "$1");
  };
}

/**
 * Takes the numbers out of a text. In a path's arcs the two flags are no numbers to move:
 * they stay, each behind a "!".
 */
export function splitNumbers(text: string, isPath = false): { skeleton: string; numbers: number[] } {
  const numbers: number[] = [];
  let skeleton = "";
  let command = "";
  let read = 0;
  for (let at = 0; at < text.length; ) {
    const character = text.charAt(at);
    if (isPath && command.toLowerCase() === "a" && (read % 7 === 3 || read % 7 === 4) && /[01]/.test(character)) {
      skeleton += `!${character}`;
      read++;
      at++;
      continue;
    }
    NUMBER.lastIndex = at;
    const [number] = NUMBER.exec(text) ?? [];
    if (number) {
      numbers.push(Number(number));
      skeleton += "#";
      read++;
      at += number.length;
      continue;
    }
    if (/[a-z]/i.test(character)) {
      command = character;
      read = 0;
    }
    skeleton += character;
    at++;
  }
  return { skeleton, numbers };
}

const EASINGS: Readonly<Record<string, (time: number) => number>> = {
  linear: (time) => time,
  "ease-in": (time) => time ** 3,
  "ease-out": (time) => 1 - (1 - time) ** 3,
  "ease-in-out": (time) => (time < 0.5 ? 4 * time ** 3 : 1 - (2 - 2 * time) ** 3 / 2),
};

/** One thing that changes while an animation runs. */
export type Movement = { move: (share: number) => void; finish: () => void };

/** Runs all movements together. Returns a function that stops them where they are. */
export function animate(
  movements: readonly Movement[],
  { duration = 240, easing = "ease-out" }: Transition,
): () => void {
  if (movements.length === 0) return () => {};
  const finish = () => {
    for (const movement of movements) movement.finish();
  };
  if (!(duration > 0) || typeof requestAnimationFrame !== "function") {
    finish();
    return () => {};
  }
  const ease = EASINGS[easing] ?? EASINGS["ease-out"];
  let start: number | undefined;
  const step = (time: number) => {
    start ??= time;
    const share = Math.min(1, (time - start) / duration);
    if (share === 1) return finish();
    for (const movement of movements) movement.move(ease?.(share) ?? share);
    frame = requestAnimationFrame(step);
  };
  let frame = requestAnimationFrame(step);
  return () => cancelAnimationFrame(frame);
}

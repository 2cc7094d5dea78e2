const MIN_PASSWORD_LENGTH = 8;
const MAX_PASSWORD_LENGTH = 128;

const rules = {
  minLength: (password: string) => password.length >= MIN_PASSWORD_LENGTH,
  letter: (password: string) => /\p{L}/u.test(password),
  number: (password: string) => /[0-9]/.test(password),
  specialCharacter: (password: string) => /[^\p{L}\p{N}\s]/u.test(password),
};

export type PasswordRule = keyof typeof rules;

/** What a password needs, in the order in which people read it. */
export const PASSWORD_RULES: readonly PasswordRule[] = ["minLength", "letter", "number", "specialCharacter"];

export type PasswordProblem = {
  code: "PASSWORD_TOO_SHORT" | "PASSWORD_TOO_LONG" | "PASSWORD_REQUIREMENTS_NOT_MET";
  message: string;
};

/** The first thing that is wrong with a password, or null. */
export function validatePassword(password: string): PasswordProblem | null {
  if (!rules.minLength(password)) {
    return { code: "PASSWORD_TOO_SHORT", message: "Password must be at least 8 characters." };
  }
  if (password.length > MAX_PASSWORD_LENGTH) {
    return { code: "PASSWORD_TOO_LONG", message: "Password must be at most 128 characters." };
  }
  if (!PASSWORD_RULES.every((rule) => rules[rule](password))) {
    return {
      code: "PASSWORD_REQUIREMENTS_NOT_MET",
      message: "Password must contain a letter, a number, and a special character.",
    };
  }
  return null;
}

export function isPasswordValid(password: string): boolean {
  return validatePassword(password) === null;
}

export type PasswordFieldUse = { focused: boolean; visited: boolean; attempted: boolean };

export type PasswordRuleState = {
  requirements: Record<PasswordRule, boolean>;
  tooLong: boolean;
  valid: boolean;
  /** The checklist shows every rule. */
  expanded: boolean;
  /** The checklist shows the failure. */
  invalid: boolean;
};

/** What the checklist below a password field shows while somebody types. */
export function passwordRuleState(
  password: string,
  { focused, visited, attempted }: PasswordFieldUse,
): PasswordRuleState {
  const requirements = Object.fromEntries(PASSWORD_RULES.map((rule) => [rule, rules[rule](password)])) as Record<
    PasswordRule,
    boolean
  >;
  const tooLong = password.length > MAX_PASSWORD_LENGTH;
  const valid = !tooLong && PASSWORD_RULES.every((rule) => requirements[rule]);
  return {
    requirements,
    tooLong,
    valid,
    expanded: focused || ((visited || attempted) && !valid),
    invalid: attempted && !valid,
  };
}

const labelKeys = [...PASSWORD_RULES, "fulfilled", "tooLong", "met", "unmet"] as const;

export type PasswordLabelKey = PasswordRule | "fulfilled" | "tooLong" | "met" | "unmet";
export type PasswordRequirementLabels = Record<PasswordLabelKey, string>;

/** The checklist's texts, read through a translator of the password texts. */
export function passwordRequirementLabels(translate: (key: PasswordLabelKey) => string): PasswordRequirementLabels {
  return Object.fromEntries(labelKeys.map((key) => [key, translate(key)])) as PasswordRequirementLabels;
}

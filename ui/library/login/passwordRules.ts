import type { SecurityLevel } from "../../../lib/library/quorva/EventTypes";

/** What a password may consist of. The server accepts exactly these special characters. */
const characterTypes = {
  PasswordContainsLowerCase: /[a-z]/,
  PasswordContainsUpperCase: /[A-Z]/,
  PasswordContainsDigit: /[0-9]/,
  PasswordContainsSpecial: /[!@#$%^*()_\-+={}[\]\\/|;:]/,
};

type CharacterType = keyof typeof characterTypes;
export const allCharacterTypes = Object.keys(characterTypes) as CharacterType[];

export type Requirement =
  "PasswordRequirementLength" | "PasswordRequirementDifferentPrevious" | "PasswordRequirementCharacterTypes";

/** In the order in which the driver reads them. */
export const requirementsOf: Record<SecurityLevel, readonly Requirement[]> = {
  standard: [
    "PasswordRequirementLength",
    "PasswordRequirementDifferentPrevious",
    "PasswordRequirementCharacterTypes",
  ],
  low: ["PasswordRequirementDifferentPrevious"],
};

/** Keys of texts: what is wrong with the passwords, and which character types the new one has. */
type PasswordFinding =
  "PasswordMissingOld" | "TxtPasswordEmpty" | CharacterType | Requirement | "PasswordConfirmMismatch";

export interface TypedPasswords {
  readonly old: string;
  readonly new: string;
  readonly confirm: string;
}

export function validatePassword(typed: TypedPasswords, level: SecurityLevel): PasswordFinding[] {
  const findings: PasswordFinding[] = [];
  if (!typed.old) findings.push("PasswordMissingOld");
  if (level === "standard") findings.push(...findStrength(typed.new));
  // Nobody can log in without a password, whatever the server would accept.
  else if (!typed.new) findings.push("TxtPasswordEmpty");
  if (typed.new === typed.old) findings.push("PasswordRequirementDifferentPrevious");
  if (typed.new !== typed.confirm) findings.push("PasswordConfirmMismatch");
  return findings;
}

function findStrength(password: string): PasswordFinding[] {
  const present = allCharacterTypes.filter((type) => characterTypes[type].test(password));
  return [
    ...(password.length < 8 ? ["PasswordRequirementLength" as const] : []),
    ...present,
    ...(present.length < 3 ? ["PasswordRequirementCharacterTypes" as const] : []),
  ];
}

export const passwordFields = ["edPasswordOld", "edPasswordNew", "edPasswordNewConfirm"] as const;
export type PasswordField = (typeof passwordFields)[number];

interface PasswordFailure {
  readonly field: PasswordField;
  readonly text: PasswordFinding | "PasswordFailsRequirements";
}

/** The one thing to put right first; nothing when the change may be sent. */
export function firstFailure(findings: readonly PasswordFinding[]): PasswordFailure | undefined {
  const has = (finding: PasswordFinding) => findings.includes(finding);
  if (has("PasswordMissingOld")) return { field: "edPasswordOld", text: "PasswordMissingOld" };
  if (has("TxtPasswordEmpty")) return { field: "edPasswordNew", text: "TxtPasswordEmpty" };
  if (requirementsOf.standard.some(has)) return { field: "edPasswordNew", text: "PasswordFailsRequirements" };
  if (has("PasswordConfirmMismatch")) {
    return { field: "edPasswordNewConfirm", text: "PasswordConfirmMismatch" };
  }
  return undefined;
}

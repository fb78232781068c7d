import { Test, type TestGroupClass, type TestInfo } from "../runner/registration";

/** Gives the group a test for each case. */
export function testEach<Case extends Pick<TestInfo, "Name" | "Description">>(
  { prototype }: TestGroupClass & { readonly prototype: InstanceType<TestGroupClass> },
  cases: readonly Case[],
  check: (oneCase: Case) => void,
) {
  for (const oneCase of cases) {
    const { Name, Description } = oneCase;
    const method = { value: () => check(oneCase) };
    Object.defineProperty(prototype, Name, method);
    Test({ Name, Description, MaxDurationMs: 1000 })(prototype, Name, method);
  }
}

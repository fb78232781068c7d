import { signatureExamples } from "../../helpers/signatureExamples";
import { expectation } from "../runner/expectation";
import { TestGroup } from "../runner/registration";
import { TestGroupBase } from "../runner/TestGroupBase";
import { testEach } from "./testEach";

@TestGroup
export class SignatureTests extends TestGroupBase {
  constructor() {
    super("Signature format", "Tests the routines for signature Format conversions");
  }
}

testEach(SignatureTests, signatureExamples, ({ convert, expected }) =>
  expectation(convert()).toEqual(expected),
);

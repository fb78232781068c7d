import { QuorvaMsgEntityBase } from "../../base/QuorvaMsgEntityBase";
import { field } from "../../helpers/fieldRegistry";

/** Where the server wants to be reached with TLS. */
export class EoQVXRedirect extends QuorvaMsgEntityBase {
  @field() host = "";
  @field() port = 0;
  @field() url = "";
}

export class EoQVRedirectInfo extends QuorvaMsgEntityBase {
  @field(EoQVXRedirect) x_redirect: EoQVXRedirect | null = null;
}

/** What the server already holds of a picture. */
export class EoQVResumeInfo extends EoQVRedirectInfo {
  @field("int") Resume: number | null = null;
  @field() Success: boolean | null = null;
}

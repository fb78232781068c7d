/** The pictures of logos, one folder a company. On iOS the local file store holds each as a data URL. */
import { DeleteFile, OpenFile, WriteFileContent } from "../../helpers/files";
import { putFileBase64 } from "../../helpers/files/LocalFileStore";
import { companyFolder } from "../../helpers/files/paths";
import { isIOS } from "../../helpers/platform";

export const logoFolder = (companyId: string) => companyFolder("/Karvo_Mobile/logos", companyId);

export function logoPath(companyId: string, logoId: number): string {
  return `${logoFolder(companyId)}/${logoId}.PNG`;
}

export function logoDataUrl(base64: string): string {
  return withoutLineBreaks(`data:image/png;base64,${base64}`);
}

export async function writeLogo(path: string, base64: string): Promise<void> {
  if (isIOS()) await putFileBase64(path, logoDataUrl(base64));
  else await WriteFileContent(path, base64);
}

/** The address under which the page can show the picture. Fails when there is none. */
export async function readLogoUrl(path: string): Promise<string> {
  return withoutLineBreaks(await (await OpenFile(path, false, true)).address());
}

export const deleteLogo = DeleteFile;

const withoutLineBreaks = (text: string) => text.replace(/[\r\n]/g, "");

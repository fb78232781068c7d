/** The phone's protected storage for secrets, out of reach of other apps and of copies of the app's data. */
export interface KeyStore {
  read(name: string): Promise<string | undefined>;
  write(name: string, secret: string): Promise<void>;
}

/** The native service "ZIZUIntent", which hands freight documents to the app in which drivers sign them. */
export interface SigningService {
  /** Answers with the app's own text. */
  run(action: string, texts: readonly string[]): Promise<string>;
}

/** What the signing app can be asked for. A document is named by its id. */
export const signingIntent = (service: SigningService) => ({
  login: (username: string, password: string) => service.run("login", [username, password]),
  show: (document: string) => service.run("show", [document]),
  sign: (document: string) => service.run("sign", [document]),
  logout: () => service.run("logout", [""]),
  poll: () => service.run("poll", [""]),
  comment: (document: string, content: string) => service.run("comment", [document, content]),
});

interface PageDeclaration {
  /** The class `ChatPage` is the shell's `PageChat`. */
  readonly class: `${string}Page`;
  /** It also opens while no driver's data are there. */
  readonly forAll?: true;
  /** The driver handles his current stop on it. */
  readonly ofStop?: true;
  /**
   * The phone's back button leads to where the driver came from, or to this page when he came from nowhere. From a
   * page without this it always leads to the task list.
   */
  readonly back?: string;
}

/**
 * Every page of the app, under its name, which is also the id of its section in `pages/sections`. Of several pages
 * that name the same button the first gets the tap.
 */
export const pages = {
  login: { class: "LoginPage", forAll: true },
  index: { class: "IndexPage", forAll: true, back: "tasks" },
  chat: { class: "ChatPage" },
  contacts: { class: "ContactsPage" },
  refuellingStop: { class: "RefuellingStopPage" },
  tasks: { class: "TasksPage" },
  colli: { class: "ColliPage", ofStop: true },
  packaging: { class: "PackagingPage", ofStop: true, back: "taskDetails" },
  reimbursement: { class: "ReimbursementPage", ofStop: true, back: "taskDetails" },
  signature: { class: "SignaturePage", ofStop: true, back: "taskDetails" },
  stateinfo: { class: "StateInfoPage", forAll: true },
  photos: { class: "PicturesPage", forAll: true, ofStop: true },
  taskForm: { class: "TaskFormPage", ofStop: true, back: "taskDetails" },
  taskDetails: { class: "TaskDetailsPage", ofStop: true },
  colloEditing: { class: "ColliEditingPage", ofStop: true, back: "taskDetails" },
} as const satisfies Record<string, PageDeclaration>;

type Pages = typeof pages;
export type PageName = keyof Pages;

export const pageNames = Object.keys(pages) as PageName[];
export const isPageName = (name: string): name is PageName => pageNames.includes(name as PageName);

/** The pages that also open while no driver's data are there. */
export const pagesForAll = pageNames.filter((name) => "forAll" in pages[name]);

/** The pages on which a driver handles his current stop. */
export const UIPagesTask = pageNames.filter((name) => "ofStop" in pages[name]);

/** The classes of all pages but the first, and of their controllers. */
export type PagesAfterLogin = typeof import("./pagesAfterLogin");
export type PageAfterLogin = Extract<keyof PagesAfterLogin, `${string}Page`>;
type PropertyFor<Class> = Class extends `${infer Name}Page` ? `Page${Name}` : never;

/** Those pages as the shell's properties. */
export type PageProperties = {
  readonly [Class in PageAfterLogin as PropertyFor<Class>]: InstanceType<PagesAfterLogin[Class]>;
};

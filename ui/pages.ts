interface PageDeclaration {
  /** The class `ChatPage` is the shell's `PageChat`. */
  readonly class: "LoginPage" | PageAfterLogin;
  /** The buttons that lead to it, marked while it shows. */
  readonly buttons: string;
  /** The menu stands at its foot. */
  readonly menu?: true;
  /** It also opens while no driver's data are there. */
  readonly forAll?: true;
  /** The driver handles his current stop on it, on some pages only once that has been started. */
  readonly ofStop?: true | "started";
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
  login: { class: "LoginPage", buttons: ".btnLogin", forAll: true },
  index: { class: "IndexPage", buttons: ".btnSettings", menu: true, forAll: true, back: "tasks" },
  chat: { class: "ChatPage", buttons: ".btnChat", menu: true },
  contacts: { class: "ContactsPage", buttons: ".btnContacts", menu: true },
  refuellingStop: { class: "RefuellingStopPage", buttons: ".btnGasStation", menu: true },
  tasks: { class: "TasksPage", buttons: ".btnTasks", menu: true },
  colli: { class: "ColliPage", buttons: ".btnColli, .btnTasks", ofStop: true },
  packaging: { class: "PackagingPage", buttons: ".btnPackaging", ofStop: true, back: "taskDetails" },
  reimbursement: {
    class: "ReimbursementPage",
    buttons: ".btnColli, .btnTasks",
    ofStop: true,
    back: "taskDetails",
  },
  signature: {
    class: "SignaturePage",
    buttons: ".btnSetSignature, .btnTasks",
    ofStop: "started",
    back: "taskDetails",
  },
  stateinfo: { class: "StateInfoPage", buttons: ".btnStateInfo, .btnStateInfo2", menu: true, forAll: true },
  photos: { class: "PicturesPage", buttons: ".btnTakePicture, .btnTasks", forAll: true, ofStop: true },
  taskForm: {
    class: "TaskFormPage",
    buttons: ".btnTaskForm, .btnTasks",
    ofStop: "started",
    back: "taskDetails",
  },
  taskDetails: { class: "TaskDetailsPage", buttons: ".btnTaskDetails, .btnTasks", ofStop: true },
  colloEditing: { class: "ColliEditingPage", buttons: ".btnTasks", ofStop: "started", back: "taskDetails" },
} as const satisfies Record<string, PageDeclaration>;

type Pages = typeof pages;
export type PageName = keyof Pages;

export const pageNames = Object.keys(pages) as PageName[];

/** The page of this class. */
export function pageOf(className: string): PageDeclaration & { readonly name: PageName } {
  const name = pageNames.find((page) => pages[page].class === className);
  if (!name) throw new Error(`${className} has no line in ui/pages.ts`);
  return { name, ...pages[name] };
}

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

/** Each is the id of the page's section in the host pages, too. */
export const pageNames = [
  "login",
  "index",
  "chat",
  "contacts",
  "refuellingStop",
  "tasks",
  "colli",
  "packaging",
  "reimbursement",
  "signature",
  "stateinfo",
  "photos",
  "taskForm",
  "taskDetails",
  "colloEditing",
] as const;

export type PageName = (typeof pageNames)[number];

export const isPageName = (name: string): name is PageName => pageNames.includes(name as PageName);

/** The pages on which a driver handles his current stop. */
export const UIPagesTask: readonly PageName[] = [
  "taskDetails",
  "colli",
  "colloEditing",
  "taskForm",
  "reimbursement",
  "packaging",
  "signature",
  "photos",
];

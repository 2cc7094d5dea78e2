/*
 * Models menus as plain objects that can be searched and clicked without being drawn. A template
 * is turned into items, whose submenus are built the same way, and a click runs the item's own
 * handler or else its role on the focused window. The application menu and the open context menu
 * are static fields of `Menu`, shared by the whole process, which is where the test controls find
 * them.
 */
import { EventEmitter } from "node:events";
import { app } from "../application/app";
import { BrowserWindow } from "../windows/browser-window";
import { PageContents } from "../windows/page-contents";

type Template = Electron.MenuItemConstructorOptions;

const PAGE_ROLES = ["copy", "cut", "paste", "redo", "reload", "selectAll", "undo"] as const;

export class MenuItem {
  readonly id: string;
  readonly role: Template["role"];
  readonly type: NonNullable<Template["type"]>;
  readonly accelerator: string | undefined;
  readonly submenu: Menu | undefined;
  label: string;
  enabled: boolean;
  visible: boolean;
  checked: boolean;

  constructor(private readonly template: Template) {
    const { submenu, role } = template;
    this.id = template.id ?? "";
    this.role = role;
    this.label = template.label ?? role ?? "";
    this.type = template.type ?? (submenu ? "submenu" : "normal");
    this.accelerator = template.accelerator;
    this.enabled = template.enabled ?? true;
    this.visible = template.visible ?? true;
    this.checked = template.checked ?? false;
    // An array is still a template and is built here, which repeats for each level below. Anything
    // else is taken to be a finished menu and used as it is.
    this.submenu = Array.isArray(submenu) ? Menu.buildFromTemplate(submenu) : (submenu as unknown as Menu | undefined);
  }

  /** As if the user chose the item. */
  click(): void {
    if (!this.enabled || !this.visible) throw new Error(`The menu item "${this.label}" cannot be chosen`);
    // The state changes before the handler runs, so the handler sees the new value. A checkbox
    // flips, while a radio item that is already checked stays checked.
    if (this.type === "checkbox" || this.type === "radio") this.checked = this.type === "radio" || !this.checked;
    const window = BrowserWindow.getFocusedWindow();
    // A handler of the item's own takes the place of its role; the two never both run.
    if (this.template.click) this.template.click(this as never, window as never, {} as never);
    else if (this.role) playRole(this.role, window);
  }
}

/**
 * Roles that are not named here do nothing, and without a focused window only `quit` has an
 * effect.
 */
function playRole(role: NonNullable<Template["role"]>, window: BrowserWindow | null): void {
  if (role === "quit") app.quit();
  if (role === "close") window?.close();
  if (role === "minimize") window?.minimize();
  if (role === "togglefullscreen") window?.setFullScreen(!window.isFullScreen());
  const pageRole = PAGE_ROLES.find((name) => name === role);
  // The page roles are also the names of the methods on `PageContents`, so a name added to the
  // list needs a method spelled the same.
  if (pageRole && window?.webContents instanceof PageContents) window.webContents[pageRole]();
}

/** A menu keeps its items; tests choose among them, and nothing is drawn. */
export class Menu extends EventEmitter {
  static application: Menu | null = null;
  /** The context menu that is open. */
  static popup: Menu | null = null;
  readonly items: MenuItem[] = [];

  static buildFromTemplate(template: (Template | MenuItem)[]): Menu {
    const menu = new Menu();
    for (const item of template) menu.append(item instanceof MenuItem ? item : new MenuItem(item));
    return menu;
  }

  static setApplicationMenu(menu: Menu | null): void {
    Menu.application = menu;
  }

  static getApplicationMenu(): Menu | null {
    return Menu.application;
  }

  append(item: MenuItem): void {
    this.items.push(item);
  }

  /**
   * Searches depth first: an item is compared before its submenu is entered, and the first match
   * in menu order wins.
   */
  getMenuItemById(id: string): MenuItem | null {
    for (const item of this.items) {
      const found = item.id === id ? item : item.submenu?.getMenuItemById(id);
      if (found) return found;
    }
    return null;
  }

  popup(_options?: Electron.PopupOptions): void {
    // Set before the event, so that a listener already finds this menu as the open one.
    Menu.popup = this;
    this.emit("menu-will-show");
  }

  closePopup(): void {
    // Another menu may have been opened since, and closing this one must not clear that. The event
    // is raised either way.
    if (Menu.popup === this) Menu.popup = null;
    this.emit("menu-will-close");
  }
}

/*
 * Shows menus with nested submenus, with text fields and with more items than fit. Every scene
 * builds a button that carries its menu as a dependent, and then opens that menu through the same
 * function that a press on the button calls. The scene therefore looks as it does after a real
 * press.
 */
import type Control from "../../../src/core/Control";
import Button from "../../../src/m/button/Button";
import Menu from "../../../src/unified/menu/Menu";
import MenuItem from "../../../src/unified/menu/MenuItem";
import MenuTextFieldItem from "../../../src/unified/menu/MenuTextFieldItem";
import { type GalleryPage, screen } from "../scenes";

/**
 * Takes any number of texts, so a split string can be spread into it: the seven weekday names
 * become seven items, of which the scrolling menu shows four at a time.
 */
const plain = (...texts: string[]) => texts.map((text) => new MenuItem({ text }));

function openMenuOf(button: Control): Menu {
  // Relies on buttonWith having put the menu first among the dependents. The cast checks nothing,
  // so a button with another first dependent would fail only at the call to open.
  const menu = button.getDependents()[0] as Menu;
  menu.open(true, button, "begin top", "begin bottom", button);
  return menu;
}

/**
 * The menu hangs on the button rather than in a variable, so the press handler needs nothing but
 * the event's source to find it.
 */
const buttonWith = (menu: Menu) =>
  new Button({ text: "Actions", dependents: [menu], press: (event) => openMenuOf(event.getSource()) });

export default {
  "With a submenu": screen(
    () =>
      buttonWith(
        new Menu({
          items: [
            new MenuItem({
              text: "Share",
              icon: "qel-icon://share",
              submenu: new Menu({
                items: [
                  ...plain("Mail", "Link"),
                  new MenuItem({ text: "Export", submenu: new Menu({ items: plain("PDF") }) }),
                ],
              }),
            }),
            new MenuItem({ text: "Rename", icon: "qel-icon://edit" }),
            new MenuItem({ text: "Duplicate" }),
            new MenuItem({ text: "Delete", icon: "qel-icon://delete", enabled: false, startsSection: true }),
          ],
        }),
      ),
    (button) => {
      // The parent menu is opened first, as the submenu belongs to one of its items. Index 0 is
      // "Share", which has a submenu; moving another item to the front would break this step.
      const menu = openMenuOf(button);
      menu.openSubmenu(menu.getItems()[0], true);
    },
  ),

  "With fields": screen(
    () =>
      buttonWith(
        new Menu({
          items: [
            new MenuTextFieldItem({ label: "Filter", icon: "qel-icon://filter", value: "Berlin" }),
            new MenuTextFieldItem({ label: "From", value: "31 February", valueState: "Error" }),
            new MenuTextFieldItem({ label: "To", value: "Next year", valueState: "Warning" }),
            new MenuTextFieldItem({ label: "Owner", enabled: false }),
            new MenuItem({ text: "Clear all", startsSection: true }),
          ],
        }),
      ),
    openMenuOf,
  ),

  Scrolling: screen(
    () => buttonWith(new Menu({ maxVisibleItems: 4, items: plain(..."Mon Tue Wed Thu Fri Sat Sun".split(" ")) })),
    openMenuOf,
  ),
} satisfies GalleryPage;

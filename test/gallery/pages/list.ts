/*
 * Shows lists with many kinds of items, in several selection modes, empty, growing and compact.
 * Two helpers build the lists that appear more than once: one takes a mode and has fixed items,
 * the other binds its items to a model of its own. The remaining scenes spell out their items,
 * because there the variety of the items is the point.
 */
import Button from "../../../src/m/button/Button";
import CheckBox from "../../../src/m/checkbox/CheckBox";
import type { ListMode } from "../../../src/m/enums";
import ActionListItem from "../../../src/m/list/items/ActionListItem";
import CustomListItem from "../../../src/m/list/items/CustomListItem";
import DisplayListItem from "../../../src/m/list/items/DisplayListItem";
import GroupHeaderListItem from "../../../src/m/list/items/GroupHeaderListItem";
import InputListItem from "../../../src/m/list/items/InputListItem";
import StandardListItem from "../../../src/m/list/items/StandardListItem";
import List from "../../../src/m/list/List";
import Text from "../../../src/m/text/Text";
import Title from "../../../src/m/text/Title";
import Toolbar from "../../../src/m/toolbar/Toolbar";
import ToolbarSpacer from "../../../src/m/toolbar/ToolbarSpacer";
import JSONModel from "../../../src/model/json/JSONModel";
import { picture } from "../pictures";
import type { GalleryPage } from "../scenes";

/**
 * The mode doubles as the heading, so each list names what it shows. The first item starts
 * selected except in "Delete" mode, and the second never does, which puts both states side by
 * side.
 */
const inMode = (mode: ListMode) =>
  new List({
    headerText: mode,
    mode,
    items: [
      new StandardListItem({ title: "Apples", selected: mode !== "Delete", counter: 12 }),
      new StandardListItem({ title: "Pears", type: "Navigation", counter: 3 }),
    ],
  });

/**
 * The model's root is the array itself, hence the path "/", and "{title}" is read from each row.
 * There are 57 rows, "Order 1" to "Order 57", against a threshold of 2, so plenty is left to load.
 * The template is created inside the call and belongs to this one list, which is why it can be
 * declared as not shareable. What is returned is the result of setModel, so that call has to hand
 * back the list.
 */
const growing = (headerText: string, inset: boolean) =>
  new List({
    headerText,
    inset,
    growing: true,
    growingThreshold: 2,
    items: { path: "/", template: new StandardListItem({ title: "{title}" }), templateShareable: false },
  }).setModel(new JSONModel(Array.from({ length: 57 }, (_, index) => ({ title: `Order ${index + 1}` }))));

export default {
  "Standard items": () =>
    new List({
      headerText: "Inbox",
      footerText: "Updated a minute ago",
      showUnread: true,
      items: [
        new StandardListItem({ title: "Unread", icon: "qel-icon://email", unread: true, type: "Navigation" }),
        new StandardListItem({ title: "Editable", icon: "qel-icon://task", info: "Done", type: "Detail" }),
        new StandardListItem({
          title: "A title that is far too long for the width of a phone",
          description: "And a description that is no shorter than the title above it",
          info: "Overdue",
          infoState: "Error",
          type: "Active",
        }),
        new StandardListItem({
          title: "Inset image",
          description: "Mountains",
          icon: picture(),
          info: "Shared",
          infoState: "Success",
        }),
        new StandardListItem({
          title: "Thumbnail",
          description: "Hills",
          icon: picture(120),
          iconInset: false,
          info: "Large",
          infoState: "Warning",
          type: "Navigation",
        }),
      ],
    }),

  // Without "as const" the array would hold plain strings, which inMode does not accept as a
  // ListMode. map also passes an index, but inMode takes a single parameter and ignores it.
  Modes: () =>
    (["MultiSelect", "SingleSelect", "SingleSelectLeft", "SingleSelectMaster", "Delete"] as const).map(inMode),

  "Other kinds": () =>
    new List({
      headerToolbar: new Toolbar({
        content: [
          new Title({ text: "Account" }),
          new ToolbarSpacer(),
          new Button({ icon: "qel-icon://add", tooltip: "Add", type: "Transparent" }),
        ],
      }),
      infoToolbar: new Toolbar({ content: [new Text({ text: "Filtered by: private" })] }),
      items: [
        new GroupHeaderListItem({ title: "Contact", count: "2" }),
        new DisplayListItem({ label: "Name", value: "Ada Winter" }),
        new DisplayListItem({ label: "Address", value: "12 Harbour Lane, Little Snoring", type: "Navigation" }),
        new GroupHeaderListItem({ title: "Settings", upperCase: false }),
        new InputListItem({ label: "Newsletter", content: [new CheckBox({ selected: true, tooltip: "Newsletter" })] }),
        new InputListItem({ label: "Password", content: [new Button({ text: "Change" })] }),
        new CustomListItem({ content: [new Toolbar({ content: [new Text({ text: "Any control" })] })] }),
        new ActionListItem({ text: "Sign out" }),
      ],
    }),

  Empty: () => new List({ headerText: "Todos", noDataText: "Nothing to do" }),

  // The same 57 orders twice, each list with its own model, so that growing one does not touch the
  // rows of the other.
  Growing: () => [growing("Orders", false), growing("Inset", true)],

  // Starts from the list that Modes shows for "MultiSelect" and changes only separators and
  // density. The setters are chained, so each must return the list for the scene to receive it.
  Compact: () => inMode("MultiSelect").setShowSeparators("Inner").addStyleClass("qelUiSizeCompact"),
} satisfies GalleryPage;

/*
 * Drives rendered collections by choosing files, clicking and typing, and then checks the text of
 * the lines, the focus and the events fired. Most tests start from `show`, which binds a
 * collection to a JSON model of names, and change that model to act as the application. Rendering
 * is deferred, so `lines` and `part` flush it before they read the page, and other steps call
 * `flush` themselves before they type. Tests that leave an upload running abort it at their end.
 */
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { sheetsLoaded } from "../../../test/support/boot";
import { OLD_BROWSERS } from "../../../test/support/devices";
import { next, recordEvents } from "../../../test/support/events";
import { bootFrame } from "../../../test/support/frame";
import { HeldService } from "../../../test/support/heldService";
import { click, keys, mouse } from "../../../test/support/input";
import { flush, logged, owned, render, showMarkup } from "../../../test/support/stage";
import { choose, file, received, UPLOAD_URL } from "../../../test/support/uploads";
import { getCore } from "../../kit/core";
import { domById } from "../../kit/dom";
import Filter from "../../model/Filter";
import type ListBinding from "../../model/ListBinding";
import JSONModel from "../../model/json/JSONModel";
import ODataModel from "../../model/odata/v2/ODataModel";
import Button from "../button/Button";
import Popover from "../popover/Popover";
import UploadCollection from "./UploadCollection";
import UploadCollectionItem from "./UploadCollectionItem";
import UploadCollectionParameter from "./UploadCollectionParameter";

for (const library of ["qel.ui.layout", "qel.ui.unified"]) getCore().loadLibrary(library);
// Some tests read `innerText` and `scrollWidth`, which depend on the style sheets, so these must
// be in place before the first test runs.
await sheetsLoaded(document);

/**
 * The name doubles as the document ID, so a test can tell which stored file an event means even
 * after its line was renamed or moved.
 */
function show(...names: string[]) {
  const model = new JSONModel<{ name: string; url?: string }[]>(
    names.map((name) => ({ name, url: `/stored/${name}` })),
  );
  const template = owned(new UploadCollectionItem({ fileName: "{name}", documentId: "{name}", url: "{url}" }));
  const collection = new UploadCollection({ multiple: true, uploadUrl: UPLOAD_URL, items: { path: "/", template } });
  render(collection.setModel(model));
  return {
    collection,
    model,
    // The index counts in `aItems`, where pending uploads stand above the stored files. The
    // element must be fetched anew after each change, as a rendering may replace it.
    part(index: number, name: string) {
      flush();
      return collection.aItems[index].getDomRef(name);
    },
    lines() {
      flush();
      // Line breaks between the parts of a line become single blanks, so that name and status
      // compare as one string.
      return collection._oList.getItems().map((line) => line.getDomRef()!.innerText.trim().replace(/\s+/g, " "));
    },
  };
}

/**
 * Waits until the focus is inside the dialog before it clicks, and until the dialog has left the
 * page before it returns. Without the second wait, the next step could still meet the old dialog
 * or a focus that has yet to move back.
 */
async function answerDialog(text: string): Promise<void> {
  const dialog = () => document.querySelector(".qelMDialog");
  await expect.poll(() => dialog()?.contains(document.activeElement)).toBe(true);
  await click([...dialog()!.querySelectorAll("button")].find((button) => button.textContent === text));
  await expect.poll(dialog).toBeNull();
}

describe("uploads", () => {
  it("shows a line per chosen file, and sends each with the headers of its choice", async () => {
    const { collection, lines } = show("old.pdf");
    const header = (name: string) => new UploadCollectionParameter({ name, value: "1" });
    // `stale` is set before the choice and `slug` by the `change` listener. As `acceptFiles`
    // clears the headers before it fires `change`, only `slug` may reach the server.
    collection.addHeaderParameter(header("stale")).attachChange(() => collection.addHeaderParameter(header("slug")));
    const events = recordEvents(collection, "uploadComplete");
    // A name in braces looks like a binding, as in the template of `show`, but must appear as
    // plain text.
    choose(collection._getFileUploader(), file("a.txt"), file("{b}.txt"));
    // Each file is put on top in turn, so the one chosen last comes first.
    expect(lines()).toEqual(["{b}.txt Uploading: 0 %", "a.txt Uploading: 0 %", "old.pdf"]);
    expect(collection.oNumberOfAttachmentsLabel!.getText()).toBe("Attachments (3)");

    const [{ responseRaw }] = (await next(collection, "uploadComplete")).files as { responseRaw: string }[];
    // The first choice of a new collection has the request ID 1, sent along as a header.
    expect(received(responseRaw)).toMatchObject({ body: "a.txt content", headers: { slug: "1", requestid: "1" } });
    expect(received(responseRaw).headers.stale).toBeUndefined();
    await expect.poll(() => events).toHaveLength(2);
    expect(lines()).toEqual(["{b}.txt", "a.txt", "old.pdf"]);
  });

  it("keeps running uploads when the model changes, and terminates all of them but no stored namesake", async () => {
    const { collection, model, lines, part } = show("a.txt");
    const events = recordEvents(collection.setUploadUrl(`${UPLOAD_URL}/stall`), "fileDeleted", "uploadTerminated");
    choose(collection._getFileUploader(), file("a.txt", { size: 50_000_000 }), file("b.txt"));
    // The model now has a stored a.txt beside the pending one. Two pending and two stored files
    // make four lines.
    model.setData([{ name: "a.txt" }, { name: "c.txt" }]);
    expect(lines()).toHaveLength(4);
    part(0, "terminateButton")!.focus();
    // However the second Enter is taken, there must be just one dialog, since `answerDialog` waits
    // until none is left.
    await keys("{Enter}{Enter}");
    await answerDialog("OK");
    expect(lines()).toEqual(["a.txt", "c.txt"]);
    // The stored a.txt shares its name with a terminated upload, yet no `fileDeleted` may be fired
    // for it.
    expect(events).toEqual([["uploadTerminated", {}]]);
  });

  it("completes the files with status 0 when the browser refuses one of their headers", () => {
    const { collection, lines } = show();
    const errors = logged("error");
    const statuses: unknown[] = [];
    // A header value may hold no character above U+00FF, so the browser throws on this one before
    // anything is sent. The completion comes from `failLatestChoice`, within the call of `choose`,
    // which is why nothing is awaited here.
    collection
      .attachChange(() => collection.addHeaderParameter(new UploadCollectionParameter({ name: "slug", value: "茶" })))
      .attachUploadComplete((event) => statuses.push(event.getParameter("mParameters")));
    choose(collection._getFileUploader(), file("茶.txt"), file("b.txt"));
    // The events come in the order of the choice, although the lines stand in reverse.
    expect(statuses).toMatchObject([
      { fileName: "茶.txt", status: 0 },
      { fileName: "b.txt", status: 0 },
    ]);
    expect(lines()).toEqual(["b.txt Upload failed", "茶.txt Upload failed"]);
    expect(errors).toHaveLength(1);
  });

  it("drops an aborted file, although its request completes first", () => {
    const { collection, lines } = show();
    choose(collection._getFileUploader(), file("a.txt"));
    // The abort first completes the request with status 0, which makes the item a failed one.
    // `dropAbortedUpload` must still find it and take it out of both the lines and the
    // aggregation.
    collection._getFileUploader().abort();
    expect([lines(), collection.getItems()]).toEqual([[], []]);
  });

  it("passes a refusal on", () => {
    const { collection, lines } = show();
    const events = recordEvents(collection.setFileType(["PDF"]), "typeMissmatch", "change");
    // One refused file refuses the whole choice: a.pdf gets no line either, and `change` is not
    // fired. The ending is compared without regard to case but reported as it was written.
    choose(collection._getFileUploader(), file("a.pdf"), file("b.TXT"));
    expect(events).toMatchObject([["typeMissmatch", { files: [{ name: "b.TXT", fileType: "TXT" }] }]]);
    expect(lines()).toEqual([]);
    choose(collection._getFileUploader(), file("SCAN.PDF"));
    expect(lines()).toEqual(["SCAN.PDF Uploading: 0 %"]);
    collection._getFileUploader().abort();
  });

  it("posts one form at a time on an old browser", async () => {
    const frame = await bootFrame({ userAgent: OLD_BROWSERS.explorer9 });
    // The class comes from the frame, because the imported one belongs to this page and its real
    // browser.
    const collection = new (frame.load("qel/m/UploadCollection"))({ uploadUrl: UPLOAD_URL }).placeAt("content");
    frame.core.applyChanges();
    choose(collection._getFileUploader(), file("a.txt"));
    frame.core.applyChanges();
    // A disabled uploader is what keeps a second form from being posted while the first is under
    // way.
    expect(collection._getFileUploader().getEnabled()).toBe(false);
    expect(collection.aItems[0].getDomRef("terminateButton")).toBeNull();
    const [{ reponse }] = (await next(collection, "uploadComplete")).files as { reponse: string }[];
    expect(reponse).toContain("a.txt content");
  });
});

describe("an application that reads its list again after each answer", () => {
  // Acts as the application: `stored` is what its server holds, and `read` replaces the whole
  // model with it. A refused upload never gets into `stored`, so only its own item can keep it on
  // the list.
  function start(...names: string[]) {
    const shown = show(...names);
    const stored = [...names];
    const read = () => {
      shown.model.setData(stored.map((name) => ({ name })));
      shown.collection.invalidate();
    };
    shown.collection.attachUploadComplete((event) => {
      const { status, fileName } = event.getParameter("mParameters") as { status: number; fileName: string };
      if (status === 200) stored.push(fileName);
      read();
    });
    return { ...shown, read, count: () => shown.collection.oNumberOfAttachmentsLabel!.getText() };
  }

  it("shows a refused file as failed, beside what is stored, until the user removes it", async () => {
    const { collection, count, lines, part, read } = start("a.txt");
    const events = recordEvents(collection, "fileDeleted");
    choose(collection.setUploadUrl(`${UPLOAD_URL}/fail`)._getFileUploader(), file("b.txt"), file("c.txt"));
    // Each failure also triggers `read`, so the failed lines must outlive a replacement of the
    // bound items.
    await expect.poll(lines).toEqual(["c.txt Upload failed", "b.txt Upload failed", "a.txt"]);
    choose(collection.setUploadUrl(UPLOAD_URL)._getFileUploader(), file("d.txt"));
    // Once stored, d.txt is shown through the model, at its end, and its upload line on top is
    // gone. The failed files have no entry in the model and stay above.
    await expect.poll(lines).toEqual(["c.txt Upload failed", "b.txt Upload failed", "a.txt", "d.txt"]);
    // Failed files do not count: only a.txt and d.txt are stored.
    expect(count()).toBe("Attachments (2)");

    // Neither removal asks for confirmation, since the server holds nothing of a failed file. For
    // the same reason `fileDeleted` is not expected below.
    await click(part(0, "deleteButton"));
    part(0, "cli")!.focus();
    await keys("{Delete}");
    read();
    expect(lines()).toEqual(["a.txt", "d.txt"]);
    expect(events).toEqual([]);
  });

  it("goes on showing a file whose deletion was refused", async () => {
    const { collection, lines, part, read } = start("a.txt", "b.txt");
    const deleted = recordEvents(collection, "fileDeleted");
    // The second round proves that the file can be deleted again after a refusal, with one more
    // event each time.
    for (const times of [1, 2]) {
      await click(part(1, "deleteButton"));
      await answerDialog("OK");
      // A rendering before the application has read its list must not upset the result either.
      collection.invalidate();
      flush();
      read();
      expect(lines()).toEqual(["a.txt", "b.txt"]);
      expect(deleted).toHaveLength(times);
    }
  });

  it("gives a file its name back whose renaming was refused, also if the name is bound one-way", async () => {
    const { collection, lines, model, part, read } = start("a.txt");
    // The model is set again so that the bindings are made anew in this mode. The typed name then
    // stays in the item while the model goes on saying a.txt, and `read` must still bring the old
    // name back.
    model.setDefaultBindingMode("OneWay");
    collection.setModel(null).setModel(model);
    await click(part(0, "editButton"));
    flush();
    // Typing replaces the selected name but not its extension, so `b` gives b.txt.
    await keys("b{Enter}");
    expect(lines()).toEqual(["b.txt"]);
    read();
    expect(lines()).toEqual(["a.txt"]);
  });
});

it("does not offer to delete the neighbour of a file that has gone while its button had the focus", async () => {
  const { collection, model, part } = show("a.txt", "b.txt");
  part(0, "deleteButton")!.focus();
  // Takes a.txt off the list while its button has the focus.
  collection.getBinding<ListBinding>("items")!.filter([new Filter("name", "NE", "a.txt")]);
  flush();
  // Moves b.txt from `/1` to `/0`, the path that a.txt had, so a focus restored by position or
  // path would land on the wrong button.
  model.setData(model.getData().toReversed());
  flush();
  // The space bar presses whichever button has the focus, and a dialog would show that it was the
  // one of b.txt.
  await keys(" ");
  expect(document.querySelector(".qelMDialog")).toBeNull();
});

it("keeps a file in a list without a binding until the application removes it", async () => {
  const items = ["a.txt", "b.txt"].map((fileName) => new UploadCollectionItem({ fileName }));
  const collection = render(new UploadCollection({ items }));
  await click(items[0].getDomRef("deleteButton"));
  await answerDialog("OK");
  // Without a binding no model can take the file away, so both lines survive a rendering after the
  // confirmed deletion, and one is left once the application destroys the item.
  for (const [change, count] of [[() => collection.invalidate(), 2] as const, [() => items[0].destroy(), 1] as const]) {
    change();
    flush();
    expect(collection._oList.getItems()).toHaveLength(count);
  }
});

describe("lines", () => {
  it("show all of a long name", () => {
    const item = new UploadCollectionItem({ fileName: "Quarterly_report_for_the_board-2026.pdf" });
    render(new UploadCollection({ items: item }), "width: 320px");
    const { scrollWidth, clientWidth } = domById(`${item.getId()}-ta_filenameHL`)!;
    // A greater `scrollWidth` would mean that part of the name is cut off instead of wrapped.
    expect(scrollWidth).toBeLessThanOrEqual(clientWidth);
  });

  it("refuses a taken or empty name, and then takes a free one", async () => {
    const { collection, lines, part } = show("report.pdf", "summary.pdf");
    const events = recordEvents(collection, "fileRenamed");
    await click(part(0, "editButton"));
    flush();
    // With its extension this is summary.pdf, the name of the other line, so the edit stays open
    // and the other line's delete button stays disabled.
    await keys("summary{Enter}");
    expect(part(1, "deleteButton")).toHaveProperty("disabled", true);
    // A blank counts as an empty name. A refused text must be selected again, as `final` is
    // expected to replace it and not to follow it.
    await keys(" {Enter}");
    expect(events).toEqual([]);
    await keys("final{Enter}");
    expect(lines()).toEqual(["final.pdf", "summary.pdf"]);
    expect(events).toMatchObject([["fileRenamed", { documentId: "report.pdf", fileName: "final.pdf" }]]);
    expect(document.activeElement).toBe(part(0, "cli"));
  });

  it("begins with the new name although the popover around it is rendered in the same moment", async () => {
    const { collection, lines, part } = show("report.pdf");
    const popover = owned(new Popover({ content: collection }));
    popover.openBy(render(new Button()));
    await next(popover, "afterOpen");
    // The click reaches the window after the handlers further down, so the popover is invalidated
    // right after the edit has begun, and one flush then renders both.
    addEventListener("click", () => popover.invalidate(), { once: true });
    await click(part(0, "editButton"));
    flush();
    await keys("final{Enter}");
    expect(lines()).toEqual(["final.pdf"]);
  });

  it("keeps a half-typed name while another item changes", async () => {
    const { lines, model, part } = show("report.pdf", "summary.pdf");
    await click(part(0, "editButton"));
    flush();
    // Leaves the caret behind the `f`. If the rendering of the other item keeps text and caret,
    // `in` turns `fal` into `final`.
    await keys("fal{ArrowLeft}{ArrowLeft}");
    model.setProperty("/1/name", "other.pdf");
    flush();
    await keys("in{Enter}");
    expect(lines()).toEqual(["final.pdf", "other.pdf"]);
  });

  it("confirms an edit when the next begins, and cancels by button or Escape", async () => {
    const { lines, part } = show("a.txt", "b.txt");
    part(0, "cli")!.focus();
    await keys("{F2}");
    flush();
    await keys("x");
    // `x` has not been confirmed with Enter. Beginning to edit the second line has to do that.
    await click(part(1, "editButton"));
    flush();
    await keys("y");
    await click(part(1, "cancelButton"));
    flush();
    // Works only if cancelling has put the focus back on the second line.
    await keys("{F2}");
    flush();
    await keys("z{Escape}");
    expect(lines()).toEqual(["x.txt", "b.txt"]);
  });

  it("deletes after a confirmation, and moves the focus to what is left", async () => {
    const { collection, model, lines, part } = show("a.txt", "b.txt");
    // The application answers the first deletion with a.txt alone and the second with an empty
    // list.
    collection.attachFileDeleted(() => model.setData(lines().length > 1 ? [{ name: "a.txt" }] : []));
    await click(part(1, "deleteButton"));
    await answerDialog("Cancel");
    await click(part(1, "deleteButton"));
    await answerDialog("OK");
    expect(lines()).toEqual(["a.txt"]);
    expect(document.activeElement).toBe(part(0, "cli"));
    // The second key press must not open a second dialog.
    await keys("{Delete}{Delete}");
    await answerDialog("OK");
    expect(lines()).toEqual([]);
    // With no line left, the focus goes to the button that chooses files.
    expect(document.activeElement).toBe(collection._getFileUploader().oBrowse.getDomRef());
  });

  it("opens a file once per click or Enter, but never a script", async () => {
    const { model, part } = show("a.txt");
    const open = vi.spyOn(window, "open").mockReturnValue(null);
    await click(part(0, "ta_filenameHL"));
    for (const name of ["cli", "ia_iconHL"]) {
      part(0, name)!.focus();
      await keys("{Enter}");
    }
    logged("error");
    model.setProperty("/0/url", "javascript:alert(1)");
    await click(part(0, "ia_iconHL"));
    // The three calls are the click on the name and Enter on the line and on the icon. The click
    // after the change to a script address must add none.
    expect(open.mock.calls.map(([url]) => url)).toEqual(Array(3).fill("/stored/a.txt"));
  });
});

describe("limits", () => {
  // 1572864 bytes are 1.5 times 1048576, so the size is reported as 1.5 against a limit of 1. `too
  // long.txt` has 12 characters where 8 are allowed.
  it.each([
    ["fileSizeExceed", file("b.txt", { size: 1572864 }), { name: "b.txt", fileSize: 1.5 }],
    ["filenameLengthExceed", file("too long.txt"), { name: "too long.txt" }],
  ])("fires %s, and adds no file of that choice", (event, refused, details) => {
    const { collection, lines } = show();
    const events = recordEvents(collection.setMaximumFileSize(1).setMaximumFilenameLength(8), event, "change");
    choose(collection._getFileUploader(), file("a.txt"), refused);
    expect(events).toMatchObject([[event, { files: [details], mParameters: { fileName: refused.name } }]]);
    expect(lines()).toEqual([]);
    // Exactly at both limits, with 8 characters and 1048576 bytes, a file is still accepted.
    choose(collection._getFileUploader(), file("fits.txt", { size: 1048576 }));
    expect(lines()).toEqual(["fits.txt Uploading: 0 %"]);
    collection._getFileUploader().abort();
  });

  it("reads the allowed endings from a model without changing them", () => {
    const model = new JSONModel({ endings: ["PDF"] });
    const collection = render(new UploadCollection().bindProperty("fileType", "/endings").setModel(model));
    // The uploader gets the endings in lower case. They must be lowered in a copy, as the array
    // belongs to the model.
    expect([collection._getFileUploader().getFileType(), model.getProperty("/endings")]).toEqual([["pdf"], ["PDF"]]);
  });

  it("keeps a new name, with its extension, within the longest length", async () => {
    const { collection, lines, part } = show("a.txt");
    collection.setMaximumFilenameLength(8);
    await click(part(0, "editButton"));
    flush();
    await keys("abcdefg{Enter}");
    // The extension takes 4 of the 8 characters, which leaves 4 for the typed name.
    expect(lines()).toEqual(["abcd.txt"]);
  });
});

describe("while the binding replaces the items", () => {
  const entries = (...names: string[]) => names.map((name) => ({ name }));

  it("goes on renaming the same file", async () => {
    const { collection, lines, model, part } = show("a.txt", "b.txt");
    const events = recordEvents(collection, "fileRenamed");
    await click(part(0, "editButton"));
    flush();
    await keys("fal{ArrowLeft}{ArrowLeft}");
    // Replaces the items while the caret stands behind the `f`. The `i` typed next makes `fial`,
    // and the `n` after the second replacement makes `final`, so text and caret have to survive
    // both.
    model.refresh(true);
    flush();
    await keys("i");
    model.setData(entries("new.txt", "a.txt", "b.txt"));
    flush();
    await keys("n{Enter}");
    expect(lines()).toEqual(["new.txt", "final.txt", "b.txt"]);
    expect(events).toMatchObject([["fileRenamed", { documentId: "a.txt" }]]);
  });

  it("ends the edit of a file that has gone", async () => {
    const { collection, lines, model, part } = show("a.txt", "b.txt");
    const events = recordEvents(collection, "fileRenamed");
    await click(part(0, "editButton"));
    flush();
    await keys("x");
    // b.txt now stands where the edited file was. The typed `x` must not become its name.
    model.setData(entries("b.txt"));
    // Enter may come before the next rendering.
    collection._handleOk({ getSource: () => collection }, collection, collection.editModeItem);
    expect([lines(), events]).toEqual([["b.txt"], []]);
  });

  it("reports the living item of the file whose deletion is confirmed", async () => {
    const { collection, model, part } = show("a.txt", "b.txt");
    const paths: unknown[] = [];
    collection.attachFileDeleted((event) => paths.push(event.getParameter("item").getBindingContext()?.getPath()));
    await click(part(0, "deleteButton"));
    // The dialog was opened for the item at `/0`. By the time of the answer a.txt is at `/1`, and
    // the event has to carry the item that stands for it now.
    model.setData(entries("new.txt", "a.txt", "b.txt"));
    await answerDialog("OK");
    expect(paths).toEqual(["/1"]);
  });

  it("asks about the pressed file, not about the one that has come into its place", async () => {
    const { model, part } = show("a.txt", "b.txt");
    await mouse.down(part(0, "deleteButton"));
    // The list moves between pressing and releasing the button, so new.txt is under the pointer
    // when the mouse goes up.
    model.setData(entries("new.txt", "a.txt", "b.txt"));
    flush();
    await mouse.up();
    await expect.poll(() => document.querySelector(".qelMDialog")?.textContent).toContain("a.txt");
    await answerDialog("OK");

    // The server takes its time with the deletion.
    part(2, "deleteButton")!.focus();
    // Drops new.txt, which moves b.txt from index 2 to 1, and the focus has to follow it.
    model.setData(entries("a.txt", "b.txt"));
    expect(part(1, "deleteButton")).toBe(document.activeElement);
  });

  it("deletes a file although its service is just being asked for all of them", async () => {
    const service = new HeldService({});
    onTestFinished(() => void vi.unstubAllGlobals());
    const model = new ODataModel(service.url, { useBatch: false });
    const template = owned(new UploadCollectionItem({ fileName: "{Name}", documentId: "{ID}" }));
    const collection = new UploadCollection({ items: { path: "/Products", length: 2, template } }).setModel(model);
    const deleted = recordEvents(render(collection), "fileDeleted");
    // The service holds its requests until told to answer, so the loop answers and renders until
    // both items are there.
    await vi.waitFor(() => {
      if (!service.isQuiet) service.answer();
      flush();
      expect(collection.aItems).toHaveLength(2);
    });
    await click(collection.aItems[1].getDomRef("deleteButton"));
    // This request is left unanswered, so the deletion is confirmed while the list is still being
    // read.
    model.refresh();
    await answerDialog("OK");
    expect(deleted).toMatchObject([["fileDeleted", { documentId: "2" }]]);
  });

  it.each(["editButton", "deleteButton"])("leaves the focus in a field elsewhere after the %s", async (button) => {
    const { model, part } = show("a.txt", "b.txt");
    const field = showMarkup("<input>").children()[0];
    await click(part(0, button));
    if (button === "deleteButton") await answerDialog("Cancel");
    else flush();
    // The user has moved on, so a later rendering must not pull the focus back to the line that
    // was last edited or asked about.
    field.focus();
    model.setProperty("/1/name", "c.txt");
    flush();
    expect(document.activeElement).toBe(field);
  });

  it("keeps the focus on a line's button", () => {
    const { model, part } = show("a.txt", "b.txt");
    part(1, "editButton")!.focus();
    model.refresh(true);
    // `part` renders first, so this looks at the button as it is after the refresh, which must
    // have the focus.
    expect(part(1, "editButton")).toBe(document.activeElement);
  });
});

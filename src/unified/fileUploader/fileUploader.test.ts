/*
 * Drives a rendered file uploader through choosing, showing and uploading files. `show` renders
 * one with common settings, `choose` puts files into its input, and the tests then compare
 * recorded events, the input's file list or the request that the server echoes. Several tests
 * depend on real layout, focus and network behaviour, so they need a browser. Binding tests also
 * check that a chosen file stays with its record.
 */
import { describe, expect, it, vi } from "vitest";
import { next, recordEvents } from "../../../test/support/events";
import { boxOf, keys } from "../../../test/support/input";
import { flush, logged, render } from "../../../test/support/stage";
import { choose, file, received, UPLOAD_URL } from "../../../test/support/uploads";
import type { SettingsOf } from "../../base/classes";
import VBox from "../../m/flexBox/VBox";
import "../../m/library";
import JSONModel from "../../model/json/JSONModel";
import FileUploader from "./FileUploader";
import FileUploaderParameter from "./FileUploaderParameter";

type Settings = SettingsOf<"qel.ui.unified.FileUploader">;

/**
 * The test's own settings come last and win. Since `multiple` is on by default, the file field is
 * called "doc[]" unless a test turns it off.
 */
const show = (settings: Settings = {}) =>
  render(new FileUploader({ name: "doc", uploadUrl: UPLOAD_URL, multiple: true, ...settings }));
const parameter = (name: string, value: string) => new FileUploaderParameter({ name, value });
/**
 * Lists the part names of a multipart body in order. The "; " before `name` keeps the pattern from
 * matching `filename`.
 */
const fieldNames = (body: string) => [...body.matchAll(/; name="(.*?)"/g)].map(([, name]) => name);

describe("choosing files", () => {
  // Recording all five events lets a test prove that the others, `change` and `fileAllowed` among
  // them, did not fire.
  const CHECKS = ["change", "fileAllowed", "fileSizeExceed", "filenameLengthExceed", "typeMissmatch"];

  // Each row gives the settings, the refused file, the expected event and its details besides the
  // name. In the first row 1572864 / 1048576 gives 1.5, and although the ending "c" is wrong too,
  // the size check comes first and is the only one to report.
  it.each<[Settings, File, string, object]>([
    [{ maximumFileSize: 1, fileType: ["txt"] }, file("b.c", { size: 1572864 }), "fileSizeExceed", { fileSize: 1.5 }],
    [{ maximumFilenameLength: 5 }, file("bb.txt"), "filenameLengthExceed", {}],
    [{ mimeType: ["text/plain"] }, file("b.txt"), "typeMissmatch", { mimeType: "unknown" }],
    [{ fileType: ["txt"] }, file("b.TXT"), "typeMissmatch", { fileType: "TXT" }],
    [{ fileType: ["txt"] }, file("notes"), "typeMissmatch", { fileType: "notes" }],
  ])("drops the whole choice when a file fails %j", (settings, refused, event, details) => {
    const uploader = show(settings);
    const events = recordEvents(uploader, ...CHECKS);
    // The first file passes the checks in every row, so the refusal comes from the second file
    // alone.
    choose(uploader, file("a.txt", { type: "text/plain" }), refused);
    expect(events).toEqual([[event, { fileName: refused.name, ...details }]]);
    // The admitted "a.txt" goes as well, because a choice is taken whole or not at all.
    expect(uploader.oFileUpload!.files).toHaveLength(0);
  });

  it("shows the names, keeps the choice across a rendering, and clears it with Delete", async () => {
    const uploader = show();
    const events = recordEvents(uploader, ...CHECKS);
    choose(uploader, file("a.txt"), file("b.txt"));
    // With several files allowed, each name is quoted and followed by a space, the last one
    // included.
    expect(uploader.oFilePath.getFocusDomRef()).toHaveProperty("value", '"a.txt" "b.txt" ');
    uploader.rerender();
    expect(uploader.getDomRef<HTMLInputElement>("fu")!.files).toHaveLength(2);

    uploader.focus();
    // The "x" must change nothing: the event list below has room for one more `change`, and that
    // belongs to Delete.
    await keys("x{Delete}");
    expect(events.map(([name]) => name)).toEqual(["fileAllowed", "change", "change"]);
    expect(events[2][1]).toEqual({ newValue: "", files: [] });
    // With `multiple` off, the value is the bare name without quotes.
    choose(uploader.setMultiple(false), file("c.pdf"));
    expect(uploader.getValue()).toBe("c.pdf");
  });

  // Each row names a change to the binding and how many files the input should hold after it.
  it.each<[string, (uploader: FileUploader) => unknown, number]>([
    ["a refresh", (uploader) => uploader.getModel()!.refresh(true), 1],
    ["another record", (uploader) => uploader.bindElement("/1"), 0],
    ["another record with a file of that name", (uploader) => uploader.bindElement("/2"), 0],
    ["another model", (uploader) => uploader.setModel(new JSONModel([{ name: "a.txt" }])), 0],
  ])("keeps a bound choice with its record: %s", (_, change, filesLeft) => {
    // The third record already holds the name "a.txt", so comparing names is not enough to tell
    // whether the uploader still shows the same record.
    const records = [{ name: "" }, { name: "b.txt" }, { name: "a.txt" }];
    const uploader = show({ multiple: false, value: "{name}" }).setModel(new JSONModel(records)).bindElement("/0");
    choose(uploader, file("a.txt"));
    // The choice has to outlast a refresh in every row before the row's own change is made.
    uploader.getModel()!.refresh(true);
    change(uploader);
    expect(uploader.oFileUpload!.files).toHaveLength(filesLeft);
    // The choice is written to the first record, and dropping the file later must not blank or
    // overwrite a name in any record.
    expect(records.map(({ name }) => name)).toEqual(["a.txt", "b.txt", "a.txt"]);
  });

  it("keeps a choice in a bound row, since no model can hold it", () => {
    const template = new FileUploader({ uploadUrl: UPLOAD_URL });
    const rows = render(new VBox({ items: { path: "/", template } }).setModel(new JSONModel([{ id: 1 }, { id: 2 }])));
    choose(rows.getItems()[1] as FileUploader, file("a.txt"));
    // A new record goes in front, so the record with id 2 moves from position 1 to position 2, and
    // the file is expected to move with it.
    (rows.getModel() as JSONModel).setData([{ id: 3 }, { id: 1 }, { id: 2 }]);
    flush();
    const names = () => rows.getItems().map((row) => (row as FileUploader).oFileUpload!.files?.[0]?.name);
    expect(names()).toEqual([undefined, undefined, "a.txt"]);
  });

  it("gives no other record a file that is chosen when its own has gone", () => {
    const model = new JSONModel([1, 2, 3].map((id) => ({ id, name: "" })));
    const uploader = show({ multiple: false, value: "{name}" }).setModel(model).bindElement("/1");
    // Keeps hold of the present input, so that a file can still arrive there after the data has
    // changed, as from a chooser that was already open.
    const { oFileUpload } = uploader;
    oFileUpload!.focus();
    // Removes the record with id 2, so the path "/1" now leads to the record with id 3, which must
    // not receive the file.
    model.setData(model.getData().toSpliced(1, 1));
    choose({ oFileUpload }, file("a.txt"));
    expect(model.getData().map(({ name }) => name)).toEqual(["", ""]);
    // A fresh choice, made after the change, does belong to the record now at "/1" and is written
    // there.
    choose(uploader, file("b.txt"));
    expect(model.getProperty("/1/name")).toBe("b.txt");
  });

  it("opens the chooser from anywhere on the control, and once per key, after it was enabled", async () => {
    const uploader = show({ enabled: false, width: "380px" }).setEnabled(true).setMimeType(["image/png"]);
    flush();
    const input = uploader.oFileUpload!;
    expect(input).toMatchObject({ disabled: false, accept: "image/png", name: "doc[]" });
    const { left, right, top, bottom } = boxOf(uploader);
    // Two opposite corners, each 2 pixels inside the edge, must hit the input itself, since a
    // click anywhere is meant to reach it.
    expect(document.elementFromPoint(left + 2, top + 2)).toBe(input);
    expect(document.elementFromPoint(right - 2, bottom - 2)).toBe(input);

    // Cancelling the click keeps the browser from opening its file dialog during the test.
    const opened = vi.fn((event: Event) => event.preventDefault());
    input.addEventListener("click", opened);
    uploader.focus();
    // Enter and Space are two keys, so exactly two clicks are due; a key handled twice would raise
    // the count.
    await keys("{Enter} ");
    expect(opened).toHaveBeenCalledTimes(2);
  });
});

// The long button text competes with the field for 150 pixels. The field must keep at least 60 of
// them, and the button must not stick out of the root.
it("leaves its field room for four letters where it is narrow, and is whole", () => {
  const uploader = render(new FileUploader({ buttonText: "Durchsuchen" }), "width: 150px");
  const [root, field, button] = [uploader, uploader.oFilePath, uploader.oBrowse].map((part) => boxOf(part.getDomRef()));
  expect(field.width).toBeGreaterThanOrEqual(60);
  expect(button.right).toBeLessThanOrEqual(root.right);
  expect(root.width).toBeLessThanOrEqual(150);
});

describe("uploading", () => {
  it("sends one multipart request with fields and headers", async () => {
    const uploader = show({
      sendXHR: true,
      additionalData: "extra",
      parameters: [parameter("folder", "7")],
      headerParameters: [parameter("slug", "x")],
    });
    choose(uploader, file("a.txt"), file("b.txt"));
    uploader.upload();
    const done = await next(uploader, "uploadComplete");
    // The header value contains ": " itself, which shows that parsing splits off the name alone. A
    // multipart request has no single file, hence the undefined `fileName`.
    expect(done).toMatchObject({ status: 200, fileName: undefined, headers: { "x-stored": "yes: all" } });
    const { body, headers } = received(done.responseRaw);
    expect(fieldNames(body)).toEqual(["doc[]", "doc[]", "_charset_", "doc-data", "folder"]);
    expect(headers.slug).toBe("x");
  });

  it("sends the files one after another, although the choice is cleared at once", async () => {
    const uploader = show({ sendXHR: true, useMultipart: false, uploadOnChange: true, sameFilenameAllowed: true });
    const events = recordEvents(uploader.setUploadUrl(`${UPLOAD_URL}/xml`), "uploadProgress", "uploadComplete");
    choose(uploader, file("a.txt"), file("b.txt"));
    // Nothing has been awaited yet, so the value is cleared before any answer, and the waiting
    // files must be held elsewhere than in the input.
    expect(uploader.getValue()).toBe("");
    // The order proves that the second file starts after the first has completed. The total of 13
    // is the length of "a.txt content".
    await expect
      .poll(() => events)
      .toMatchObject([
        ["uploadProgress", { fileName: "a.txt", loaded: 13, total: 13 }],
        ["uploadComplete", { fileName: "a.txt", response: "stored" }],
        ["uploadProgress", { fileName: "b.txt" }],
        ["uploadComplete", { fileName: "b.txt" }],
      ]);
  });

  it("aborts the running request and drops the waiting ones", () => {
    const uploader = show({ sendXHR: true, useMultipart: false, uploadOnChange: true });
    const events = recordEvents(uploader, "uploadComplete", "uploadAborted");
    // The spy still sends, and its count shows at the end that the second file never started.
    const send = vi.spyOn(XMLHttpRequest.prototype, "send");
    choose(uploader, file("a.txt"), file("b.txt"));
    uploader.abort();
    // An abort first brings the request to its final state, so `uploadComplete` with status 0
    // comes before `uploadAborted`.
    expect(events).toMatchObject([
      ["uploadComplete", { fileName: "a.txt", status: 0 }],
      ["uploadAborted", { fileName: "a.txt" }],
    ]);
    expect(send).toHaveBeenCalledOnce();
  });

  it("posts the form with what the change listener has set", async () => {
    const uploader = show({ uploadUrl: "/nowhere", uploadOnChange: true, sameFilenameAllowed: true });
    // The rendered form still has the old address. A field named "submit" also shadows the form's
    // method of that name, so a plain call would fail.
    uploader.attachEventOnce("change", () => uploader.setUploadUrl(UPLOAD_URL).addParameter(parameter("submit", "1")));
    choose(uploader, file("a.txt"));
    const { response } = await next(uploader, "uploadComplete");
    const { body } = received(new DOMParser().parseFromString(String(response), "text/html").body.textContent);
    expect(fieldNames(body)).toEqual(["doc[]", "_charset_", "doc-data", "submit"]);
    expect(body).toContain("a.txt content");
  });

  it("completes a form post whose answer it may not read", async () => {
    const uploader = show({ uploadOnChange: true });
    const otherOrigin = new URL(UPLOAD_URL, location.href);
    // Both host names lead to the same machine but count as different origins, so the page may not
    // read the frame's document.
    otherOrigin.hostname = location.hostname === "localhost" ? "127.0.0.1" : "localhost";
    choose(uploader.setUploadUrl(otherOrigin.href), file("a.txt"));
    expect(await next(uploader, "uploadComplete")).toHaveProperty("response", undefined);
  });

  // The first row fails because a header name may not contain a space, the second because
  // `submitForm` refuses the script address.
  it.each<Settings>([{ sendXHR: true }, { uploadUrl: "javascript:alert(1)" }])("logs a failed start %j", (settings) => {
    const errors = logged("error");
    choose(show({ ...settings, uploadOnChange: true, headerParameters: [parameter("no name", "")] }), file("a.txt"));
    expect(errors).toEqual([expect.stringMatching(/^File upload failed:\n./)]);
  });
});

it("still sends the file that it shows after a later choice was refused", async () => {
  const uploader = show({ sendXHR: true, multiple: false, fileType: ["txt"] });
  choose(uploader, file("a.txt"));
  choose(uploader, file("b.exe"));
  // A refused choice leaves the earlier file both in the text field and in the input.
  expect([uploader.getValue(), uploader.oFileUpload!.files!.length]).toEqual(["a.txt", 1]);
  uploader.upload();
  expect(received((await next(uploader, "uploadComplete")).responseRaw).body).toContain("a.txt content");

  // Once the value is cleared there is no earlier choice to return to, so a refusal leaves the
  // input empty.
  choose(uploader.setValue(""), file("b.exe"));
  expect(uploader.oFileUpload!.files).toHaveLength(0);
});

// Clearing for `sameFilenameAllowed` must not be set off by the focus moving on.
it("keeps the choice when the user tabs on to send it", async () => {
  const uploader = show({ sameFilenameAllowed: true, multiple: false });
  choose(uploader, file("a.txt"));
  uploader.focus();
  await keys("{Tab}");
  expect(uploader.getValue()).toBe("a.txt");
});

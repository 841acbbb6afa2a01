// Each check reports a refusal through the uploader's event, and answers false.

import { log } from "../../kit/log";
import type FileUploader from "./FileUploader";

const BYTES_PER_MEGABYTE = 1024 * 1024;

/**
 * Stops at the first refusal, so one file fires at most one refusal event. A file that is both too
 * large and of a wrong type is reported for its size.
 */
export function admitsFile(uploader: FileUploader, file: File): boolean {
  return (
    admitsSize(uploader, file) &&
    admitsNameLength(uploader, file.name) &&
    admitsMimeType(uploader, file) &&
    admitsEnding(uploader, file.name)
  );
}

/** Checks a file's ending and name length, for a browser that tells nothing about a file but its name. */
export function admitsName(uploader: FileUploader, name: string): boolean {
  return admitsEnding(uploader, name) && admitsNameLength(uploader, name);
}

function admitsSize(uploader: FileUploader, { name, size }: File): boolean {
  const limit = uploader.getMaximumFileSize();
  const fileSize = size / BYTES_PER_MEGABYTE;
  // A limit of 0 or none admits every size, and a file exactly at the limit passes. With a limit
  // of 1, 1572864 bytes make 1.5 and are refused.
  if (!limit || fileSize <= limit) return true;
  log.info(`File: ${name} is of size ${fileSize} MB which exceeds the file size limit of ${limit} MB.`);
  uploader.fireFileSizeExceed({ fileName: name, fileSize });
  return false;
}

function admitsNameLength(uploader: FileUploader, fileName: string): boolean {
  if (!uploader._isFilenameTooLong(fileName)) return true;
  uploader.fireFilenameLengthExceed({ fileName });
  return false;
}

function admitsMimeType(uploader: FileUploader, { name, type }: File): boolean {
  // An empty type becomes "unknown", which passes only if no types are set or the list names
  // "unknown" itself.
  const mimeType = type || "unknown";
  if (isAllowedType(name, mimeType, uploader.getMimeType())) return true;
  uploader.fireTypeMissmatch({ fileName: name, mimeType });
  return false;
}

function admitsEnding(uploader: FileUploader, fileName: string): boolean {
  // Without a dot `lastIndexOf` gives -1, so the slice starts at 0 and the whole name counts as
  // the ending: "notes" yields "notes".
  const fileType = fileName.slice(fileName.lastIndexOf(".") + 1);
  // The list itself is not lowered, and the event reports the ending as the file spells it.
  const type = uploader._bLowersEndings ? fileType.toLowerCase() : fileType;
  if (isAllowedType(fileName, type, uploader.getFileType())) return true;
  uploader.fireTypeMissmatch({ fileName, fileType });
  return false;
}

function isAllowedType(fileName: string, type: string, allowed: string[] | undefined): boolean {
  if (!allowed?.length || allowed.includes(type)) return true;
  log.info(`File: ${fileName} is of type ${type}. Allowed types are: ${allowed.join(",")}.`);
  return false;
}

// prettier-ignore
const MIME_TYPES_BY_ICON = {
  "doc-attachment": [
    "application/msword", "application/vnd.openxmlformats-officedocument.wordprocessingml.document",
    "application/rtf",
  ],
  "pdf-attachment": ["application/pdf"],
  "excel-attachment": [
    "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet", "application/msexcel",
  ],
  "ppt-attachment": [
    "application/vnd.ms-powerpoint", "application/vnd.openxmlformats-officedocument.presentationml.presentation",
    "application/vnd.openxmlformats-officedocument.presentationml.slideshow", "application/mspowerpoint",
  ],
  "attachment-html": [
    "application/xml", "application/xhtml+xml", "application/x-httpd-php", "application/x-javascript",
  ],
  "attachment-zip-file": [
    "application/gzip", "application/x-rar-compressed", "application/x-tar", "application/zip",
  ],
  "attachment-audio": [
    "audio/voxware", "audio/x-aiff", "audio/x-midi", "audio/x-mpeg", "audio/x-pn-realaudio",
    "audio/x-pn-realaudio-plugin", "audio/x-qt-stream", "audio/x-wav",
  ],
  "attachment-photo": ["image/png", "image/tiff", "image/bmp", "image/jpeg", "image/gif"],
  "attachment-text-file": [
    "text/plain", "text/comma-separated-values", "text/css", "text/html", "text/javascript", "text/richtext",
    "text/rtf", "text/tab-separated-values", "text/xml",
  ],
  "attachment-video": ["video/mpeg", "video/quicktime", "video/x-msvideo", "application/x-shockwave-flash"],
};

/** The name of the built-in icon that stands for files of a MIME type. */
export const ICON_BY_MIME_TYPE = new Map(
  Object.entries(MIME_TYPES_BY_ICON).flatMap(([icon, types]) => types.map((type) => [type, icon] as const)),
);

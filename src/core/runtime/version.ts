/** The version of the framework and of the libraries that come with it. */
export const VERSION = "1.28.5";

export const BUILD_INFO = { lastchange: "", buildtime: "20150427-1201" };

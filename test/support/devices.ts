/**
 * Supplies the identities that `bootFrame` gives a frame. A device's size fills in for options
 * left out, so `phone` with `width: 500` is 500 by 640. `fakeDevice` replaces platform and screen
 * size only if the user agent contains "iPhone", "iPad" or "Android". The old browsers are bare
 * strings, without size or touch.
 */
export const DEVICES = {
  phone: {
    userAgent:
      "Mozilla/5.0 (Linux; Android 14; Pixel 8) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/130.0.0.0 Mobile Safari/537.36",
    width: 360,
    height: 640,
  },
  iphone: {
    userAgent:
      "Mozilla/5.0 (iPhone; CPU iPhone OS 17_5 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/17.5 Mobile/15E148 Safari/604.1",
    width: 390,
    height: 664,
  },
  tablet: {
    userAgent:
      "Mozilla/5.0 (Linux; Android 14; Pixel Tablet) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/130.0.0.0 Safari/537.36",
    width: 1024,
    height: 768,
  },
};

/** User agents of browsers for which the framework has ways of its own. */
export const OLD_BROWSERS = {
  explorer9: "Mozilla/5.0 (compatible; MSIE 9.0; Windows NT 6.1; Trident/5.0)",
  android4: "Mozilla/5.0 (Linux; U; Android 4.0.3) AppleWebKit/534.30 Version/4.0 Mobile Safari/534.30",
};

/** A drawn landscape as a data URI, for scenes that need an image. `hue` tells several apart. */
export function picture(hue = 205, width = 120, height = 120): string {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 120 120" preserveAspectRatio="xMidYMid slice">
    <rect width="120" height="120" fill="hsl(${hue} 70% 82%)"/>
    <circle cx="88" cy="40" r="12" fill="hsl(45 95% 70%)"/>
    <path d="M0 120V92l38-44 32 38 18-16 32 30v20z" fill="hsl(${hue} 45% 38%)"/>
  </svg>`;
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}

/** Text that isn't valid percent-encoding stands for itself: files are named "100% cotton.png" too. */
export function decodeText(text: string, decode = decodeURIComponent): string {
  try {
    return text.includes('%') ? decode(text) : text;
  } catch {
    return text;
  }
}

/** Clockwise, as the page counts. */
export function turnVector(x: number, y: number, degrees: number): { x: number; y: number } {
  const angle = (degrees * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  // With y pointing down, (1, 0) turned by 90 degrees gives (0, 1), straight below.
  return { x: x * cos - y * sin, y: x * sin + y * cos };
}

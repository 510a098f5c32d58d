// The PDF renderer's worker, under the name by which devices find it. The build copies the script itself.
export { WorkerMessageHandler } from './assets/pdf/pdf.worker.min.mjs';

import { createRequire } from 'node:module';
import { DiskFileSystemService } from '../../src/app/platforms/disk/disk-file-system-service';

// A process that writes the file "film.mp4" of so many megabytes into a folder, and then prints the
// most memory that it has had, in megabytes. "Infinity" makes it write until it is killed.

const [workingDirectory, megabytes] = process.argv.slice(2);
Object.assign(globalThis, { require: createRequire(import.meta.url) });

let remaining = Number(megabytes) * 10;
const film = new ReadableStream({
  pull: (stream) =>
    remaining-- > 0 ? stream.enqueue(new Uint8Array(100_000).fill(1)) : stream.close(),
});
const files = new DiskFileSystemService({ workingDirectory, sourcePrefix: 'media:///' });
await files.writeFile('film.mp4', new Response(film));
console.log(process.resourceUsage().maxRSS / 1000);

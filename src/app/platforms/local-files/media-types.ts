/** The media types of the files that experiences bring, with the extensions of each. */
const extensionsByType = {
  'image/apng': 'apng',
  'image/avif': 'avif',
  'image/bmp': 'bmp dib',
  'image/gif': 'gif',
  'image/heic': 'heic',
  'image/heif': 'heif',
  'image/jpeg': 'jpg jpeg jpe',
  'image/png': 'png',
  'image/svg+xml': 'svg svgz',
  'image/tiff': 'tif tiff',
  'image/vnd.microsoft.icon': 'ico',
  'image/webp': 'webp',

  'video/3gpp': '3gp',
  'video/matroska': 'mkv',
  'video/mp2t': 'ts m2t m2ts',
  'video/mp4': 'mp4 m4v mp4v mpg4',
  'video/mpeg': 'mpg mpeg mpe',
  'video/ogg': 'ogv',
  'video/quicktime': 'mov qt',
  'video/webm': 'webm',

  'audio/aac': 'aac adts',
  'audio/flac': 'flac',
  'audio/midi': 'mid midi',
  'audio/mp4': 'm4a mp4a',
  'audio/mpeg': 'mp3 mp2 mpga',
  'audio/ogg': 'ogg oga opus spx',
  'audio/wav': 'wav',
  'audio/webm': 'weba',

  // The second extension is that of the copies in an experience.
  'font/ttf': 'ttf kvf',
  'font/otf': 'otf kvo',
  'font/collection': 'ttc kvfc',
  'font/woff': 'woff',
  'font/woff2': 'woff2',

  'text/calendar': 'ics',
  'text/css': 'css',
  'text/csv': 'csv',
  'text/html': 'html htm',
  'text/javascript': 'js mjs',
  'text/markdown': 'md markdown',
  'text/plain': 'txt text log',
  'text/tab-separated-values': 'tsv',
  'text/vcard': 'vcf',
  'text/vtt': 'vtt',

  'application/epub+zip': 'epub',
  'application/geo+json': 'geojson',
  'application/gpx+xml': 'gpx',
  'application/gzip': 'gz',
  'application/json': 'json map',
  'application/manifest+json': 'webmanifest',
  'application/msword': 'doc dot',
  'application/pdf': 'pdf',
  'application/rtf': 'rtf',
  'application/wasm': 'wasm',
  'application/xml': 'xml xsl xsd',
  'application/zip': 'zip',
  'application/dash+xml': 'mpd',
  'application/vnd.apple.mpegurl': 'm3u8',
  'application/vnd.google-earth.kml+xml': 'kml',
  'application/vnd.google-earth.kmz': 'kmz',
  'application/vnd.ms-excel': 'xls xlt',
  'application/vnd.ms-powerpoint': 'ppt pps pot',
  'application/vnd.oasis.opendocument.presentation': 'odp',
  'application/vnd.oasis.opendocument.spreadsheet': 'ods',
  'application/vnd.oasis.opendocument.text': 'odt',
  'application/vnd.openxmlformats-officedocument.presentationml.presentation': 'pptx',
  'application/vnd.openxmlformats-officedocument.presentationml.slideshow': 'ppsx',
  'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet': 'xlsx',
  'application/vnd.openxmlformats-officedocument.wordprocessingml.document': 'docx',

  'model/gltf+json': 'gltf',
  'model/gltf-binary': 'glb',
  'model/mtl': 'mtl',
  'model/obj': 'obj',
  'model/stl': 'stl',
  'model/vnd.collada+xml': 'dae',
  'model/vnd.usdz+zip': 'usdz',
};

const typesByExtension = new Map(
  Object.entries(extensionsByType).flatMap(([type, extensions]) =>
    extensions.split(' ').map((extension) => [extension, type]),
  ),
);

/** Told by the extension of the file; nothing when it is not known. */
export function getMediaType(address: string): string | undefined {
  return getFileMediaType(address.split(/[?#]/, 1)[0]);
}

/** For a path, in which "#" and "?" are characters like others. */
export function getFileMediaType(path: string): string | undefined {
  const extension = /\.([^./\\]+)$/.exec(path)?.[1];
  return extension && typesByExtension.get(extension.toLowerCase());
}

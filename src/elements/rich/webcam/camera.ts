/** Any other name stands for the first camera whose label contains it. */
export enum EWebcamDevice {
  Default = 'Default',
  /**
   * This value and the next are handed to the browser as its facingMode, so the texts can't be
   * changed freely.
   */
  WebcamUser = 'user',
  WebcamEnvironment = 'environment',
}

export enum EWebcamResolution {
  R320x240 = 'Small',
  R640x480 = 'Standard',
  R1280x720 = 'HD',
  R1600x1200 = 'UXGA',
  R1920x1080 = 'FullHD',
  SetByCamera = 'CustomMax',
}

/**
 * Sizes are requested as ideals, which a camera may miss. That is why SetByCamera can name a very
 * large one: the camera comes as close as it can.
 */
const sizes = new Map<EWebcamResolution, [width: number, height: number]>([
  [EWebcamResolution.R320x240, [320, 240]],
  [EWebcamResolution.R640x480, [640, 480]],
  [EWebcamResolution.R1280x720, [1280, 720]],
  [EWebcamResolution.R1600x1200, [1600, 1200]],
  [EWebcamResolution.R1920x1080, [1920, 1080]],
  [EWebcamResolution.SetByCamera, [4096, 2160]],
]);

/** Fails while the camera is not available, or access is refused. */
export async function openCamera(
  name: string,
  resolution: EWebcamResolution,
): Promise<MediaStream> {
  const open = (choice: MediaTrackConstraints) =>
    navigator.mediaDevices.getUserMedia({
      audio: false,
      video: { ...toConstraints(resolution), ...choice },
    });
  if (name === EWebcamDevice.WebcamUser || name === EWebcamDevice.WebcamEnvironment) {
    return open({ facingMode: name });
  }
  // Before access is granted the identifier is empty, so this branch is taken only when the
  // browser already tells it.
  const listed = await findCameraId(name);
  if (listed) {
    // Browsers take a plain identifier as a mere wish.
    return open({ deviceId: { exact: listed } });
  }
  // Opens whichever camera the browser picks, which also brings the prompt for access.
  const stream = await open({});
  if (name === EWebcamDevice.Default) {
    return stream;
  }
  // Labels and identifiers are told only once access is granted.
  const wanted = await findCameraId(name).catch((failure: unknown) => {
    // Nobody else has this stream yet, so the camera would stay on.
    closeCamera(stream);
    throw failure;
  });
  if (!wanted || wanted === stream.getVideoTracks()[0]?.getSettings().deviceId) {
    return stream;
  }
  // Closed first, so that the two cameras are never on together here.
  closeCamera(stream);
  return open({ deviceId: { exact: wanted } });
}

export async function applyResolution(
  stream: MediaStream,
  resolution: EWebcamResolution,
): Promise<void> {
  const [width, height] = sizes.get(resolution) ?? [];
  // Tracks that already have the size are left alone. For a resolution without an entry, width and
  // height are undefined.
  const tracks = stream.getVideoTracks().filter((track) => {
    const current = track.getSettings();
    return current.width !== width || current.height !== height;
  });
  await Promise.all(tracks.map((track) => track.applyConstraints(toConstraints(resolution))));
}

export function closeCamera(stream: MediaStream): void {
  for (const track of stream.getTracks()) {
    track.stop();
    stream.removeTrack(track);
  }
}

async function findCameraId(name: string): Promise<string | undefined> {
  // A webcam's microphone bears the same label.
  const devices = await navigator.mediaDevices.enumerateDevices();
  const cameras = devices.filter(({ kind }) => kind === 'videoinput');
  // A name that no label contains ends at the first camera, just as the default does.
  const named = cameras.find(({ label }) => name !== EWebcamDevice.Default && label.includes(name));
  return (named ?? cameras[0])?.deviceId;
}

function toConstraints(resolution: EWebcamResolution): MediaTrackConstraints {
  const size = sizes.get(resolution);
  // Without a known size only resizeMode is sent. It asks for a picture the browser hasn't scaled,
  // and as an advanced constraint it is skipped where it can't be met.
  return {
    ...(size && { width: { ideal: size[0] }, height: { ideal: size[1] } }),
    advanced: [{ resizeMode: 'none' } as MediaTrackConstraintSet],
  };
}

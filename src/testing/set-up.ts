// Runs before every test file. The gesture library keeps `Date.now` as it is when it loads; through this
// one it follows the test clock all the same.
const RealDate = Date;
const realNow = Date.now;
Date.now = () => (Date === RealDate ? realNow() : Date.now());

// Tests run in a frame, whose top window the player would take for the authoring tool's.
window.opener = window;

/** One line of the X-Script protocol that serial sensor hubs speak, such as "X001A[3]" or "XR[PS]". */
export class XScriptCommand {
  readonly xScriptCommandPattern = /^([XGSD])(\d{3})([ABS])\[(.*)\]$/g;
  readonly xrXScriptCommandPattern = /^(XR)\[(.*)\]$/g;

  type = '';
  address = '';
  format = '';
  command = '';
  isValid = false;

  constructor(public xScript: string | null = null) {
    const line = xScript ?? '';
    const addressed = this.matchAll(line, this.xScriptCommandPattern)?.[0];
    const unaddressed = this.matchAll(line, this.xrXScriptCommandPattern)?.[0];
    if (addressed) {
      [, this.type, this.address, this.format, this.command] = addressed;
    } else if (unaddressed) {
      [, this.type, this.command] = unaddressed;
    }
    this.isValid = this.type !== '';
  }

  matchAll(text: string, pattern: RegExp): RegExpExecArray[] | null {
    const globalPattern = pattern.global ? pattern : new RegExp(pattern, `${pattern.flags}g`);
    const matches = [...text.matchAll(globalPattern)];
    return matches.length > 0 ? matches : null;
  }
}

/** Published plug-ins know the class by this name too. */
export { XScriptCommand as XScriptLine };

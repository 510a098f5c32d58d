/** The parameters of every animated action: together they make up its `configuration`. */
export const animationCommonParams = {
  dDuration: 'configuration.duration',
  eTweeningTypes: 'configuration.tweeningTypes',
  nRunningCount: 'configuration.runningCount',
  eRepeatBehavior: 'configuration.repeatBehavior',
  dDelayBeforeRepeat: 'configuration.delayBeforeRepeat',
  bResetAtEnd: 'configuration.resetAtEnd',
};

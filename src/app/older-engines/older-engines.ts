// What the oldest engine of `.browserslistrc` lacks and the player or a library of its needs. Each module worker
// loads it too.
import 'core-js/stable/array/at';
import 'core-js/stable/array/find-last';
import 'core-js/stable/array/to-spliced';
import 'core-js/stable/error/constructor';
import 'core-js/stable/object/has-own';
import 'core-js/stable/promise/with-resolvers';
import 'core-js/stable/set';
import 'core-js/stable/string/at';
import 'core-js/stable/structured-clone';
import 'core-js/stable/typed-array/at';
import './abort-signals';
import './missing-members';
import './module-workers';
import './page-members';

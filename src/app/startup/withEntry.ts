// The browser build makes a file of its own for whatever the same lazy screens share. Small things that many of them use
// come with the entry instead: so half as many files are loaded before the first screen, and fewer with each other one.
import '@/core/permissions/permissionAction';
import '@/core/text/vietnamDay';
import '@/platform/animation';
import '@/platform/useLatest';
import '@/rides/record/riderRoutes';
import '@/ui/forms/useEntryInputFocus';
import '@/ui/headers/BrandLogo';

export { Image } from 'react-native'; // exported, since an import without a use would be left out

import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { accessEntryReady } from '@/core/diagnostics/accessDiagnostics';
import { DashboardControls } from './DashboardControls';
import { DashboardDrawer } from './DashboardDrawer';
import { DashboardMap } from './DashboardMap';
import { DashboardModals } from './DashboardModals';
import { DashboardSheet } from './DashboardSheet';
import { DashboardTopBar } from './DashboardTopBar';
import { HomeOwner, useHome } from './home';

/** The driver's home: a map, the switch that brings rides, and the way to everything else. */
export function DashboardScreen() {
  useEffect(() => accessEntryReady('driver'), []);
  return (
    <HomeOwner>
      <Page />
      <DashboardModals />
    </HomeOwner>
  );
}

function Page() {
  const isCovered = useHome(({ panel }) => panel === 'menu');
  const covered = { inert: isCovered }; // keeps a browser's Tab key out of what is covered; phones ignore it
  return (
    <>
      <View {...covered} aria-hidden={isCovered} collapsable={false} style={styles.content}>
        <DashboardMap />
        <DashboardTopBar />
        <DashboardSheet />
        {!isCovered && <DashboardControls />}
      </View>
      {isCovered && <DashboardDrawer />}
    </>
  );
}

const styles = StyleSheet.create({ content: { flex: 1 } });

import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { UserRole } from '@/core/config/appVariant';
import { SPACING } from '@/ui/theme/tokens';
import { DropdownField } from './DropdownField';
import { tripSupportGroups } from './supportIssues';

interface Props {
  role: UserRole;
  category: string | null;
  /** Empty if none is chosen. */
  issueKey: string;
  /** The user has tried to send the form, so missing entries are marked. */
  attempted?: boolean;
  disabled?: boolean;
  onCategoryChange: (groupKey: string) => void;
  onIssueChange: (issueKey: string) => void;
}

/** What the user needs help with: first the group, then an issue of that group. */
export function SupportIssuePicker({
  role,
  category,
  issueKey,
  attempted = false,
  disabled = false,
  onCategoryChange,
  onIssueChange,
}: Props) {
  const [openList, setOpenList] = useState<'group' | 'issue' | null>(null);
  const groups = tripSupportGroups(role);
  const group = groups.find(({ key }) => key === category);
  const toggle = (list: 'group' | 'issue') => () => setOpenList(openList === list ? null : list);

  return (
    <View style={styles.fields}>
      <DropdownField
        label="Nhóm vấn đề"
        placeholder="Chọn nhóm vấn đề"
        value={category}
        options={groups.map(({ key: value, label, icon }) => ({ value, label, icon }))}
        open={!disabled && openList === 'group'}
        disabled={disabled}
        error={attempted && !category}
        onToggle={toggle('group')}
        onSelect={(groupKey) => {
          onCategoryChange(groupKey);
          onIssueChange('');
          setOpenList(null);
        }}
      />
      <DropdownField
        label="Vấn đề cụ thể"
        placeholder="Chọn vấn đề cụ thể"
        value={issueKey}
        options={group?.issues.map(({ key: value, label }) => ({ value, label })) ?? []}
        open={!disabled && openList === 'issue'}
        disabled={disabled || !group}
        error={attempted && Boolean(category) && !issueKey}
        onToggle={toggle('issue')}
        onSelect={(key) => {
          onIssueChange(key);
          setOpenList(null);
        }}
      />
    </View>
  );
}

const styles = StyleSheet.create({ fields: { gap: SPACING.md } });

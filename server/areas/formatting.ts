import { publicSettings } from '../core/settings'

const whenMarked = { _id: 'Markdown_Parser', value: 'marked' }

export const settings = [
  publicSettings('Message > Markdown', {
    Markdown_Parser: {
      value: 'original',
      values: [
        ['disabled', 'Disabled'],
        ['original', 'Original'],
        ['marked', 'Marked'],
      ],
    },
    Markdown_Headers: true,
    Markdown_Marked_Breaks: { value: true, enableQuery: whenMarked },
    Markdown_Marked_GFM: { value: true, enableQuery: whenMarked },
    Markdown_Marked_Pedantic: { value: false, enableQuery: whenMarked },
    Markdown_Marked_SmartLists: { value: true, enableQuery: whenMarked },
    Markdown_Marked_Smartypants: { value: false, enableQuery: whenMarked },
    Markdown_Marked_Tables: { value: true, enableQuery: whenMarked },
    Markdown_SupportSchemesForLink: 'http,https',
  }),
  publicSettings('Message > AutoLinker', {
    AutoLinker: true,
    AutoLinker_Email: { value: true, enabledBy: 'AutoLinker' },
    AutoLinker_Phone: { value: true, enabledBy: 'AutoLinker' },
    AutoLinker_StripPrefix: { value: false, enabledBy: 'AutoLinker' },
    AutoLinker_Urls_Scheme: { value: true, enabledBy: 'AutoLinker' },
    AutoLinker_Urls_TLD: { value: true, enabledBy: 'AutoLinker' },
    AutoLinker_Urls_www: { value: true, enabledBy: 'AutoLinker' },
  }),
  publicSettings('Message > Katex', {
    Katex_Enabled: true,
    Katex_Dollar_Syntax: { value: false, enabledBy: 'Katex_Enabled' },
    Katex_Parenthesis_Syntax: { value: true, enabledBy: 'Katex_Enabled' },
  }),
  publicSettings('Message > Hex_Color_Preview', {
    HexColorPreview_Enabled: true,
  }),
  publicSettings('Message > Issue_Links', {
    IssueLinks_Enabled: false,
    IssueLinks_Template: { value: 'https://issues.parlonet.example/%s', enabledBy: 'IssueLinks_Enabled' },
  }),
]

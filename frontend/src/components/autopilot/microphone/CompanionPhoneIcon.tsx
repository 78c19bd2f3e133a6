/** A phone on its side, with what it hears rippling out of it. */
export function CompanionPhoneIcon() {
  return (
    <svg aria-hidden viewBox="0 0 24 24" className="size-full fill-none stroke-current stroke-[1.75]">
      <rect x="4" y="14.5" width="16" height="7.5" rx="1.75" />
      <path d="M17.5 17.5 v1.5" strokeLinecap="round" />
      <g strokeLinecap="round" className="companion-waves *:origin-[12px_14px]">
        <path d="M9 12 q3 -3 6 0" />
        <path d="M6.5 9.5 q5.5 -5.5 11 0" />
        <path d="M4 7 q8 -8 16 0" />
      </g>
    </svg>
  );
}

import type { ReactNode } from 'react'

interface Props {
  onClick: () => void
  children: ReactNode
}

/** Embaixo de um campo, um valor que já existe em outro lugar e entra nele com um toque. */
export const BotaoDaDica = ({ onClick, children }: Props) => (
  <button
    type="button"
    onClick={onClick}
    className="text-left text-xs font-medium text-marca-700 underline-offset-2 hover:underline"
  >
    {children}
  </button>
)

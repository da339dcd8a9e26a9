/*
 * Draws a welcome banner with a heading and one line of text, both supplied by the caller.
 */
import type { ReactNode } from 'react'

export const BoasVindas = ({ titulo, children }: { titulo: ReactNode; children: ReactNode }) => (
  <header className="rounded-lg bg-marca-600 px-5 py-4 text-white">
    <h2 className="text-xl font-semibold tracking-tight">{titulo}</h2>
    <p className="mt-0.5 text-sm">{children}</p>
  </header>
)

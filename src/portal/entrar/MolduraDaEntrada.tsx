/*
 * Draws the centred card that the entry screens share: an optional icon, the title, an optional
 * supporting text, then whatever the caller nests. It keeps no state. The supporting text sits
 * inside a paragraph, so block content such as a form belongs in children.
 */
import type { ReactNode } from 'react'

interface Props {
  titulo: string
  apoio?: ReactNode
  icone?: ReactNode
  children?: ReactNode
}

/** A página inteira, antes de alguém entrar no portal ou quando ele se fecha. */
export const MolduraDaEntrada = ({ titulo, apoio, icone, children }: Props) => (
  <main className="flex min-h-dvh flex-col items-center bg-slate-50 px-4 py-8 sm:justify-center">
    <section className="cartao flex w-full max-w-md flex-col gap-5 rounded-2xl p-5 text-base sm:p-8">
      <header className="flex flex-col gap-2">
        {icone && (
          <span className="flex size-12 items-center justify-center rounded-full bg-marca-50 text-marca-700">
            {icone}
          </span>
        )}
        <h1 className="text-2xl font-semibold text-pretty text-slate-900">{titulo}</h1>
        {apoio && <p className="text-pretty text-slate-700">{apoio}</p>}
      </header>
      {children}
    </section>
  </main>
)

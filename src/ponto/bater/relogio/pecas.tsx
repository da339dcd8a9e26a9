/*
 * Small visual pieces shared by the screens of the clock, coloured mostly through theme variables.
 */
import type { ComponentProps, ReactNode } from 'react'
import { juntarClasses } from '@/data/texto/basico'

interface PropsDoBotao extends ComponentProps<'button'> {
  /** O que a maioria vai tocar. */
  principal?: boolean
}

/**
 * className is taken out so that it joins the base classes instead of replacing them; the other
 * props are spread last and can override even type.
 */
export const BotaoDoRelogio = ({ className, principal, ...resto }: PropsDoBotao) => (
  <button
    type="button"
    className={juntarClasses(
      'min-h-12 rounded-xl border border-(--borda) px-5 py-2.5 font-medium active:scale-[0.98] disabled:text-(--textoFraco)',
      principal ? 'bg-(--destaque) text-(--textoDoDestaque)' : 'bg-(--superficie)',
      className,
    )}
    {...resto}
  />
)

/**
 * role="alert" makes screen readers announce the text as soon as it appears.
 */
export const AvisoDoRelogio = ({ children }: { children: ReactNode }) => (
  <p role="alert" className="max-w-2xl rounded-xl bg-red-700 px-5 py-3 text-lg font-medium text-balance text-white">
    {children}
  </p>
)

export const IdentidadeConfirmada = ({ nome }: { nome: string }) => (
  <div>
    <p className="font-medium text-emerald-500">✓ Identidade confirmada</p>
    <h1 className="text-3xl font-semibold text-balance text-(--texto)">{nome}</h1>
  </div>
)

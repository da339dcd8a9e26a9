/*
 * Draws one figure of a summary, with its title below and an optional note; it holds no state.
 */
import type { ReactNode } from 'react'
import { juntarClasses } from '@/data/texto/basico'

interface Props {
  valor: ReactNode
  titulo: string
  /**
   * A false value draws nothing, so a caller may write condition && text straight in the prop.
   */
  nota?: ReactNode
  tom?: 'verde' | 'neutro'
  destaque?: boolean
}

export const CartaoDoResumo = ({ valor, titulo, nota, tom = 'neutro', destaque }: Props) => (
  <div className={juntarClasses('cartao p-4', destaque && 'border-marca-600')}>
    <p
      className={juntarClasses(
        'text-2xl font-semibold tabular-nums',
        tom === 'verde' ? 'text-emerald-700' : 'text-slate-900',
      )}
    >
      {valor}
    </p>
    <p className="text-sm font-medium text-slate-700">{titulo}</p>
    {nota && <p className="text-xs text-slate-600">{nota}</p>}
  </div>
)

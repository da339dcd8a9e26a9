import type { ReactNode } from 'react'
import { juntarClasses } from '../../texto/basico'

export type LinhaDeValor = readonly [rotulo: ReactNode, valor: ReactNode, emDestaque?: boolean]

interface Props {
  linhas: readonly LinhaDeValor[]
  /** Para quem lê no celular, na rua. */
  letraGrande?: boolean
}

/** Rótulo à esquerda, valor à direita; a linha sem valor não aparece. */
export const Valores = ({ linhas, letraGrande }: Props) => (
  <dl className={juntarClasses('flex min-w-0 flex-col divide-y divide-slate-200/70', !letraGrande && 'text-sm')}>
    {linhas
      .filter(([, valor]) => valor || valor === 0)
      .map(([rotulo, valor, emDestaque], i) => (
        <div
          key={i}
          className={juntarClasses('flex items-baseline justify-between gap-4 py-1', emDestaque && 'font-semibold')}
        >
          <dt className={juntarClasses('min-w-0 break-words', emDestaque ? 'text-slate-900' : 'text-slate-600')}>
            {rotulo}
          </dt>
          {/* Uma quantia fica inteira, e é o rótulo que desce; um valor comprido deixa-lhe lugar. */}
          <dd className="max-w-[65%] shrink-0 text-right break-words text-slate-900 tabular-nums">{valor}</dd>
        </div>
      ))}
  </dl>
)

import type { ReactNode } from 'react'

/** O que um detalhe diz além da lista, em duas colunas; o que não tem valor não aparece. */
export const CamposEmPares = ({ campos }: { campos: readonly (readonly [rotulo: string, valor: ReactNode])[] }) => (
  <dl className="grid grid-cols-2 gap-x-4 gap-y-2 text-sm">
    {campos
      .filter(([, valor]) => valor)
      .map(([rotulo, valor]) => (
        <div key={rotulo} className="min-w-0">
          <dt className="text-xs text-slate-600">{rotulo}</dt>
          <dd className="break-words text-slate-900">{valor}</dd>
        </div>
      ))}
  </dl>
)

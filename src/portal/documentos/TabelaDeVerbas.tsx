/*
 * Draws one side of a payslip, earnings or deductions, as a table with a closing total. Each line
 * can unfold the explanation of how its value was reached. The caller supplies the amounts, the
 * total and the formatter, so nothing is added up here.
 */
import { useState } from 'react'
import type { VerbaDoContracheque } from '@/folha/contracheques/documento'
import { CartaoDoPortal, SecaoDoPortal } from '../moldura/blocos/kit'

interface Props {
  titulo: string
  verbas: readonly VerbaDoContracheque[]
  /**
   * Names the field of each verba that is printed; a verba without that field shows as zero.
   */
  de: 'provento' | 'desconto'
  /**
   * Printed as given, in centavos like the lines, and not checked against their sum.
   */
  total: number
  rotuloDoTotal: string
  v: (centavos: number) => string
}

export function TabelaDeVerbas({ titulo, verbas, de, total, rotuloDoTotal, v }: Props) {
  const [aberta, setAberta] = useState<number | null>(null)
  // With no verbas the title and the total row disappear too.
  if (!verbas.length) return null
  return (
    <SecaoDoPortal titulo={titulo}>
      <CartaoDoPortal className="px-4 py-1">
        <table className="w-full">
          <thead className="sr-only">
            <tr>
              <th>O que é</th>
              <th>Valor</th>
            </tr>
          </thead>
          <tbody className="divide-y divide-slate-200">
            {verbas.map(({ descricao, referencia, comoFoiCalculado, ...valores }, i) => (
              <tr key={i} className="align-top">
                <td className="py-2.5 pr-4">
                  <span className="text-slate-900">{descricao}</span>
                  {referencia && <span className="block text-sm text-slate-600">{referencia}</span>}
                  {comoFoiCalculado && (
                    <>
                      <button
                        type="button"
                        aria-expanded={aberta === i}
                        onClick={() => setAberta(aberta === i ? null : i)}
                        className="block min-h-11 text-sm font-medium text-marca-700 underline underline-offset-2"
                      >
                        {aberta === i ? 'Fechar a conta' : 'Por que este valor?'}
                      </button>
                      {aberta === i && <p className="text-sm text-slate-700">{comoFoiCalculado}</p>}
                    </>
                  )}
                </td>
                <td className="py-2.5 text-right whitespace-nowrap text-slate-900 tabular-nums">
                  {v(valores[de] ?? 0)}
                </td>
              </tr>
            ))}
            <tr className="font-semibold text-slate-900">
              <td className="py-2.5 pr-4">{rotuloDoTotal}</td>
              <td className="py-2.5 text-right whitespace-nowrap tabular-nums">{v(total)}</td>
            </tr>
          </tbody>
        </table>
      </CartaoDoPortal>
    </SecaoDoPortal>
  )
}

/*
 * Lays out the measured value as four rows, from gross through two deductions to net. The amounts
 * come ready from `cobertura` and nothing is summed here; deductions arrive as positive cents and
 * are negated on the way to the row.
 */
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Cobertura } from './coberturaDosPostos'

/**
 * Draws the minus sign itself and formats the absolute value; a zero deduction shows no sign.
 */
export const LinhaDaConta = ({ rotulo, centavos, total }: { rotulo: string; centavos: number; total?: boolean }) => (
  <div
    className={`flex justify-between gap-4 py-1 ${total ? 'border-t border-slate-200 font-semibold text-slate-900' : 'text-slate-600'}`}
  >
    <dt>{rotulo}</dt>
    <dd className="whitespace-nowrap tabular-nums">
      {centavos < 0 && '− '}
      {formatarCentavos(Math.abs(centavos))}
    </dd>
  </div>
)

/** As linhas de um `<dl>`, iguais para quem mede e para quem atesta. */
export const ContaDaMedicao = ({ cobertura }: { cobertura: Cobertura }) => (
  <>
    <LinhaDaConta rotulo="Valor dos postos no mês" centavos={cobertura.brutoCentavos} />
    <LinhaDaConta rotulo="Turnos sem substituição" centavos={-cobertura.descontoPostoCentavos} />
    <LinhaDaConta rotulo="Glosa dos indicadores (IMR)" centavos={-cobertura.glosaImrCentavos} />
    <LinhaDaConta total rotulo="Valor medido" centavos={cobertura.liquidoCentavos} />
  </>
)

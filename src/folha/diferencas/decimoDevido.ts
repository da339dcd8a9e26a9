import type { Funcionario } from '@/cadastro/tipos'
import { type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import type { DecimoPago } from '../calculo/contexto'
import { percentualDe } from '../calculo/ganhos'
import type { LinhaDaFolhaFechada } from '../folhaFechada'
import { acimaDoPago, aumentoPosterior } from './aumentoPosterior'

type Linha = Pick<LinhaDaFolhaFechada, 'r' | 'salarioContratualCentavos'>

/**
 * O que um aumento registrado depois de fechado o 13º, e que já valia em dezembro, deve por ele. As médias do ano contam-se
 * pela mesma remuneração: o bruto inteiro sobe com ela.
 */
export function decimoDevido(ficha: Funcionario, linha: Linha, dezembro: Mes, decimo: DecimoPago | undefined): number {
  if (!decimo) return 0
  const { r, salarioContratualCentavos } = linha
  const dia = ultimoDiaDoMes(dezembro)
  const { pago, aMais } = decimo.salarioCentavos
    ? acimaDoPago(ficha, dia, decimo.salarioCentavos)
    : aumentoPosterior(ficha, dia, ({ em }) => em > decimo.fechadaEm)
  if (!pago || !aMais) return 0
  const comRisco = (salario: number) => salario + percentualDe(salario, r.percentuais.periculosidade)
  // A insalubridade sai do salário mínimo, e não sobe com o aumento.
  const insalubridade = Math.max(0, r.remuneracaoMensal - comRisco(salarioContratualCentavos ?? pago))
  return Math.round((decimo.brutoCentavos * comRisco(aMais)) / (comRisco(pago) + insalubridade))
}

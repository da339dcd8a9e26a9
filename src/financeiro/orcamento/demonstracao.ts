import { mesesEntre } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { mesesAtras } from '@/faturamento/demonstracao/historia'
import type { Fatura } from '@/faturamento/tipos'
import type { Despesa } from '../despesa'
import { mediaDosMesesAnteriores } from './mediaDosMesesAnteriores'
import { type Orcamento, valorEmTodosOsMeses } from './orcamento'

const FOLGA_COMUM = 1.3
/** Umas apertadas, para a tela ter o que apontar. */
const FOLGAS: Record<string, number> = { 'cus-salario': 1.04, 'des-utilidades': 0.85, 'des-aluguel': 1.1 }
const ESQUECIDA = 'des-bancarias'

const arredondar = (centavos: number) => valorEmTodosOsMeses(Math.ceil(centavos / 100_00) * 100_00)

export const parte: ParteDaDemonstracao = {
  depoisDe: ['financeiro/pagar'],
  gerar(hoje, acervo) {
    const mesesBase = mesesEntre(mesesAtras(hoje, 4), mesesAtras(hoje, 2))
    const despesas = acervo<Despesa>('despesas').filter(({ dataCompetencia = '' }) => dataCompetencia >= mesesBase[0]!)
    const media = mediaDosMesesAnteriores({ despesas, faturas: acervo<Fatura>('faturas'), mesesBase })
    const tetos = Object.entries(media.valores)
      .filter(([id]) => id !== ESQUECIDA)
      .map(([id, centavos]) => [id, arredondar(centavos * (FOLGAS[id] ?? FOLGA_COMUM))])
    const ano = hoje.slice(0, 4)
    return [
      documento<Orcamento>('orcamentos', {
        ...{ id: ano, ano, valores: Object.fromEntries(tetos) },
        receitaMeta: arredondar(media.receitaCentavos * 1.03),
      }),
    ]
  },
}

import { formatarCentavos } from '@/data/texto/dinheiro'
import { inteiroPositivo, percentualEmTexto } from '@/data/texto/numeros'

/** Acima de metade do salário, o que se paga antes já é empréstimo. */
const TETO_DO_ADIANTAMENTO_PCT = 50

export interface ResultadoDoAdiantamento {
  centavos: number
  pctAplicado: number
  avisos: string[]
}

interface MesDoAdiantamento {
  pct: number
  /** O salário dos dias de vínculo no mês. */
  baseProporcionalCentavos: number
  /** O que resta no holerite depois de todo o resto. */
  sobraCentavos?: number | null
}

export function adiantamentoQuinzenalDoMes(mes: MesDoAdiantamento): ResultadoDoAdiantamento {
  const pedido = Math.max(0, Number(mes.pct) || 0)
  const pctAplicado = Math.min(pedido, TETO_DO_ADIANTAMENTO_PCT)
  const valor = Math.round((inteiroPositivo(mes.baseProporcionalCentavos) * Math.round(pctAplicado * 1e4)) / 1e6)
  const sobra = inteiroPositivo(mes.sobraCentavos ?? valor)
  const avisos: string[] = []
  if (pedido > pctAplicado)
    avisos.push(
      `O adiantamento estava configurado em ${percentualEmTexto(pedido)} e foi limitado a ${TETO_DO_ADIANTAMENTO_PCT}% — acima disso ele deixa de ser adiantamento e vira empréstimo, que tem outra regra.`,
    )
  if (valor > sobra)
    avisos.push(
      `O adiantamento de ${formatarCentavos(valor)} passaria do que sobra no holerite (${formatarCentavos(sobra)}) e foi reduzido. Confira se a pessoa teve faltas ou entrou no meio do mês.`,
    )
  return { centavos: Math.min(valor, sobra), pctAplicado, avisos }
}

import { type Dia, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { centavosDoTexto, mesBr } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import { compararTexto } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { SEGUEM_OS_DIAS } from '../calculo/ganhosDaConta'
import type { PessoaDaPrevia } from '../calculo/pessoaDaPrevia'
import { pensaoDescontada } from '../calculo/resultado'
import type { ResultadoDaFolha } from '../calculo/tipos'
import { MENOS_DO_QUE_ISTO_NAO_SE_ACERTA } from '../diferencas/diferencasDaPessoa'
import { recebidoPelaLinha } from '../fechamento/partesDoPagamento'
import type { FolhaFechada } from '../folhaFechada'
import { ehNatureza, NATUREZAS_DO_LANCAMENTO } from '../lancamentos/naturezas'
import type { LancamentoDaPrevia } from '../lancamentos/tipos'
import type { DescontoDoTermo, LancamentoDaSaida, VariaveisDoMes } from './termo'

export const numero = (valor: unknown): number => (Number.isFinite(valor) ? (valor as number) : 0)

export interface VariaveisDaSaida extends VariaveisDoMes {
  valeQuinzenalCentavos: number
  descontoAdiadoCentavos: number
  salarioFamiliaCentavos: number
}

type Linha = Pick<PessoaDaPrevia, 'r' | 'extra' | 'noturno' | 'faltas' | 'adiadoDoMesAnteriorCentavos'>

export const variaveisDoMesDaSaida = ({ r, extra, noturno, faltas, ...linha }: Linha): VariaveisDaSaida => ({
  horaExtraCentavos: numero(extra.totalCentavos),
  adicionalNoturnoCentavos: numero(noturno.valorCentavos),
  faltas: numero(faltas),
  diferencaDeFeriasCentavos: numero(r.diferencaDeFerias),
  valeQuinzenalCentavos: numero(r.adiantamentoQuinzenal),
  descontoAdiadoCentavos: numero(linha.adiadoDoMesAnteriorCentavos),
  salarioFamiliaCentavos: numero(r.salarioFamilia),
  // O que conta como salário já está no saldo dele. Dos outros, o que se pediu, e não o que coube na folha: o termo tem mais de onde tirar.
  lancamentos: r.lancamentos
    .filter(({ contaComoSalario }) => !contaComoSalario)
    .map(({ id, natureza, pedidoCentavos, descricao, rubrica, referencia = null }) => ({
      id,
      natureza,
      // Só a rubrica pode dizer que é pensão.
      descricao: [rubrica?.nome, descricao].filter(Boolean).join(': ') || null,
      referencia,
      valorCentavos: numero(pedidoCentavos),
    })),
})

/** Vazia, se a folha do mês nada lhe descontaria de vales. */
export function fraseDosValesNaSaida({ r }: Pick<PessoaDaPrevia, 'r'>): string {
  const vales = r.descontoVT + r.descontoVR
  return vales > 0
    ? `A folha descontaria ${formatarCentavos(vales)} de vale-transporte/refeição; o termo não desconta sozinho — o desconto do vale no mês da saída é decisão do contador.`
    : ''
}

export const resultadosFechados = (fechadas: readonly FolhaFechada[], funcionarioId: string, competencia: Mes) =>
  fechadas
    .filter(folha => folha.competencia === competencia && !folha.reabertaEm)
    .flatMap(({ linhas }) => linhas.flatMap(linha => (linha.funcionarioId === funcionarioId ? linha.r : [])))

/** O que a folha do mês da saída já pagou à pessoa; nulo, se não fechou com ela. */
export function valoresFechadosDoMesDaSaida(
  fechadas: readonly FolhaFechada[],
  funcionarioId: string,
  competencia: Mes,
) {
  const resultados = resultadosFechados(fechadas, funcionarioId, competencia)
  if (!resultados.length) return null
  const somar = (...campos: (keyof ResultadoDaFolha)[]) => somaDe(resultados, r => somaDe(campos, c => numero(r[c])))
  return {
    competencia,
    salarioCentavos: somar(...SEGUEM_OS_DIAS),
    horaExtraCentavos: somar('horaExtra'),
    noturnoCentavos: somar('adicionalNoturno'),
    salarioFamiliaCentavos: somar('salarioFamilia'),
    valeCentavos: somar('adiantamentoQuinzenal'),
    adiadoCentavos: somar('descontoDoMesAnterior'),
    naoCoubeCentavos: somar('descontoAdiado'),
    faltasCentavos: somar('descontoFaltas'),
    pensaoCentavos: somaDe(resultados, pensaoDescontada),
  }
}

/** Só se soube da saída com as folhas já fechadas: o líquido que elas levam por dias em que a pessoa já tinha saído. */
export function pagoDepoisDaSaida(
  fechadas: readonly FolhaFechada[],
  { r: devido }: Pick<PessoaDaPrevia, 'r'>,
  desligamento: Dia,
): { competencia: Mes; centavos: number }[] {
  const mesDaSaida = desligamento.slice(0, 7)
  return fechadas.flatMap(({ competencia, reabertaEm, linhas }) => {
    if (reabertaEm || competencia < mesDaSaida) return []
    const recebido = somaDe(linhas, ({ r }) => recebidoPelaLinha(numero(r.liquido), r))
    if (competencia > mesDaSaida) return recebido ? { competencia, centavos: recebido } : []
    const temDiasAMais = linhas.some(({ r }) => !!r.pagoAntes || r.avosPagos > devido.avosPagos)
    const centavos = temDiasAMais && desligamento < ultimoDiaDoMes(mesDaSaida) ? recebido - devido.liquido : 0
    return centavos < MENOS_DO_QUE_ISTO_NAO_SE_ACERTA ? [] : { competencia, centavos }
  })
}

/** Num mês fechado já não se lança: o que se lança nos seguintes, e não tem imposto, ainda cabe no termo. */
export const lancadosDepoisDaSaida = (
  lancamentos: readonly LancamentoDaPrevia[],
  semFolha: (lancado: LancamentoDaPrevia) => boolean,
): LancamentoDaSaida[] =>
  lancamentos
    .filter(({ natureza, recorrente, situacao }) => {
      const semImposto = ehNatureza(natureza) && NATUREZAS_DO_LANCAMENTO[natureza].efeito === 'liquido'
      return semImposto && !recorrente && situacao === 'ativo'
    })
    .filter(semFolha)
    .sort((a, b) => compararTexto(a.competencia, b.competencia) || compararTexto(a.id, b.id))
    .map(({ id, natureza, valorCentavos, descricao, competencia, referencia }) => ({
      id,
      natureza,
      valorCentavos,
      descricao: descricao || mesBr(competencia),
      referencia: referencia || null,
    }))

export const FONTE_DO_VALE = 'Valor pago no mês da saída, informado pelo DP no acerto'

interface PedidoDosDescontos {
  fechado: ReturnType<typeof valoresFechadosDoMesDaSaida>
  valeInformado: string
  doMes: VariaveisDaSaida & { competencia: Mes }
  temVale: boolean
}

export function descontosDoMesDaSaida(pedido: PedidoDosDescontos) {
  const { fechado, valeInformado, doMes, temVale } = pedido
  if (fechado) {
    // Não há folha seguinte que o desconte.
    const naoCoube: DescontoDoTermo = {
      rotulo: `Desconto que não coube na folha de ${mesBr(fechado.competencia)}`,
      centavos: fechado.naoCoubeCentavos,
      fonte: 'Adiado no fechamento do mês da saída',
    }
    const descontos = naoCoube.centavos > 0 ? [naoCoube] : []
    return { variaveisDoMes: null, descontos, valePendente: false, valeCentavos: 0 }
  }
  const informou = /^(R\$)?[\d.,\s]+$/.test(valeInformado.trim()) && /\d/.test(valeInformado)
  const valeCentavos = informou ? centavosDoTexto(valeInformado) : 0
  const { horaExtraCentavos, adicionalNoturnoCentavos, faltas, diferencaDeFeriasCentavos, lancamentos } = doMes
  const descontos: DescontoDoTermo[] = [
    {
      rotulo: `Adiantamento salarial (vale) de ${mesBr(doMes.competencia) || 'mês da saída'}`,
      centavos: valeCentavos,
      fonte: FONTE_DO_VALE,
    },
    {
      rotulo: 'Desconto que não coube na folha anterior',
      centavos: doMes.descontoAdiadoCentavos,
      fonte: 'Adiado no fechamento do mês anterior',
    },
  ]
  return {
    variaveisDoMes: { horaExtraCentavos, adicionalNoturnoCentavos, faltas, diferencaDeFeriasCentavos, lancamentos },
    descontos: descontos.filter(({ centavos }) => centavos > 0),
    valePendente: temVale && !informou,
    valeCentavos,
  }
}

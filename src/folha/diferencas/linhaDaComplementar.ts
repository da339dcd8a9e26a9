import type { BaseParaCalculo } from '@/data/base/linhas'
import { type Dia, ehDiaIso, ehMes, type Mes } from '@/data/calendario/dias'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { centavosParaCsv } from '@/data/csv/csv'
import { basesDoResultado } from '../calculo/resultado'
import { type FolhaFechada, type LinhaDaFolhaFechada, linhaDaPessoa } from '../folhaFechada'
import { NATUREZAS_DO_LANCAMENTO } from '../lancamentos/naturezas'
import { inssDoEmpregado } from '../tabelas/inss'
import { baseDoIrrf, irrfDaTabela, irrfDoMes, redutorDoIrrf } from '../tabelas/irrf'
import type { FolhaComplementar, LinhaDaComplementar, OutroPagamentoNoMes, PropostaDeDiferenca } from './tipos'

interface Pedido {
  competencia: Mes
  pagamentoEm: Dia
  linha: LinhaDaFolhaFechada
  propostas: readonly PropostaDeDiferenca[]
  fgtsPct: number
  inssPatronalPct: number
  dependentesIrrf?: number
  outrosNoMes?: readonly OutroPagamentoNoMes[]
  /** O bruto das complementares deste mês que já valem: sem ele, cada uma reteria INSS até o teto outra vez. */
  jaComplementadoCentavos?: number
}

export const ehAFavor = ({ natureza }: PropostaDeDiferenca): boolean =>
  NATUREZAS_DO_LANCAMENTO[natureza].lado === 'provento'

const porcento = (centavos: number, pct: number) => (pct > 0 ? Math.round((centavos * Math.round(pct * 1e4)) / 1e6) : 0)

function impedimento({ competencia, pagamentoEm }: Pedido, aPagar: number, contra: number): string | null {
  if (!ehMes(competencia)) return 'Competência ilegível.'
  if (!ehDiaIso(pagamentoEm)) return 'Diga o dia do pagamento (dd/mm/aaaa).'
  if (pagamentoEm.slice(0, 7) <= competencia)
    return 'A complementar é paga DEPOIS do mês original: escolha um dia a partir do mês seguinte.'
  if (aPagar) return null
  return contra
    ? 'Só há diferença CONTRA a pessoa (desconto): ela vai para a folha seguinte, nunca numa complementar (art. 462 da CLT).'
    : 'Nada a pagar a esta pessoa.'
}

/** O imposto é do mês em que se paga, sobre tudo o que a pessoa recebe nele. */
function impostoDoPagamento(pedido: Pedido, bruto: number, inss: number, baseLegal: BaseParaCalculo) {
  const { pagamentoEm, dependentesIrrf, outrosNoMes = [] } = pedido
  const mes = pagamentoEm.slice(0, 7)
  const doMes = `IRRF de ${mesBr(mes)} (mês do pagamento)`
  if (!outrosNoMes.length) {
    const rendimento = { competencia: mes, brutoCentavos: bruto, inssCentavos: inss, dependentes: dependentesIrrf }
    const { baseCentavos, caminho } = baseDoIrrf(rendimento, baseLegal)
    return {
      baseIrrfCentavos: baseCentavos,
      irrfCentavos: irrfDoMes(rendimento, baseLegal).centavos,
      irrfComo: `${doMes}, sem outro pagamento no mês — ${caminho === 'simplificado' ? 'desconto simplificado' : 'deduções legais'}`,
    }
  }
  const somar = (campo: Exclude<keyof OutroPagamentoNoMes, 'origem'>) =>
    outrosNoMes.reduce((soma, outro) => soma + outro[campo], 0)
  const base = Math.max(0, bruto - inss)
  const imposto = irrfDaTabela(somar('baseIrrfCentavos') + base, mes, baseLegal)
  const reducao = redutorDoIrrf(somar('rendimentosCentavos') + bruto, imposto, mes, baseLegal)
  const retido = somar('irrfCentavos')
  return {
    baseIrrfCentavos: base,
    irrfCentavos: Math.max(0, imposto - reducao - retido),
    irrfComo: `${doMes}, somado a: ${outrosNoMes.map(({ origem }) => origem).join('; ')} — já retido R$ ${centavosParaCsv(retido)}`,
  }
}

export function linhaDaComplementar(
  pedido: Pedido,
  baseLegal: BaseParaCalculo,
): { linha: LinhaDaComplementar | null; motivo: string | null; deFora: PropostaDeDiferenca[] } {
  const { competencia, linha, propostas, fgtsPct, inssPatronalPct, jaComplementadoCentavos = 0 } = pedido
  const deFora = propostas.filter(proposta => !ehAFavor(proposta))
  const ganhos = propostas.filter(proposta => ehAFavor(proposta) && proposta.valorCentavos > 0)
  const motivo = impedimento(pedido, ganhos.length, deFora.length)
  if (motivo) return { linha: null, motivo, deFora }

  const bruto = ganhos.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0)
  const antes = basesDoResultado(linha.r).inss + (linha.r.ferias?.baseInssCentavos ?? 0) + jaComplementadoCentavos
  const inssDe = (base: number) => inssDoEmpregado(base, competencia, baseLegal)
  const inss = Math.max(0, inssDe(antes + bruto) - inssDe(antes))
  const imposto = impostoDoPagamento(pedido, bruto, inss, baseLegal)
  const liquido = bruto - inss - imposto.irrfCentavos
  if (liquido <= 0) return { linha: null, motivo: 'Depois do INSS e do IRRF não sobra nada a pagar.', deFora }

  const fgts = porcento(bruto, fgtsPct)
  const patronal = porcento(bruto, inssPatronalPct)
  return {
    motivo: null,
    deFora,
    linha: {
      funcionarioId: linha.funcionarioId,
      funcionarioNome: linha.funcionarioNome,
      verbas: ganhos.map(({ natureza, valorCentavos, motivo }) => ({
        natureza,
        rotulo: NATUREZAS_DO_LANCAMENTO[natureza].rotulo,
        valorCentavos,
        motivo,
      })),
      brutoCentavos: bruto,
      baseInssAntesCentavos: antes,
      inssCentavos: inss,
      ...imposto,
      fgtsCentavos: fgts,
      inssPatronalCentavos: patronal,
      liquidoCentavos: liquido,
      custoCentavos: bruto + fgts + patronal,
    },
  }
}

export interface Pagamentos {
  fechadas: readonly FolhaFechada[]
  complementares: readonly FolhaComplementar[]
}

export function outrosPagamentosNoMes(
  pedido: Pagamentos & { mesDoPagamento: Mes; funcionarioId: string },
): OutroPagamentoNoMes[] {
  const { mesDoPagamento, funcionarioId, fechadas, complementares } = pedido
  const dasFolhas = fechadas.flatMap(fechada => {
    const { reabertaEm, pagamentoEm, competencia } = fechada
    const r = !reabertaEm && pagamentoEm?.startsWith(mesDoPagamento) && linhaDaPessoa(fechada, funcionarioId)?.r
    if (!r) return []
    const origem = `folha de ${mesBr(competencia)} paga em ${diaBr(pagamentoEm)}`
    return {
      rendimentosCentavos: r.proventos,
      baseIrrfCentavos: basesDoResultado(r).irrf,
      irrfCentavos: r.irrf,
      origem,
    }
  })
  const dasComplementares = complementares.flatMap(({ canceladaEm, pagamentoEm, linhas, numero, competencia }) => {
    const vale = !canceladaEm && pagamentoEm.startsWith(mesDoPagamento)
    const linha = vale && linhas.find(linha => linha.funcionarioId === funcionarioId)
    if (!linha) return []
    const { brutoCentavos, baseIrrfCentavos, irrfCentavos } = linha
    const origem = `complementar nº ${numero} de ${mesBr(competencia)} paga em ${diaBr(pagamentoEm)}`
    return { rendimentosCentavos: brutoCentavos, baseIrrfCentavos, irrfCentavos, origem }
  })
  return [...dasFolhas, ...dasComplementares]
}

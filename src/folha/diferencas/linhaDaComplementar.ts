import type { BaseParaCalculo } from '@/data/base/linhas'
import { type Dia, ehDiaIso, ehMes, type Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import { basesDoInssEDoFgts } from '../calculo/resultado'
import type { JaComplementado } from '../calculo/tipos'
import type { LinhaDaFolhaFechada } from '../folhaFechada'
import { NATUREZAS_DO_LANCAMENTO } from '../lancamentos/naturezas'
import { deducoesForaDoSalario, type FichaDoIrrf } from '../tabelas/deducoesDaFicha'
import { inssDoEmpregado } from '../tabelas/inss'
import { fraseDoIrrfSomado, irrfDoPagamento, type OutroPagamentoNoMes } from '../tabelas/irrf'
import { devolveImposto } from './devolucaoDoImposto'
import type { LinhaDaComplementar, PropostaDeDiferenca } from './tipos'

interface Pedido extends Partial<FichaDoIrrf> {
  competencia: Mes
  pagamentoEm: Dia
  linha: LinhaDaFolhaFechada
  propostas: readonly PropostaDeDiferenca[]
  fgtsPct: number
  inssPatronalPct: number
  outrosNoMes?: readonly OutroPagamentoNoMes[]
  /** As complementares deste mês que já valem: sem elas, cada uma reteria INSS até o teto outra vez. */
  jaComplementado?: JaComplementado
}

export const ehAFavor = ({ natureza }: PropostaDeDiferenca): boolean =>
  NATUREZAS_DO_LANCAMENTO[natureza].lado === 'provento'

type DeUmaNatureza = Pick<PropostaDeDiferenca, 'natureza'>

/** Só o salário paga INSS, FGTS e a parte da empresa. */
export const ehSalario = ({ natureza }: DeUmaNatureza): boolean =>
  NATUREZAS_DO_LANCAMENTO[natureza].efeito === 'salario'

/** O abono de férias e o que se devolve não são rendimento; a dobra, que não é salário, é. */
export const pagaImposto = ({ natureza }: DeUmaNatureza): boolean =>
  NATUREZAS_DO_LANCAMENTO[natureza].efeito !== 'liquido'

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

/** O imposto retido a mais neste mesmo mês que se devolve aqui já não abate o que esta complementar deve reter. */
function comODevolvido({ pagamentoEm, linha, propostas, outrosNoMes = [] }: Pedido): readonly OutroPagamentoNoMes[] {
  const devolvido = somaDe(propostas.filter(devolveImposto), ({ valorCentavos }) => valorCentavos)
  if (!devolvido || linha.r.competenciaIrrf !== pagamentoEm.slice(0, 7)) return outrosNoMes
  const devolucao = { rendimentosCentavos: 0, inssCentavos: 0, irrfCentavos: -devolvido }
  return [...outrosNoMes, { ...devolucao, origem: 'imposto devolvido nesta complementar' }]
}

/** O imposto é do mês em que se paga, sobre tudo o que a pessoa recebe nele. */
function impostoDoPagamento(pedido: Pedido, brutoCentavos: number, inssCentavos: number, baseLegal: BaseParaCalculo) {
  const outrosNoMes = comODevolvido(pedido)
  const competencia = pedido.pagamentoEm.slice(0, 7)
  const rendimento = { competencia, brutoCentavos, inssCentavos, ...deducoesForaDoSalario(pedido) }
  const { baseCentavos, centavos, caminho } = irrfDoPagamento(rendimento, outrosNoMes, baseLegal)
  const deducao = caminho === 'simplificado' ? 'desconto simplificado' : 'deduções legais'
  return {
    baseIrrfCentavos: baseCentavos,
    irrfCentavos: centavos,
    irrfComo: outrosNoMes.length
      ? fraseDoIrrfSomado(competencia, outrosNoMes)
      : `IRRF de ${mesBr(competencia)} (mês do pagamento), sem outro pagamento no mês — ${deducao}`,
  }
}

/** A base e o INSS retido na folha do mês e nas complementares que valem. */
export function inssDoMes(
  { r }: Pick<LinhaDaFolhaFechada, 'r'>,
  complementares: JaComplementado | undefined,
  inssDe: (base: number) => number,
) {
  const daFolha = basesDoInssEDoFgts(r).inss
  // Fechada de novo, a folha contou com as complementares de então.
  const { baseInssCentavos = 0, inssCentavos = 0 } = r.jaComplementado ?? {}
  const naFolha = Math.max(0, inssDe(daFolha + baseInssCentavos) - inssCentavos)
  return {
    baseCentavos: daFolha + (complementares?.baseInssCentavos ?? 0),
    retidoCentavos: naFolha + (complementares?.inssCentavos ?? 0),
  }
}

/**
 * O que falta reter do mês. A folha e as outras complementares podem ter contado com uma que depois se cancelou: o que isso
 * lhes mudou acerta-se aqui, sem tirar deste pagamento mais do que ele pagaria sozinho.
 */
function inssAReter({ competencia, linha, jaComplementado }: Pedido, salario: number, baseLegal: BaseParaCalculo) {
  const inssDe = (base: number) => inssDoEmpregado(base, competencia, baseLegal)
  const { baseCentavos: antes, retidoCentavos } = inssDoMes(linha, jaComplementado, inssDe)
  const devido = inssDe(antes + salario)
  const maximo = Math.max(devido - inssDe(antes), inssDe(salario))
  return { antes, inss: Math.max(0, Math.min(devido - retidoCentavos, maximo)) }
}

export function linhaDaComplementar(
  pedido: Pedido,
  baseLegal: BaseParaCalculo,
): { linha: LinhaDaComplementar | null; motivo: string | null; deFora: PropostaDeDiferenca[] } {
  const { linha, propostas, fgtsPct, inssPatronalPct } = pedido
  const deFora = propostas.filter(proposta => !ehAFavor(proposta))
  const ganhos = propostas.filter(proposta => ehAFavor(proposta) && proposta.valorCentavos > 0)
  const motivo = impedimento(pedido, ganhos.length, deFora.length)
  if (motivo) return { linha: null, motivo, deFora }

  const somar = (quais: readonly PropostaDeDiferenca[]) => somaDe(quais, ({ valorCentavos }) => valorCentavos)
  const [bruto, salario] = [somar(ganhos), somar(ganhos.filter(ehSalario))]
  const { antes, inss } = inssAReter(pedido, salario, baseLegal)
  const imposto = impostoDoPagamento(pedido, somar(ganhos.filter(pagaImposto)), inss, baseLegal)
  const liquido = bruto - inss - imposto.irrfCentavos
  if (liquido <= 0) return { linha: null, motivo: 'Depois do INSS e do IRRF não sobra nada a pagar.', deFora }

  const fgts = porcento(salario, fgtsPct)
  const patronal = porcento(salario, inssPatronalPct)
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

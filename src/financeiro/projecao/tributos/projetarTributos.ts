/*
 * Turns a company's invoices into projected tax guides, warnings and totals, and words the summary
 * of them. Invoices become monthly totals first; the tax regime then decides which guides a month
 * gets, and presumed profit adds the quarterly ones at the end. Months accepted by `interessa`
 * produce guides, while the full list feeds the quarters. The steps write warnings to one shared
 * map, which is read when the result is built.
 */
import type { Empresa } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { type DiasDosTributos, PADRAO_DOS_TRIBUTOS } from '@/data/calendario/vencimentos'
import { emLista } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Fatura } from '@/faturamento/tipos'
import type { FamiliaDoCargo } from '@/faturamento/tributos/familias'
import type { RegimeTributario } from '@/faturamento/tributos/tributosDoRegime'
import { guiasDoIss } from './guiasDoIss'
import { guiaDoSimples, guiaSobreAReceita, guiasDoLucroPresumido } from './guiasFederais'
import { faturasPorCompetencia, itensRetidos, retencoesPorCompetencia } from './retencoesPorCompetencia'
import type { GuiaProjetada, IssPorMunicipio, ProjecaoDosTributos } from './tipos'

export type AliquotasDaEmpresa = Pick<Empresa, 'issPct' | 'simplesPct'>

export interface PedidoDosTributos {
  faturas: readonly Fatura[]
  regime: RegimeTributario
  familia?: FamiliaDoCargo | null
  /** As alíquotas que a empresa tinha na competência. */
  aliquotas?: (competencia: Mes) => AliquotasDaEmpresa
  empresaId?: string
  contratosOrgaoFederal?: ReadonlySet<string>
  issPorMunicipio?: IssPorMunicipio
  dias?: DiasDosTributos
  /** As competências que interessam; as outras só compõem o trimestre, e não dão guia nem aviso. */
  interessa?: (competencia: Mes) => boolean
}

export const aPagarDaGuia = ({ devidoCentavos, retidoCentavos }: GuiaProjetada): number =>
  devidoCentavos - retidoCentavos

export const totaisDasGuias = (guias: readonly GuiaProjetada[]) => ({
  totalDevidoCentavos: guias.reduce((soma, guia) => soma + guia.devidoCentavos, 0),
  totalAPagarCentavos: guias.reduce((soma, guia) => soma + aPagarDaGuia(guia), 0),
})

export function projetarTributos(pedido: PedidoDosTributos, baseLegal?: BaseParaCalculo): ProjecaoDosTributos {
  const { faturas, regime, familia, empresaId, dias = PADRAO_DOS_TRIBUTOS } = pedido
  const { aliquotas = (): AliquotasDaEmpresa => ({}), interessa = () => true } = pedido
  const avisos = new Map<string, string>()
  // Keyed by subject, or by the text itself when no subject is given. The first wording for a
  // subject stays, and repeats are dropped.
  const avisar = (aviso: string, assunto = aviso) => void avisos.set(assunto, avisos.get(assunto) ?? aviso)
  const apuracao = { dias, avisar, baseLegal }
  const porMes = faturasPorCompetencia(faturas, empresaId)
  const todos = retencoesPorCompetencia(faturas, empresaId, baseLegal)
  const meses = todos.filter(({ competencia }) => interessa(competencia))
  const guias = meses.flatMap(mes => {
    // Asked month by month, so a rate that changed applies just to the months it covered.
    const { issPct, simplesPct } = aliquotas(mes.competencia)
    if (regime === 'simples') return guiaDoSimples(mes, simplesPct, apuracao)
    const { issPorMunicipio } = pedido
    return [
      ...guiasDoIss(mes.competencia, porMes.get(mes.competencia)!, { ...apuracao, issPorMunicipio, issPct }),
      ...guiaSobreAReceita(mes, regime === 'presumido' || familia === 'vigilancia', apuracao),
    ]
  })
  if (regime === 'presumido')
    guias.push(...guiasDoLucroPresumido(todos, apuracao).filter(uma => interessa(uma.competencia)))
  if (regime === 'real' && meses.length)
    avisar('No Lucro Real o IRPJ e a CSLL dependem do lucro apurado pela contabilidade: NÃO foram estimados.')

  const semARetencaoFederal = (fatura: Fatura) =>
    pedido.contratosOrgaoFederal?.has(fatura.contratoId ?? '') && !itensRetidos(fatura).some(({ id }) => id === 'irrf')
  // Simples is left out because the DAS abates withheld ISS alone, so a missing federal
  // withholding doesn't change it.
  if (regime !== 'simples' && meses.some(({ competencia }) => porMes.get(competencia)!.some(semARetencaoFederal)))
    avisar('Há faturas de órgão federal sem a retenção calculada: as guias saem sem abater o que ele vai reter.')
  return { guias, avisos: [...avisos.values()], ...totaisDasGuias(guias) }
}

/** O mês que já tem tributo em Contas a Pagar não se estima outra vez. */
export function resumoDosTributos(totais: ReturnType<typeof totaisDasGuias>, lancados: readonly Mes[] = []): string {
  const { totalDevidoCentavos: devido, totalAPagarCentavos: aPagar } = totais
  // Comes before the plain "no tax" answer, so a zero caused by months already posted isn't
  // reported as having no tax.
  if (!devido && lancados.length)
    return `Os tributos do período já estão em Contas a Pagar (${emLista(lancados.map(mesBr))}).`
  if (!devido) return 'Sem tributo projetado no período.'
  const alem = lancados.length ? ', além do que já está em Contas a Pagar' : ''
  const sai = `Sai ${formatarCentavos(aPagar)} de tributo no período${alem}`
  // Equal amounts mean nothing was withheld. With 35.290,00 due and 23.640,00 payable, the
  // sentence adds the difference of 11.650,00.
  return aPagar === devido ? `${sai}.` : `${sai} — ${formatarCentavos(devido - aPagar)} o cliente já reteve na fonte.`
}

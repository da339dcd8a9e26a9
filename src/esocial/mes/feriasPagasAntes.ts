import type { Ferias } from '@/afastamentos/tipos'
import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import { contaNoMes } from '@/cadastro/esocial/competencia'
import { dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { compararTexto } from '@/data/texto/basico'
import type { ReciboDeFeriasDoMes } from '@/folha/calculo/tipos'
import { ideDmDevDasFerias } from '@/folha/ferias/itensDasFerias'
import { reciboPagoAntes } from '@/folha/ferias/recibosDoMes'
import { type FolhaFechada, type LinhaDaFolhaFechada, linhaDaPessoa } from '@/folha/folhaFechada'
import type { EventoEsocial } from '../tipos'
import { demonstrativosDasFerias } from './demonstrativos'
import type { EntradaDaRemuneracao } from './montarPeriodicos'
import type { Demonstrativo } from './periodo'

const demonstrativosDe = ({ entrada }: EventoEsocial): string[] =>
  (entrada as Partial<EntradaDaRemuneracao> | undefined)?.demonstrativos?.map(um => um.ideDmDev) ?? []

export const levaAsFerias = (evento: EventoEsocial, feriasId: string): boolean =>
  demonstrativosDe(evento).includes(ideDmDevDasFerias(feriasId))

export type CorrigirRecibo = (recibo: ReciboDeFeriasDoMes) => ReciboDeFeriasDoMes

/** Põe no recibo o mês do pagamento, se é nele que uma remuneração (S-1200) que ainda conta o declara. */
export function comOMesEmQueSeDeclarou(eventos: readonly EventoEsocial[]): CorrigirRecibo {
  const remuneracoes = eventos.filter(evento => evento.codigo === 'S-1200' && contaNoMes(evento))
  const ultimas = new Map(
    remuneracoes
      .toSorted((a, b) => (a.versao ?? 1) - (b.versao ?? 1))
      .map(evento => [evento.chave ?? evento.id, evento]),
  )
  // O mesmo demonstrativo volta nos meses do descanso: vale o primeiro.
  const meses = new Map(
    [...ultimas.values()]
      .sort((a, b) => compararTexto(b.competencia ?? '', a.competencia ?? ''))
      .flatMap(evento => demonstrativosDe(evento).map(ideDmDev => [ideDmDev, evento.competencia] as const)),
  )
  return recibo => {
    const declaradoEm = meses.get(ideDmDevDasFerias(recibo.feriasId))
    return declaradoEm && declaradoEm < recibo.inicio.slice(0, 7) ? { ...recibo, declaradoEm } : recibo
  }
}

export const comCadaRecibo = <F extends { linhas: readonly LinhaDaFolhaFechada[] }>(
  folhas: readonly F[],
  corrigir: CorrigirRecibo,
) =>
  folhas.map(folha => ({
    ...folha,
    linhas: folha.linhas.map(linha =>
      linha.r.ferias
        ? { ...linha, r: { ...linha.r, ferias: { ...linha.r.ferias, recibos: linha.r.ferias.recibos.map(corrigir) } } }
        : linha,
    ),
  }))

/**
 * Das férias que se pagaram no mês de uma folha e só começam depois, as de quem ela tem. As que a saída já não deixa começar
 * abatem-se no acerto, que devolve o imposto delas.
 */
export const demonstrativosDasPagasAntes = (
  folha: FolhaFechada,
  ferias: readonly Ferias[],
  pessoas: ReadonlyMap<string, Funcionario>,
): Demonstrativo[] =>
  ferias.flatMap(uma => {
    const linha = linhaDaPessoa(folha, uma.funcionarioId)
    const ficha = pessoas.get(uma.funcionarioId)
    const saida = ficha && dataDaSaida(noContratoDoMes(ficha, folha.competencia))
    if (saida && saida < uma.inicio) return []
    const recibo = linha && reciboPagoAntes(uma, folha.competencia)
    return recibo ? demonstrativosDasFerias(folha, { ...linha, recibos: [recibo] }) : []
  })

/*
 * Compares the team of each post with what its contract asks for and lists the posts that do not
 * match. Current postings are grouped by post, and a post with someone active goes through a
 * series of checks: no planned lines, cargos that do not correspond, then a line-by-line balance
 * over the period. Posts that match give null and disappear. The result puts missing people first,
 * then surplus, and posts without planned lines last.
 */
import { postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import { agruparPor } from '@/data/empresa/agruparPor'
import { lotacaoEmVigor } from '../jornada/lotacao'
import type { Lotacao, Posto } from '../tipos'
import { celulasDoPosto, type DadosDoPosto } from './celulas'
import { type CargosDiferentes, cargosDeFora, cargosDiferentes, contaNoPosto } from './efetivo'

interface Diferenca {
  funcao: string
  quantos: number
}

export interface LacunaDoPosto {
  postoId: string
  postoNome: string
  semPrevistos: boolean
  faltam: Diferenca[]
  sobram: Diferenca[]
  cargosDiferentes?: CargosDiferentes
  /** Falta gente, e há na equipe quem não conte em função nenhuma. */
  deFora?: CargosDiferentes & { pessoas: number }
}

interface Pedido extends Pick<DadosDoPosto, 'cargoDe' | 'nomeDe' | 'impedidos' | 'dias'> {
  postos: readonly Posto[]
  escalas: readonly Lotacao[]
  afastamentos?: DadosDoPosto['afastamentos']
}

const total = (diferencas: readonly Diferenca[]) => diferencas.reduce((soma, { quantos }) => soma + quantos, 0)
const maiores = (diferencas: readonly Diferenca[]) =>
  diferencas.filter(({ quantos }) => quantos > 0).sort((a, b) => b.quantos - a.quantos)

/**
 * The early returns matter: without planned lines there is nothing to compare, and with mismatched
 * cargos the balance would report gaps that are only differences in name.
 */
function lacunaDoPosto(posto: Posto, lotacao: readonly Lotacao[], pedido: Pedido): LacunaDoPosto | null {
  const nenhuma = { postoId: posto.id, postoNome: posto.nome, semPrevistos: false, faltam: [], sobram: [] }
  if (!posto.previstos?.length) return { ...nenhuma, semPrevistos: true }
  const cargos = lotacao.map(l => pedido.cargoDe(l.funcionarioId))
  const diferentes = cargosDiferentes(posto.previstos, cargos)
  if (diferentes) return { ...nenhuma, cargosDiferentes: diferentes }

  const celulas = celulasDoPosto({ ...pedido, posto, lotacao, afastamentos: pedido.afastamentos ?? new Map() })
  const linhas = celulas.flatMap(({ cobertura }) => cobertura)
  // Regroups the cover by contract line, across the days, and takes the best day against the
  // highest demand. A line asking for 3 with 1 person on Monday and none on Tuesday gives 1 − 3 =
  // −2, so 2 are missing. Lines without a function or demand are left out.
  const saldos = [...agruparPor(linhas, ({ indice }) => indice).values()].flatMap(nosDias => {
    const { funcao, rotulo } = nosDias[0]!
    const pedidos = Math.max(...nosDias.map(({ previsto }) => previsto))
    return funcao && pedidos ? { funcao: rotulo, quantos: Math.max(...nosDias.map(({ real }) => real)) - pedidos } : []
  })
  const faltam = maiores(saldos.map(saldo => ({ ...saldo, quantos: -saldo.quantos })))
  const sobram = maiores(saldos)
  if (!faltam.length && !sobram.length) return null
  const deFora = faltam.length > 0 && cargosDeFora(posto.previstos, cargos)
  if (!deFora) return { ...nenhuma, faltam, sobram }
  // A Set of ids, so that someone with two postings in the same post counts as one person.
  const pessoas = new Set(
    lotacao.flatMap(({ funcionarioId: id }) => (contaNoPosto(posto.previstos!, pedido.cargoDe(id)) ? [] : id)),
  )
  return { ...nenhuma, faltam, sobram, deFora: { ...deFora, pessoas: pessoas.size } }
}

/** Os postos em que nem o melhor dia do período bate com o que o contrato pede. */
export function lacunasDosPostos(pedido: Pedido): LacunaDoPosto[] {
  const porPosto = agruparPor(pedido.escalas.filter(lotacaoEmVigor), ({ postoId }) => postoId)
  // An inactive post, or one with nobody active, is left out entirely. Having passed this filter
  // guarantees that the group exists when it is read below.
  return pedido.postos
    .filter(posto => postoAtivo(posto) && porPosto.get(posto.id)?.some(({ status }) => status === 'Ativo'))
    .flatMap(posto => lacunaDoPosto(posto, porPosto.get(posto.id)!, pedido) ?? [])
    .sort(
      (a, b) =>
        Number(a.semPrevistos) - Number(b.semPrevistos) ||
        total(b.faltam) - total(a.faltam) ||
        total(b.sobram) - total(a.sobram),
    )
}

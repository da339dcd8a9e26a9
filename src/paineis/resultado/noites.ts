/*
 * Turns the nights of a period into money summaries: a ranking by house, and a split of the
 * amounts by how far each night is from being billed. For the split, `dinheiroDeCada` crosses
 * nights with invoices into flat records, `dinheiroDasNoites` groups and adds them, and
 * `conselhoDasNoites` picks one sentence from the result. Nothing is kept between calls.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { noiteSeCobra, noiteSeCobraDe, noitesJaPagas } from '@/eventos/faturas/fatura'
import type { NoiteDoPeriodo } from '@/eventos/resumo/papelDoPeriodo'
import type { FaturaDeEvento } from '@/eventos/tiposDaNoite'

interface NoiteDaCasa {
  localNome?: string | null
  receita: number
  margem: number
}

export interface ResultadoDaCasa {
  nome: string
  receita: number
  margem: number
}

/**
 * Omitting `localNome` from the input lets the same sum serve raw nights and houses already
 * summed.
 */
const somar = (nome: string, noites: readonly Omit<NoiteDaCasa, 'localNome'>[]): ResultadoDaCasa => ({
  nome,
  receita: somaDe(noites, ({ receita }) => receita),
  margem: somaDe(noites, ({ margem }) => margem),
})

/**
 * Groups by house name, so nights with an empty or missing name fall together under one label. The
 * result never exceeds `limite` rows when `limite` is at least 1.
 */
export function agruparPorCasa(noites: readonly NoiteDaCasa[], limite = 5): ResultadoDaCasa[] {
  const casas = [...agruparPor(noites, ({ localNome }) => localNome || 'Sem casa')]
    .map(([nome, dela]) => somar(nome, dela))
    .sort((a, b) => b.receita - a.receita)
  // With the limit of 5, five houses are returned as they are, while seven become the four with
  // the highest revenue plus one row adding the other three. The sort must come before this cut,
  // or the folded houses would not be the smallest.
  if (casas.length <= limite) return casas
  return [...casas.slice(0, limite - 1), somar('Outras casas', casas.slice(limite - 1))]
}

interface DinheiroDaNoite {
  valorCentavos: number
  faturado: boolean
  executado: boolean
  assinado: boolean
}

/** O que já se deve, e o que se vai dever: a noite que ainda não houve vale o que se combinou. */
export function dinheiroDeCada(
  noites: readonly NoiteDoPeriodo[],
  faturas: readonly FaturaDeEvento[],
): DinheiroDaNoite[] {
  const lidas = new Map(noites.map(noite => [noite.evento.id, noite]))
  // Three outcomes: the revenue if the night is charged to that client, 0 if it is not, and `null`
  // if the night is outside the ones read here, whose value is unknown.
  const valorDe = (id: string, clienteId: string) => {
    const noite = lidas.get(id)
    return noite ? (noiteSeCobraDe(clienteId, noite.evento) ? noite.numeros.receita : 0) : null
  }
  // Cancelled invoices contribute no ids, so their nights can count as unbilled again.
  const emFatura = new Set(faturas.flatMap(({ status, eventoIds }) => (status === 'cancelada' ? [] : eventoIds)))
  const jaPagas = noitesJaPagas(faturas, valorDe)
  return noites.map(({ evento, numeros }) => {
    const executado = noiteSeCobra(evento)
    // The `?? ''` matters: a night with no client and no payment would otherwise compare
    // `undefined` with `undefined` and pass as billed.
    return {
      valorCentavos: executado ? numeros.receita : numeros.previsto,
      // O que pagou quem respondia antes pela noite não quita quem responde agora.
      faturado: emFatura.has(evento.id) || jaPagas.get(evento.id)?.clienteId === (evento.clienteId ?? ''),
      executado,
      assinado: !!evento.assinaturaLocal,
    }
  })
}

type SituacaoDoDinheiro = 'faturado' | 'entregueAssinado' | 'entregueSemAssinatura' | 'agendado'

export type DinheiroDasNoites = Record<SituacaoDoDinheiro, { centavos: number; noites: number }> & {
  /** O que já se trabalhou: as noites por vir não contam. */
  jaESeuCentavos: number
}

/**
 * The order decides: an invoiced night is `faturado` whatever its signature, and the signature is
 * looked at only for nights already carried out.
 */
function situacaoDo({ faturado, executado, assinado }: DinheiroDaNoite): SituacaoDoDinheiro {
  if (faturado) return 'faturado'
  if (!executado) return 'agendado'
  return assinado ? 'entregueAssinado' : 'entregueSemAssinatura'
}

export function dinheiroDasNoites(itens: readonly DinheiroDaNoite[]): DinheiroDasNoites {
  // Nights worth zero leave here, so they inflate none of the `noites` counts.
  const porSituacao = agruparPor(
    itens.filter(({ valorCentavos }) => valorCentavos > 0),
    situacaoDo,
  )
  const soma = (situacao: SituacaoDoDinheiro) => {
    // A situation with no nights has no key in the map; the empty list makes it 0 centavos and 0
    // nights.
    const delas = porSituacao.get(situacao) ?? []
    return { centavos: somaDe(delas, ({ valorCentavos }) => valorCentavos), noites: delas.length }
  }
  const faturado = soma('faturado')
  const entregueAssinado = soma('entregueAssinado')
  const entregueSemAssinatura = soma('entregueSemAssinatura')
  return {
    faturado,
    entregueAssinado,
    entregueSemAssinatura,
    agendado: soma('agendado'),
    jaESeuCentavos: faturado.centavos + entregueAssinado.centavos + entregueSemAssinatura.centavos,
  }
}

/**
 * Gives a single piece of advice, in order of how close the money is: signed nights first, then
 * unsigned ones. With 2 signed and 3 unsigned nights, only the 2 are mentioned.
 */
export function conselhoDasNoites(
  dinheiro: DinheiroDasNoites,
  /** Como "em dezembro". */
  periodo: string,
  haFaturaAVencer: boolean,
): string | null {
  const { entregueAssinado, entregueSemAssinatura, faturado } = dinheiro
  if (entregueAssinado.centavos > 0)
    return `${entregueAssinado.noites} noite(s) já assinada(s) pela casa e ainda sem fatura — é a cobrança mais fácil que existe: o serviço está entregue e reconhecido. Emita.`
  if (entregueSemAssinatura.centavos > 0)
    return `${entregueSemAssinatura.noites} noite(s) entregue(s) esperando a assinatura da casa. Sem o termo assinado não se emite fatura — colher a assinatura é o passo que destrava o dinheiro.`
  // Reached when no delivered night awaits billing; if nothing was billed either, there is nothing
  // to say, even with nights scheduled.
  if (!faturado.centavos) return null
  const aguardar = haFaturaAVencer ? ' Agora é aguardar o vencimento.' : ''
  return `Tudo o que foi entregue ${periodo} já virou fatura.${aguardar}`
}

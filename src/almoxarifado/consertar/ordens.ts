/*
 * Holds the rules for repair orders and the suppliers that carry them out, as calculations over
 * lists the caller passes in. Supplier names are matched by a normalised key, both when adding to
 * the list and when grouping orders. Dates are first reduced to a plain day, and the deadline
 * status built on them feeds the sentence for one order, the summary of open orders and the
 * performance per supplier. Those performance rows are in turn what the alert judges. The current
 * day is a parameter throughout.
 */
import { type Dia, diasEntre, ehDiaIso } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { compararTexto } from '@/data/texto/basico'
import { normalizarTipo } from '../bens/nomesDeTipo'
import type { AssistenciaTecnica, Ativo, EventoDoAtivo, OrdemDeManutencao } from '../tipos'

/**
 * Null and undefined are accepted wherever this type is used and count as an empty list.
 */
type Lista<T> = readonly T[] | null | undefined

// As assistências

export function acharAssistencia(
  nome: string | null | undefined,
  assistencias: Lista<AssistenciaTecnica>,
): AssistenciaTecnica | null {
  const chave = normalizarTipo(nome)
  // An empty key matches nothing; otherwise a blank name could find an entry whose own name
  // normalises to nothing.
  return (chave && assistencias?.find(conhecida => normalizarTipo(conhecida.nome) === chave)) || null
}

/** A lista com mais esta; a que já está nela só ganha o telefone e o CNPJ que lhe faltavam. */
export function incluirAssistencia(
  assistencias: Lista<AssistenciaTecnica>,
  { nome, telefone, cnpj }: AssistenciaTecnica,
): AssistenciaTecnica[] {
  // Works on a copy, so the caller's list is never changed, even when the name is blank and the
  // copy is returned as it is.
  const lista = [...(assistencias ?? [])]
  // Trims and collapses inner spaces, so ' Casa  do Rádio ' is stored as 'Casa do Rádio'.
  const limpo = nome.trim().replace(/\s+/g, ' ')
  if (!limpo) return lista
  const conhecida = acharAssistencia(limpo, lista)
  const comContatos = (base: AssistenciaTecnica): AssistenciaTecnica => ({
    ...base,
    ...(!base.telefone && telefone && { telefone }),
    ...(!base.cnpj && cnpj && { cnpj }),
  })
  // The entry found is an element of this same lista, so indexOf locates it by identity. It keeps
  // its position and its registered name.
  if (conhecida) return lista.with(lista.indexOf(conhecida), comContatos(conhecida))
  return [...lista, comContatos({ nome: limpo })].sort((a, b) => compararTexto(a.nome, b.nome))
}

// Uma ordem

const soODia = (valor: string | null | undefined): Dia | null => {
  // A promised date is a calendar day, so it is cut from the text with no time zone conversion:
  // '2025-03-10T15:00:00Z' gives '2025-03-10'. Use diaDoInstante for real instants such as
  // abertaEm.
  const dia = valor?.slice(0, 10)
  return ehDiaIso(dia) ? dia : null
}

/** Abrir às dez da noite é abrir hoje, ainda que em Londres já seja amanhã. */
const diaDoInstante = (instante: string | null | undefined): Dia | null => diaNoFuso(instante) || null

const dataDaOs = (valor: string | null | undefined): string => diaBr(soODia(valor)) || '—'

export type SituacaoDoPrazo = 'concluida' | 'vencido' | 'vence-hoje' | 'no-prazo' | 'sem-prazo'

type ComPrazo = Pick<OrdemDeManutencao, 'situacao' | 'prazo'>

export function situacaoDoPrazoDaOs({ situacao, prazo }: ComPrazo, hoje: Dia): SituacaoDoPrazo {
  // Cancelled orders also get 'concluida' here: the value means that no deadline is running any
  // more. Code that must tell the two apart has to look at situacao, as fraseDaOs does.
  if (situacao !== 'aberta') return 'concluida'
  const dia = soODia(prazo)
  if (!dia) return 'sem-prazo'
  if (dia === hoje) return 'vence-hoje'
  // ISO days sort as text in calendar order, so '2025-03-09' < '2025-03-10' means the date has
  // passed.
  return dia < hoje ? 'vencido' : 'no-prazo'
}

type ParaAFrase = ComPrazo & Pick<OrdemDeManutencao, 'abertaEm' | 'concluidaEm' | 'fornecedor'>

export function fraseDaOs(ordem: ParaAFrase, hoje: Dia): string {
  const { situacao, abertaEm, concluidaEm, fornecedor, prazo } = ordem
  if (situacao === 'cancelada') return 'Cancelada.'
  const abertura = diaDoInstante(abertaEm)
  if (situacao === 'concluida') {
    const dias = diasEntre(abertura, diaDoInstante(concluidaEm))
    // Without both days there is no duration to show, so the sentence leaves it out instead of
    // claiming 0 days.
    return dias === null ? 'Concluída.' : `Concluída em ${dias} dia(s).`
  }
  const comeco = `Há ${diasEntre(abertura, hoje) ?? 0} dia(s) na ${fornecedor}`
  switch (situacaoDoPrazoDaOs(ordem, hoje)) {
    case 'vencido':
      return `${comeco} — prometeram para ${dataDaOs(prazo)} e já passou ${diasEntre(soODia(prazo), hoje)} dia(s). Cobre.`
    case 'vence-hoje':
      return `${comeco} — o prazo é HOJE.`
    case 'no-prazo':
      return `${comeco} — prometido para ${dataDaOs(prazo)}.`
    // An open order arrives here when it has no promised date, or one that is not a valid ISO day.
    default:
      return `${comeco} — ninguém prometeu data. Peça um prazo.`
  }
}

const estaAberta = ({ situacao }: Pick<OrdemDeManutencao, 'situacao'>): boolean => situacao === 'aberta'

/**
 * Com mais de uma aberta, a última: é a da ida de que o bem volta. Estornada a volta, abre-se outra vez, também antes de o servidor
 * o escrever.
 */
export const ordemAbertaDoBem = (
  ordens: readonly OrdemDeManutencao[],
  ativoId: string,
  eventos: readonly EventoDoAtivo[],
): OrdemDeManutencao | null =>
  ordens
    .filter(ordem => ordem.ativoId === ativoId && (estaAberta(ordem) || voltaDesfeita(ordem, eventos)))
    .reduce<OrdemDeManutencao | null>(
      (ultima, ordem) => (ultima && ultima.abertaEm > ordem.abertaEm ? ultima : ordem),
      null,
    )

/**
 * True when some event reverses the return that concluded this order. ordemAbertaDoBem then treats
 * the order as open even though its situacao may still say 'concluida'.
 */
const voltaDesfeita = (
  { eventoRetornoId }: Pick<OrdemDeManutencao, 'eventoRetornoId'>,
  eventos: readonly EventoDoAtivo[],
): boolean => !!eventoRetornoId && eventos.some(({ estornaEventoId }) => estornaEventoId === eventoRetornoId)

// Todas as ordens

export interface ResumoDasOs<O, A> {
  abertas: O[]
  vencidas: O[]
  semPrazo: O[]
  /** Bens na assistência sem ordem aberta. */
  semOs: A[]
  orcadoAbertoCentavos: number
}

type DoResumo = ComPrazo & Pick<OrdemDeManutencao, 'ativoId'> & { orcamentoCentavos?: number }

/**
 * Generic in both lists, so callers get their own order and asset types back in the result.
 */
export function resumoDasOs<O extends DoResumo, A extends Pick<Ativo, 'id' | 'estado'>>(
  ordens: Lista<O>,
  ativos: Lista<A>,
  hoje: Dia,
): ResumoDasOs<O, A> {
  const abertas = (ordens ?? []).filter(estaAberta)
  // Built from open orders alone, so an asset under repair whose orders are all concluded or
  // cancelled still lands in semOs.
  const comOs = new Set(abertas.map(({ ativoId }) => ativoId))
  const comPrazo = (qual: SituacaoDoPrazo) => abertas.filter(ordem => situacaoDoPrazoDaOs(ordem, hoje) === qual)
  return {
    abertas,
    vencidas: comPrazo('vencido'),
    semPrazo: comPrazo('sem-prazo'),
    semOs: (ativos ?? []).filter(({ id, estado }) => estado === 'manutencao' && !comOs.has(id)),
    orcadoAbertoCentavos: somaDe(abertas, ({ orcamentoCentavos }) => orcamentoCentavos ?? 0),
  }
}

export interface DesempenhoDaAssistencia {
  fornecedor: string
  /**
   * Counts open orders as well as finished ones; alertaDaAssistencia subtracts abertas to get the
   * finished number.
   */
  consertos: number
  abertas: number
  /**
   * Open orders past their promised day. Finished ones delivered late are counted in atrasadas, so
   * no order is in both.
   */
  vencidas: number
  atrasadas: number
  cobradoCentavos: number
  orcadoCentavos: number
  /**
   * Null when no finished order has both an opening and a conclusion day, which keeps "unknown"
   * apart from 0 days.
   */
  diasMedios: number | null
}

type DoDesempenho = ComPrazo &
  Pick<OrdemDeManutencao, 'fornecedor' | 'abertaEm' | 'concluidaEm' | 'cobradoCentavos'> & {
    orcamentoCentavos?: number
  }

function entregueComAtraso({ prazo, concluidaEm }: DoDesempenho): boolean {
  const prometido = soODia(prazo)
  const entregue = diaDoInstante(concluidaEm)
  // Strictly later, so delivery on the promised day is on time. An order lacking either day is not
  // counted as late.
  return !!prometido && !!entregue && entregue > prometido
}

/**
 * Needs at least one order, because the displayed name comes from the first. The groups made by
 * desempenhoPorAssistencia meet this, since a group exists only once an order falls into it.
 */
function desempenhoDe(ordens: readonly DoDesempenho[], hoje: Dia): DesempenhoDaAssistencia {
  const abertas = ordens.filter(estaAberta)
  // Everything not open is taken as concluded. This relies on the caller having removed cancelled
  // orders beforehand.
  const concluidas = ordens.filter(ordem => !estaAberta(ordem))
  const demoras = concluidas.flatMap(({ abertaEm, concluidaEm }) => {
    const dias = diasEntre(diaDoInstante(abertaEm), diaDoInstante(concluidaEm))
    // An order without a duration is dropped, not counted as 0, so it does not pull the average
    // down.
    return dias === null ? [] : [dias]
  })
  return {
    fornecedor: ordens[0]!.fornecedor || 'sem fornecedor',
    consertos: ordens.length,
    abertas: abertas.length,
    vencidas: abertas.filter(ordem => situacaoDoPrazoDaOs(ordem, hoje) === 'vencido').length,
    atrasadas: concluidas.filter(entregueComAtraso).length,
    cobradoCentavos: somaDe(concluidas, ({ cobradoCentavos }) => cobradoCentavos ?? 0),
    orcadoCentavos: somaDe(ordens, ({ orcamentoCentavos }) => orcamentoCentavos ?? 0),
    diasMedios: demoras.length ? Math.round(somaDe(demoras, dias => dias) / demoras.length) : null,
  }
}

/** Primeiro quem deve bens há mais tempo do que prometeu. */
export const desempenhoPorAssistencia = (ordens: Lista<DoDesempenho>, hoje: Dia): DesempenhoDaAssistencia[] =>
  [
    ...agruparPor(
      (ordens ?? []).filter(({ situacao }) => situacao !== 'cancelada'),
      ({ fornecedor }) => normalizarTipo(fornecedor),
    ).values(),
  ]
    .map(dela => desempenhoDe(dela, hoje))
    .sort((a, b) => b.vencidas - a.vencidas || b.consertos - a.consertos || compararTexto(a.fornecedor, b.fornecedor))

/**
 * Minimum number of finished repairs before lateness is judged; two late out of two raise no
 * alert.
 */
const CONSERTOS_PARA_JULGAR = 3

/**
 * Returns one alert at most, and the order of the checks is the priority: overdue now, then
 * habitual lateness, then price. The price rule needs a quoted total above zero, which also keeps
 * the percentage from dividing by zero. With 20000 quoted and 30000 charged, 300000 > 260000 and
 * the text says 50%.
 */
export function alertaDaAssistencia(linha: DesempenhoDaAssistencia): string | null {
  const { vencidas, consertos, abertas, atrasadas, cobradoCentavos: cobrado, orcadoCentavos: orcado } = linha
  if (vencidas > 0) return `${vencidas} conserto(s) com prazo VENCIDO nesta assistência agora.`
  const feitos = consertos - abertas
  // Half is rounded up: 2 late of 3 or of 4 is enough, while 5 finished repairs need 3.
  if (feitos >= CONSERTOS_PARA_JULGAR && atrasadas >= Math.ceil(feitos / 2))
    return `Entregou fora do prazo em ${atrasadas} de ${feitos} consertos.`
  // Em inteiros: 1,3 vezes um valor não dá exatamente o que devia.
  if (orcado > 0 && cobrado * 10 > orcado * 13)
    return `Cobrou ${Math.round((cobrado / orcado - 1) * 100)}% acima do que orçou, no acumulado.`
  return null
}

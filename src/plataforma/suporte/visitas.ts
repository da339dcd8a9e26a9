/*
 * Rebuilds support visits from the flat log records of clients and derives the figures and labels
 * shown about them. Records are split by client and person, put in time order, and walked once: an
 * entry opens a visit, an exit closes it, and what lies between is kept as its changes. Visits
 * whose entry or exit is absent from the records are kept, with a situation that says so. The
 * summary and list helpers work on the finished visits.
 */
import { paraISO } from '@/data/calendario/fuso'
import { duracaoEmHoras } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { aparado, compararTexto } from '@/data/texto/basico'
import { ACOES } from '@/data/trilha/acoes'
import type { Mudanca } from '@/data/trilha/mudanca'
import { pontaDaVisita } from './registro'
import { lerMotivoDoResumo } from './textos'

/** Uma entrada da trilha de um cliente com a marca do suporte, como o console a lê. */
export interface RegistroLidoDoSuporte {
  id: string
  orgId: string
  criadoEm: string | null
  quando: string
  quemUid: string
  quemNome: string | null
  quemEmail: string | null
  acao: string | null
  colecao: string | null
  setor: string | null
  docId: string | null
  alvo: string | null
  resumo: string | null
  mudancas: Mudanca[]
}

export type SituacaoDaVisita = 'encerrada' | 'sem-saida' | 'sem-entrada'

export const SITUACOES_DA_VISITA: Readonly<Record<SituacaoDaVisita, string>> = {
  encerrada: 'Encerrada',
  'sem-saida': 'Saída não registrada',
  'sem-entrada': 'Sem entrada no período',
}

export interface VisitaDoSuporte {
  /**
   * Built from the client, the person and the record that opened the visit, so it stays the same
   * while that record remains the first.
   */
  id: string
  orgId: string
  quemUid: string
  quemNome: string
  quemEmail: string
  entrada: string | null
  /**
   * Can be filled while entrada is null, when the exit is there but the entry is not; the
   * situation then stays 'sem-entrada'.
   */
  saida: string | null
  /**
   * Whole minutes, at least 1, and null unless both ends are known.
   */
  minutos: number | null
  motivoId: string | null
  motivo: string | null
  detalhe: string | null
  /** O que a pessoa gravou, na ordem do tempo. */
  alteracoes: RegistroLidoDoSuporte[]
  situacao: SituacaoDaVisita
}

/**
 * A record for which this gives nothing is dropped before grouping, so sorting and date arithmetic
 * can count on a value.
 */
const instanteDoRegistro = ({ quando, criadoEm }: RegistroLidoDoSuporte): string => paraISO(quando || criadoEm)

/** Como o cliente lê na saída: menos de um minuto conta como um. */
const minutosEntre = (de: string, ate: string): number =>
  Math.max(1, Math.round((Date.parse(ate) - Date.parse(de)) / 60_000))

function abrirVisita(registro: RegistroLidoDoSuporte): VisitaDoSuporte {
  const { id, orgId, quemUid, quemNome, quemEmail, resumo } = registro
  const entrou = pontaDaVisita(registro) === 'entrada'
  // Only an entry's summary states the reason; a visit opened by another record gets null in all
  // three reason fields.
  const motivo = lerMotivoDoResumo(entrou ? resumo : null)
  return {
    id: [orgId, quemUid, id].join(':'),
    orgId,
    quemUid,
    quemNome: aparado(quemNome) || 'Sem nome',
    quemEmail: aparado(quemEmail),
    entrada: entrou ? instanteDoRegistro(registro) : null,
    saida: null,
    minutos: null,
    motivoId: motivo.id,
    motivo: motivo.rotulo,
    detalhe: motivo.detalhe,
    alteracoes: [],
    situacao: entrou ? 'sem-saida' : 'sem-entrada',
  }
}

/**
 * Returns a copy, so the caller has to store the result before closing the visit.
 */
const encerrar = (visita: VisitaDoSuporte, saida: string): VisitaDoSuporte =>
  visita.entrada
    ? { ...visita, saida, minutos: minutosEntre(visita.entrada, saida), situacao: 'encerrada' }
    : { ...visita, saida }

/** As visitas de uma pessoa a um cliente, dos registros dela na ordem do tempo. */
function visitasDaPessoa(registros: readonly RegistroLidoDoSuporte[]): VisitaDoSuporte[] {
  const visitas: VisitaDoSuporte[] = []
  let aberta: VisitaDoSuporte | null = null
  // Does nothing when no visit is open, which lets the loop and the final call use it freely.
  const fechar = () => {
    if (aberta) visitas.push(aberta)
    aberta = null
  }
  for (const registro of registros) {
    const ponta = pontaDaVisita(registro)
    // A second entry without an exit in between ends the earlier visit as 'sem-saida'.
    if (ponta === 'entrada') fechar()
    // Any record can open a visit: a change at 09:00 with no entry before it opens one, and an
    // exit at 09:05 then joins it.
    const atual: VisitaDoSuporte = aberta ?? abrirVisita(registro)
    aberta = atual
    if (ponta === 'saida') {
      aberta = encerrar(atual, instanteDoRegistro(registro))
      fechar()
    } else if (ponta === null) atual.alteracoes.push(registro)
  }
  // Keeps the last visit when the records end without an exit.
  fechar()
  return visitas
}

/**
 * A visit without entry is placed by its first change, and by its exit only when it has no
 * changes.
 */
const ordemDaVisita = ({ entrada, saida, alteracoes: [primeira] }: VisitaDoSuporte): string =>
  entrada ?? (primeira ? instanteDoRegistro(primeira) : (saida ?? ''))

/**
 * Compares by code units, which is time order for ISO instants of one format; a tie gives 0, so
 * the id comparison after || decides.
 */
const porTexto = (a: string, b: string) => (a < b ? -1 : Number(a > b))

/** Da visita mais nova para a mais antiga. */
export function agruparVisitasDoSuporte(registros: readonly RegistroLidoDoSuporte[]): VisitaDoSuporte[] {
  const validos = registros.filter(r => aparado(r.orgId) && aparado(r.quemUid) && instanteDoRegistro(r))
  // Keyed by both, so one person's exit cannot close another's visit, nor the same person's visit
  // to another client.
  const deCadaUm = agruparPor(validos, ({ orgId, quemUid }) => `${orgId}:${quemUid}`)
  return [...deCadaUm.values()]
    .flatMap(dele =>
      visitasDaPessoa(
        dele.toSorted((a, b) => porTexto(instanteDoRegistro(a), instanteDoRegistro(b)) || porTexto(a.id, b.id)),
      ),
    )
    .sort((a, b) => porTexto(ordemDaVisita(b), ordemDaVisita(a)) || porTexto(a.id, b.id))
}

export interface ResumoDasVisitas {
  visitas: number
  pessoas: number
  clientes: number
  /**
   * Visits of unknown duration add 0, so this is the time of the closed visits only.
   */
  minutosTotais: number
  comAlteracao: number
  alteracoes: number
  semSaida: number
}

const distintos = <T>(itens: readonly T[], de: (item: T) => string): number => new Set(itens.map(de)).size

export const resumirVisitas = (visitas: readonly VisitaDoSuporte[]): ResumoDasVisitas => ({
  visitas: visitas.length,
  pessoas: distintos(visitas, ({ quemUid }) => quemUid),
  clientes: distintos(visitas, ({ orgId }) => orgId),
  minutosTotais: somaDe(visitas, ({ minutos }) => minutos ?? 0),
  comAlteracao: visitas.filter(({ alteracoes }) => alteracoes.length > 0).length,
  alteracoes: somaDe(visitas, ({ alteracoes }) => alteracoes.length),
  semSaida: visitas.filter(({ situacao }) => situacao === 'sem-saida').length,
})

/** "45 min", "2h05"; vazio quando não se sabe. */
export const textoDaDuracao = (minutos: number | null): string =>
  minutos === null ? '' : minutos < 60 ? `${minutos} min` : duracaoEmHoras(minutos)

export const MOTIVO_NAO_INFORMADO = 'não informado'
export const rotuloDaGravacao = (acao: string | null): string =>
  (ACOES as Readonly<Record<string, { rotulo: string }>>)[acao ?? '']?.rotulo ?? 'Gravou'
export const ondeFoi = ({ setor, alvo }: RegistroLidoDoSuporte): string => [setor, alvo].filter(Boolean).join(' · ')

/** A mais antiga é a número 1. */
export const numeroDaVisita = (total: number, posicao: number): number => total - posicao

/**
 * A repeated quemUid overwrites the name, so with visits from newest to oldest the name kept is
 * the oldest visit's.
 */
export const pessoasDasVisitas = (visitas: readonly VisitaDoSuporte[]) =>
  [...new Map(visitas.map(({ quemUid, quemNome }) => [quemUid, quemNome]))]
    .map(([id, nome]) => ({ id, nome }))
    .sort((a, b) => compararTexto(a.nome, b.nome))

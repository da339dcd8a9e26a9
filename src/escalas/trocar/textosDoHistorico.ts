/*
 * Turns trocas and remanejos into the texts shown in the history and on paper, and puts the
 * records in display order. The labels come from the tables of rotulos, and missing names become a
 * dash.
 */
import { diaBr } from '@/data/calendario/textos'
import { compararTexto } from '@/data/texto/basico'
import type { Autoria, Remanejo, TrocaDeEscala } from '../tipos'
import { diaDaVolta, quantosPlantoes } from './remanejo'
import { ESTADOS_DA_TROCA, ESTADOS_DO_REMANEJO, ehPermuta, TIPOS_DE_TROCA } from './rotulos'

const deQuemParaQuem = (de: string | null, para: string | null): string => `${de || '—'} → ${para || '—'}`

/** "Lançada por Ana em 03/02/2027". */
export const feitoPor = (feito: string, autor: Partial<Autoria> | null | undefined): string =>
  `${feito} por ${autor?.nome || '—'}${diaBr(autor?.em) && ` em ${diaBr(autor?.em)}`}`

/** O que a lista e o papel dizem de uma troca. */
export const textosDaTroca = (troca: TrocaDeEscala) => ({
  dias: ehPermuta(troca) ? `${diaBr(troca.aDia)} ⇄ ${diaBr(troca.bDia)}` : diaBr(troca.aDia),
  pessoas: deQuemParaQuem(troca.aNome, troca.bNome),
  tipo: TIPOS_DE_TROCA[ehPermuta(troca) ? 'permuta' : 'repasse'],
  estado: ESTADOS_DA_TROCA[troca.estado] ?? troca.estado,
})

/**
 * `fim` says 'Encerrado' for anything not 'desfeito', even while the remanejo is valendo, so use
 * it only when there is an encerradoPor.
 */
export const textosDoRemanejo = (remanejo: Remanejo) => ({
  postos: deQuemParaQuem(remanejo.dePostoNome, remanejo.paraPostoNome),
  periodo: `${diaBr(remanejo.deISO)} a ${diaBr(remanejo.ateISO)}`,
  volta: `volta em ${diaBr(diaDaVolta(remanejo))}`,
  // Encerrado antes, os dias de depois da volta continuam no registro.
  plantoes: quantosPlantoes(remanejo.dias.filter(dia => dia <= remanejo.ateISO)),
  fim: feitoPor(remanejo.estado === 'desfeito' ? 'Desfeito' : 'Encerrado', remanejo.encerradoPor),
  estado: ESTADOS_DO_REMANEJO[remanejo.estado] ?? remanejo.estado,
})

/**
 * Sorts by the day passed on, then by name. toSorted returns a new array, so the caller's list
 * keeps its order.
 */
export const trocasEmOrdem = (trocas: readonly TrocaDeEscala[]): TrocaDeEscala[] =>
  trocas.toSorted((a, b) => compararTexto(a.aDia, b.aDia) || compararTexto(a.aNome, b.aNome))

export const remanejosEmOrdem = (remanejos: readonly Remanejo[]): Remanejo[] =>
  remanejos.toSorted((a, b) => compararTexto(a.deISO, b.deISO) || compararTexto(a.funcionarioNome, b.funcionarioNome))

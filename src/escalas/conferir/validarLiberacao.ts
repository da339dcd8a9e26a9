/*
 * Checks an emergency release before it is accepted and returns every problem found, each tied to
 * a form field. An empty list means it may go ahead. The rules are checked against the catalogue
 * in travas, and the deadline against the time the caller passes in.
 */
import { justificativaValida, MINIMO_DA_JUSTIFICATIVA } from '@/data/texto/justificativa'
import type { LiberacaoDeEmergencia } from '../tipos'
import { podeLiberar, regraDaTrava } from './travas'

export const LIMITE_DE_HORAS_DA_LIBERACAO = 72
const MS_POR_HORA = 3_600_000

export interface ErroDaLiberacao {
  campo: 'motivo' | 'regras' | 'escopo' | 'validade'
  texto: string
}

function erroDaValidade(valeAte: unknown, agoraISO: string): string | null {
  // A missing or non-text deadline becomes an empty string, which parses to NaN; the subtraction
  // keeps the NaN, so the next line catches it along with malformed dates.
  const duracao = Date.parse(typeof valeAte === 'string' ? valeAte : '') - Date.parse(agoraISO)
  if (Number.isNaN(duracao)) return 'Diga até quando vale. Liberação sem prazo não existe.'
  if (duracao <= 0) return 'A validade já passou — escolha uma hora à frente.'
  // Exactly 72 hours still passes; one millisecond more does not.
  return duracao > LIMITE_DE_HORAS_DA_LIBERACAO * MS_POR_HORA
    ? `No máximo ${LIMITE_DE_HORAS_DA_LIBERACAO}h. Emergência que dura mais que isso virou rotina, e rotina se resolve contratando ou mudando a escala — não desligando a trava.`
    : null
}

/** A tela e o servidor conferem o mesmo, cada um pelo seu relógio. */
export function validarLiberacao(liberacao: Partial<LiberacaoDeEmergencia>, agoraISO: string): ErroDaLiberacao[] {
  const erros: ErroDaLiberacao[] = []
  const recusar = (campo: ErroDaLiberacao['campo'], texto: string) => erros.push({ campo, texto })
  const regras = Array.isArray(liberacao.regras) ? liberacao.regras : []
  if (!justificativaValida(liberacao.motivo))
    recusar(
      'motivo',
      `Escreva o motivo com pelo menos ${MINIMO_DA_JUSTIFICATIVA} letras e duas palavras de verdade — é ele que vai aparecer no papel e no histórico. "urgente" não explica nada.`,
    )
  if (!regras.length) recusar('regras', 'Escolha ao menos uma trava para liberar.')
  for (const id of regras.filter(id => !podeLiberar(id))) {
    const trava = regraDaTrava(id)
    // An unknown id has no catalogue entry, so the sentence quotes the id itself and trimEnd drops
    // the space left by the absent reason.
    recusar('regras', `"${trava?.rotulo ?? id}" não pode ser liberada. ${trava?.porque ?? ''}`.trimEnd())
  }
  if (liberacao.escopo !== 'global' && !liberacao.alvoId)
    recusar('escopo', 'Escolha o posto ou o cliente que esta liberação alcança.')
  const validade = erroDaValidade(liberacao.valeAte, agoraISO)
  if (validade) recusar('validade', validade)
  return erros
}

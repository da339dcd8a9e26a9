/*
 * Assembles the draft of an invoice's note and opens its preview as a printable paper. Failure
 * comes back as text for the caller to show, whether the draft could not be built or the paper did
 * not open.
 */
import { abrirPapel } from '@/data/papel/abrir'
import { marcaDoPapelFinanceiro } from '@/data/papel/papelFinanceiro'
import type { Fatura } from '../tipos'
import { contextoDaNota, type ListasDaNota } from './contextoDaNota'
import { montarRascunhoDaNota } from './montarRascunhoDaNota'
import { type AvisoDaPrevia, papelDaPreviaDaNota } from './papelDaPreviaDaNota'
import { bloqueia } from './problemas'

/** Responde por que não abriu, ou nulo. */
export function abrirPreviaDaNota(
  fatura: Fatura,
  listas: ListasDaNota,
  outrosAvisos: readonly AvisoDaPrevia[] = [],
): string | null {
  const contexto = contextoDaNota(fatura, listas)
  const { rascunho: nota, problemas } = montarRascunhoDaNota(contexto)
  if (!nota) {
    // Only the first blocking problem is told, with its remedy. The general sentence covers a
    // missing draft with no such problem.
    const bloqueio = problemas.find(bloqueia)
    return bloqueio
      ? `A prévia ainda não fecha: ${bloqueio.texto} ${bloqueio.comoCorrigir}`
      : 'A prévia ainda não fecha.'
  }
  // The draft's own warnings come before those of the caller.
  const avisos = [...problemas.filter(({ nivel }) => nivel === 'aviso'), ...outrosAvisos]
  // The colour and logo come after the spread, so they replace whatever it brings under those
  // names.
  const marca = {
    ...marcaDoPapelFinanceiro(contexto.empresa),
    cor: '#1e293b',
    logoDataUrl: contexto.empresa?.logoDataUrl,
  }
  return abrirPapel(papelDaPreviaDaNota({ nota, avisos, marca }), 'a prévia da nota')
}

/*
 * Adds an entry to a provider's change history, stamped with the current time; a failed write is
 * logged and the caller's promise still resolves.
 */
import { bancoDeDados, novoLote } from '@nuvem/cliente/banco'
import { agoraEmISO } from '@/data/calendario/fuso'
import { novoDocumento } from '@/data/leituras/referencias'
import type { HistoricoDoPrestador } from '../tipos'

interface Registro {
  prestadorId: string
  nome: string
  por: string
  porUid: string | null
  mudancas: HistoricoDoPrestador['mudancas']
}

/** A história não segura quem salva, nem desfaz o que já se salvou. */
export async function registrarHistoricoDoPrestador({ mudancas, ...registro }: Registro): Promise<void> {
  if (!mudancas.length) return
  // The list is cut at 30: of 35 changes the last five are not stored, and the entry does not say
  // so.
  const entrada = {
    ...registro,
    em: agoraEmISO(),
    origem: 'central',
    mudancas: mudancas.slice(0, 30),
    trocouRosto: false,
  }
  try {
    await novoLote(bancoDeDados).gravar(novoDocumento('prestadores_historico'), entrada).confirmar()
  } catch (erro) {
    console.error('histórico do prestador não gravou:', (erro as Error).message)
  }
}

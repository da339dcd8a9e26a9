/*
 * Counts the requested certificates by CID chapter and by the professional who signed them, with
 * the largest groups first and ties in name order. The chapter count starts from the requested
 * ids, so each one lands somewhere; the professional count starts from the details and leaves out
 * those without a registration number.
 */
import type { SaudeDaAusencia } from '@/afastamentos/tipos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto } from '@/data/texto/basico'
import { registroNoConselho } from '../cadastros/cadastroDeSaude'

export function atestadosPorCapitulo(
  detalhes: readonly SaudeDaAusencia[],
  grupoIds: ReadonlySet<string>,
  capituloDe: (cid: string) => string | null,
): { capitulo: string; quantidade: number }[] {
  // One entry per group: if several details share a grupoId, the last one supplies the CID.
  const cids = new Map(detalhes.map(({ grupoId, cid }) => [grupoId, cid]))
  const rotuloDe = (grupoId: string) => {
    const cid = cids.get(grupoId)
    // A code the lookup does not know and an absent CID are kept apart, so the chapter totals add
    // up to the number of ids requested.
    return cid ? (capituloDe(cid) ?? 'Código fora da tabela') : 'Sem CID informado'
  }
  return [...agruparPor([...grupoIds], rotuloDe)]
    .map(([capitulo, dele]) => ({ capitulo, quantidade: dele.length }))
    .sort((a, b) => b.quantidade - a.quantidade || compararTexto(a.capitulo, b.capitulo))
}

export function atestadosPorProfissional(
  detalhes: readonly SaudeDaAusencia[],
  grupoIds: ReadonlySet<string>,
): { chave: string; nome: string; quantidade: number }[] {
  const medicos = detalhes.flatMap(({ grupoId, medico }) => (grupoIds.has(grupoId) && medico?.numero ? medico : []))
  // Grouping by registration joins different spellings of one name; the first filled-in name is
  // displayed, or the registration if there is none.
  return [...agruparPor(medicos, registroNoConselho)]
    .map(([chave, dele]) => ({ chave, nome: dele.find(({ nome }) => nome)?.nome ?? chave, quantidade: dele.length }))
    .sort((a, b) => b.quantidade - a.quantidade || compararTexto(a.nome, b.nome))
}

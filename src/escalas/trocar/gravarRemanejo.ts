/*
 * Writes the start and the end of a relocation, each as a single batch holding the record, the
 * affected turnos and the audit entry. Checks and authorship come before the batch, so a refusal
 * or a missing user writes nothing. Nothing is sent until confirmar.
 */
import { bancoDeDados, horaDoServidor, novoLote } from '@nuvem/cliente/banco'
import { recusarSe } from '@nuvem/comum/erros'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaEMes } from '@/data/calendario/textos'
import { docDoAmbiente, novoDocumento } from '@/data/leituras/referencias'
import { contarNaGravacao } from '@/data/trilha/registrar'
import { idDoTurno } from '../agenda/turno'
import type { Remanejo, Turno } from '../tipos'
import { autoriaDeAgora } from './autoria'
import {
  diaDaVolta,
  motivoParaNaoEncerrarRemanejo,
  type PedidoDeRemanejo,
  registroDoRemanejo,
  turnosNoDestino,
  type ValidacaoDoRemanejo,
} from './remanejo'

export const REMANEJOS = 'escalas_remanejos'

export async function gravarRemanejo(
  pedido: PedidoDeRemanejo,
  validacao: ValidacaoDoRemanejo,
  nomeDaOrigem: string | null | undefined,
): Promise<string> {
  const { impede, origemPublicadas } = validacao
  // The first impediment is enough to stop; an empty list lets the write go on.
  recusarSe(impede[0])
  const registro = registroDoRemanejo(pedido, validacao, autoriaDeAgora('remanejar'), nomeDaOrigem)
  const { dePostoId, funcionarioId, paraPostoNome, deISO, ateISO } = registro
  // The reference is created before the batch because the destination turnos are generated with
  // this id, and encerrarRemanejo later finds them by it.
  const ref = novoDocumento(REMANEJOS)
  const lote = novoLote(bancoDeDados).gravar(ref, { ...registro })
  // The document id is rebuilt from post, day and person, so it must be formed exactly as it was
  // when the turno was published.
  for (const dia of origemPublicadas) lote.apagar(docDoAmbiente('turnos', idDoTurno(dePostoId, dia, funcionarioId)))
  // The id becomes the document name and is left out of the stored fields.
  for (const { id, ...turno } of turnosNoDestino({ ...registro, id: ref.id }))
    lote.gravar(docDoAmbiente('turnos', id), { ...turno, atualizadoEm: horaDoServidor() })
  const resumo = `Remanejo para ${paraPostoNome ?? 'outro posto'} de ${diaEMes(deISO)} a ${diaEMes(ateISO)} (volta em ${diaEMes(diaDaVolta(registro))})`
  const contado = { ...registro, noitesDaOrigemQueSairam: origemPublicadas, resumo }
  contarNaGravacao(lote, { acao: 'criacao', colecao: REMANEJOS, docId: ref.id, antes: null, depois: contado })
  await lote.confirmar()
  return ref.id
}

/** Os plantões tirados da origem não voltam sozinhos: esses dias ficam para publicar. */
export async function encerrarRemanejo(
  remanejo: Remanejo,
  volta: Dia,
  motivoEscrito: string,
  hojeISO: Dia,
  turnosDoRemanejo: readonly Turno[],
): Promise<Exclude<Remanejo['estado'], 'valendo'>> {
  recusarSe(motivoParaNaoEncerrarRemanejo(remanejo, volta, hojeISO, motivoEscrito))
  const autor = autoriaDeAgora('encerrar o remanejo')
  const motivo = motivoEscrito.trim()
  // Returning on or before the first day means the relocation never took place. For one from 10 to
  // 20, volta 15 gives "encerrado" with ateISO 14 and removes the turnos from 15 on; volta 10
  // gives "desfeito" and keeps the original ateISO.
  const estado = volta <= remanejo.deISO ? 'desfeito' : 'encerrado'
  // Days already worked before volta stay at the destination. Only turnos in the list received can
  // be removed, so the caller must bring all those from volta on.
  const saem = turnosDoRemanejo.filter(({ remanejoId, data }) => remanejoId === remanejo.id && data >= volta)
  const lote = novoLote(bancoDeDados).atualizar(docDoAmbiente(REMANEJOS, remanejo.id), {
    estado,
    encerradoPor: { ...autor, motivo, aPartirDe: volta },
    ...(estado === 'encerrado' && { ateISO: somarDias(volta, -1) }),
    atualizadoEm: autor.em,
  })
  for (const { id } of saem) lote.apagar(docDoAmbiente('turnos', id))
  // Keeps in the audit entry what each removed turno was, with null or an empty string where the
  // field was absent.
  const turnosQueSairam = saem.map(({ id, estado = null, horario = '' }) => ({ id, estado, horario }))
  const contado = { estado, motivoDeEncerrar: motivo, volta, turnosQueSairam }
  contarNaGravacao(lote, {
    acao: 'alteracao',
    colecao: REMANEJOS,
    docId: remanejo.id,
    antes: remanejo,
    depois: contado,
  })
  await lote.confirmar()
  return estado
}

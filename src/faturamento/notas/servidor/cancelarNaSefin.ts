/*
 * Carries a requested cancellation to its end at the Sefin. cancelarNaSefin tries the direct
 * cancellation first, and then the fiscal analysis if the refusal allows it; consultarAnalise
 * later looks for the city's decision. An empty list of refusals means the event was accepted.
 */
import { haUmMinuto } from './emitirNaSefin'
import { houve, mudarNota, type NotaEmCurso, numaRecusaSo } from './notaEmCurso'
import type { Sefin } from './sefin'
import { EVENTOS, type TipoDoPedido, xmlDoPedidoDeEvento } from './xmlDaNota'

const SO_COM_ANALISE = ['E0822', 'E0823']

/**
 * Number of the current analysis: after one denial it is 2, so the event of the first round is not
 * taken for that of the second.
 */
const analiseDaVez = ({ nota }: NotaEmCurso) => (nota.analisesNegadas ?? 0) + 1

/** Um pedido repetido depois de uma queda é recusado: antes de crer na recusa, vê-se se o evento já está lá. */
export async function cancelarNaSefin(emCurso: NotaEmCurso, sefin: Sefin): Promise<unknown> {
  const { nota } = emCurso
  const chave = nota.chaveAcesso!
  const pedir = (tipo: TipoDoPedido) =>
    sefin.registrarEvento(chave, tipo, sefin.assinar(xmlDoPedidoDeEvento(nota, tipo, haUmMinuto())))

  const doCancelamento = await pedir(EVENTOS.cancelar)
  if (!doCancelamento.length || (await sefin.temEvento(chave, EVENTOS.cancelar)))
    return mudarNota(emCurso, { situacao: 'cancelada' })
  // Only these two codes open the way to analysis. With any other refusal there is no second
  // request, and the first answer stands.
  const recusas = houve(doCancelamento, ...SO_COM_ANALISE) ? await pedir(EVENTOS.pedirAnalise) : doCancelamento
  if (!recusas.length || (await sefin.temEvento(chave, EVENTOS.pedirAnalise, analiseDaVez(emCurso))))
    return mudarNota(emCurso, { situacao: 'em_analise_fiscal' })
  return mudarNota(emCurso, {
    situacao: 'cancelamento_indeferido',
    negadoPor: 'sefin',
    cancelamento: { ...nota.cancelamento!, recusa: numaRecusaSo(recusas) },
  })
}

export async function consultarAnalise(emCurso: NotaEmCurso, sefin: Sefin): Promise<unknown> {
  const chave = emCurso.nota.chaveAcesso!
  const vez = analiseDaVez(emCurso)
  if (await sefin.temEvento(chave, EVENTOS.deferido)) return mudarNota(emCurso, { situacao: 'cancelada' })
  if (await sefin.temEvento(chave, EVENTOS.indeferido, vez))
    return mudarNota(emCurso, { situacao: 'cancelamento_indeferido', negadoPor: 'prefeitura', analisesNegadas: vez })
  // Still undecided: writes only if a failure is on record, so a quiet round leaves the nota
  // untouched.
  if (emCurso.nota.ultimaFalha) await mudarNota(emCurso, {})
}

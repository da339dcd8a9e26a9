/*
 * Carries one planned batch from connector to government: obtain the connector, prepare and sign,
 * deliver, and consult straight away if a protocol came back. Preparation ends in its own mesa
 * callback before delivery starts, so the batch is already recorded when the network call is made.
 * Failures become postponements with a reason. The plan needs at least one event, because the
 * first one chooses the connector.
 */
import { agoraEmISO } from '@/data/calendario/fuso'
import { FalhaDoGoverno } from '@/data/servidor/governo/chamarOGoverno'
import type { LoteEsocial } from '../../tipos'
import type { ConectorDoEsocial } from '../governo/conector'
import { lerRetornoDoLote } from '../governo/lote'
import { consultarLote, guardarResposta } from './consultarLote'
import { adiar, devolverAFila, loteFoiRecusado, mensagemDe, mudarLote, recusarLote } from './desfechos'
import type { EventoACaminho } from './planejarLotes'
import { osQuePodemSeguir, prepararLote } from './prepararLote'
import type { Volta } from './volta'

/** O protocolo, se o governo ficou com o lote. */
async function entregar(volta: Volta, conector: ConectorDoEsocial, lote: LoteEsocial, xml: string) {
  try {
    const resposta = await conector.enviar(xml)
    const retorno = lerRetornoDoLote(resposta)
    const { codigo, descricao } = retorno
    // Any other code yields an empty protocol, and unless the batch was refused outright its
    // events return to the queue in doubt.
    const protocolo = codigo === '201' || codigo === '202' ? retorno.protocolo : ''
    await volta.naMesa(async mesa => {
      guardarResposta(mesa, lote.id, resposta)
      if (loteFoiRecusado(retorno)) return recusarLote(mesa, lote.id, retorno)
      if (!protocolo) return devolverAFila(mesa, lote.id, retorno, true)
      const enviadoEm = agoraEmISO()
      mudarLote(mesa, lote.id, { situacao: 'enviado', protocolo, enviadoEm, resposta: { codigo, descricao } })
      for (const id of lote.eventos) mesa.mudarEvento(id, { protocolo })
    })
    return protocolo
  } catch (erro) {
    // Just a FalhaDoGoverno can state that nothing arrived. Any other error, including one raised
    // while recording the answer, counts as possibly delivered.
    const podeTerChegado = !(erro instanceof FalhaDoGoverno) || erro.podeTerChegado
    await volta.naMesa(mesa =>
      devolverAFila(mesa, lote.id, { codigo: '', descricao: mensagemDe(erro) }, podeTerChegado),
    )
    return ''
  }
}

export async function enviarLote(volta: Volta, plano: readonly EventoACaminho[]): Promise<void> {
  // The failure is kept as a value so the events can be postponed with its message.
  const conector = await volta.conector(plano[0]!).catch((erro: Error) => erro)
  if (conector instanceof Error)
    return volta.naMesa(async mesa => {
      // Nothing was sent on this attempt, so no new doubt is added.
      for (const evento of await osQuePodemSeguir(mesa, plano)) adiar(mesa, evento, conector.message)
    })
  const preparado = await volta.naMesa(mesa => prepararLote(mesa, plano, conector))
  if (!preparado) return
  const protocolo = await entregar(volta, conector, preparado.lote, preparado.xml)
  if (protocolo) await consultarLote(volta, { ...preparado.lote, protocolo })
}

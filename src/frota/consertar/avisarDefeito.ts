/*
 * Sends a driver's defect notice and returns the sentence to show, which depends on whether the
 * server has the record or the device still holds it. The photos enter the queue first, then the
 * record is written, and their upload starts only if the write was not refused.
 */
import { agoraEmISO } from '@/data/calendario/fuso'
import { descartarDaFila, enviarFotosPendentes, guardarFotosNaFila } from '@/data/fotos/filaDeFotos'
import { gravarEmLote } from '@/data/gravacao/lote'
import { gravarComPendencia } from '@/data/offline/gravarComPendencia'
import { dispensarPendencia } from '@/data/offline/pendencias'
import type { PessoaDaFrota } from '../tipos'
import { type AvisoDeDefeito, montarAvisoDeDefeito } from './manutencao'

const ESPERA_DA_GRAVACAO_MS = 2_500

/** O servidor recusou, e nada ficou. */
export class AvisoRecusado extends Error {}

interface Envio {
  id: string
  aviso: AvisoDeDefeito
  /** As imagens, pelos caminhos que o aviso cita. */
  fotos: ReadonlyMap<string, string>
  autor: PessoaDaFrota
}

export async function avisarDefeito({ id, aviso, fotos, autor }: Envio): Promise<string> {
  const registro = montarAvisoDeDefeito(aviso, autor, agoraEmISO())
  // Uses the paths of the built record, already cut to six, so an image beyond the limit is not
  // queued. Each of those paths must have an entry in the map.
  await guardarFotosNaFila(registro.fotos.map(caminho => ({ caminho, dataUrl: fotos.get(caminho)! })))
  const gravacao = gravarEmLote([{ name: 'frota_manutencoes', id, data: registro, criar: true }])
  const desfecho = await gravarComPendencia(gravacao, ESPERA_DA_GRAVACAO_MS, `Aviso de defeito ${aviso.placa}`)
  if (desfecho.rejeitado) {
    // A refusal undoes both local traces, the pending entry if there is one and the queued photos,
    // before throwing.
    if (desfecho.pendenciaId) dispensarPendencia(desfecho.pendenciaId)
    await descartarDaFila(registro.fotos)
    throw new AvisoRecusado('O sistema recusou o aviso. Nada foi gravado — avise quem cuida da frota por telefone.')
  }
  void enviarFotosPendentes()
  if (desfecho.sincronizado)
    return registro.podeRodar
      ? 'Aviso enviado para quem cuida da frota.'
      : `Aviso enviado. O ${aviso.placa} fica parado até quem cuida da frota dar a baixa.`
  const guardado = 'Aviso guardado no aparelho (sem internet). Ele sobe sozinho quando o sinal voltar.'
  return registro.podeRodar
    ? guardado
    : `${guardado} Até lá, outra pessoa ainda pode levar o ${aviso.placa}: avise já quem cuida da frota.`
}

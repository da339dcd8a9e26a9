import { gzipSync } from 'node:zlib'
import { rastroDoErro } from '@nuvem/servidor/falhas'
import { COLECOES_DA_FILA } from '../../eventos/colecoes'
import type { MesaDoEsocial } from '../../eventos/servidor/mesa'
import type { LoteEsocial } from '../../tipos'
import { lerRetornoDoLote, type RetornoDoLote } from '../governo/lote'
import {
  aplicarRetorno,
  daquiA,
  depoisDaFalha,
  devolverAFila,
  encerrarLote,
  loteFoiRecusado,
  mensagemDe,
  mudarLote,
  recusarLote,
} from './desfechos'
import type { Volta } from './volta'

const ESPERA_EM_SEGUNDOS = { menor: 5, maior: 3_600 }

/** Comprimida: com os totalizadores, a resposta a um lote pode passar do que cabe num documento. */
export function guardarResposta(mesa: MesaDoEsocial, loteId: string, resposta: string): void {
  const gzip = gzipSync(resposta).toString('base64')
  mesa.t.gravar(`${mesa.raiz}/${COLECOES_DA_FILA.respostas}/${loteId}`, { gzip })
}

async function aplicarConsulta(mesa: MesaDoEsocial, loteId: string, retorno: RetornoDoLote): Promise<void> {
  const { codigo, descricao, segundosDeEspera, porId } = retorno
  if (codigo === '101') {
    const espera = Math.min(Math.max(segundosDeEspera, ESPERA_EM_SEGUNDOS.menor), ESPERA_EM_SEGUNDOS.maior)
    mudarLote(mesa, loteId, { resposta: { codigo, descricao }, proximaConsultaEm: daquiA(espera), falhas: 0 })
  } else if (codigo === '201' || codigo === '202')
    await encerrarLote(mesa, loteId, 'processado', retorno, evento =>
      aplicarRetorno(mesa, evento, porId.get(evento.idEvento ?? '')),
    )
  else if (loteFoiRecusado(retorno)) await recusarLote(mesa, loteId, retorno)
  // Com a consulta recusada ou o lote perdido lá dentro, só o reenvio diz o que houve.
  else await devolverAFila(mesa, loteId, retorno, true)
}

/** Sem uma resposta que se leia, o lote continua no governo e se pergunta de novo mais tarde. */
export async function consultarLote(volta: Volta, lote: LoteEsocial): Promise<void> {
  try {
    const resposta = await (await volta.conector(lote)).consultar(lote.protocolo ?? '')
    const retorno = lerRetornoDoLote(resposta)
    await volta.naMesa(mesa => {
      guardarResposta(mesa, lote.id, resposta)
      return aplicarConsulta(mesa, lote.id, retorno)
    })
  } catch (erro) {
    volta.meios.registro.error({ lote: lote.id, erro: rastroDoErro(erro) }, 'a consulta ao eSocial falhou')
    const falhas = (lote.falhas ?? 0) + 1
    const resposta = { codigo: '', descricao: mensagemDe(erro) }
    await volta.naMesa(async mesa =>
      mudarLote(mesa, lote.id, { resposta, falhas, proximaConsultaEm: depoisDaFalha(falhas) }),
    )
  }
}

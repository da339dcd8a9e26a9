/*
 * Registers the S-2299 event and chooses where its draft comes from. A previous entry with a
 * transfer id is rebuilt from the transfer record; otherwise the source is the confirmed severance
 * of the person's record. Excluding the event cancels the severance, except for transfers.
 */
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { noContratoDaSaida } from '@/folha/rescisao/noContratoDaSaida'
import { COLECAO_RESCISOES, type Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import { COLECOES_DO_ESOCIAL } from '../../../eventos/colecoes'
import { tipoDeEvento } from '../../../eventos/servidor/tipoDeEvento'
import { fichaPedida } from '../../servidor/daPessoa'
import type { TransferenciaEntreEmpresas } from '../../transferencia/transferencia'
import type { EntradaDoDesligamento } from '../desligamento'
import { montarS2299 } from '../montarS2299'
import { rascunhoDaSaidaPorTransferencia } from '../rascunhoDoDesligamento'
import { prepararRescisao } from './prepararRescisao'
import { cancelarRescisao } from './voltaAoQuadro'

export default tipoDeEvento<EntradaDoDesligamento>({
  montar: montarS2299,
  depoisDeAceito: 'retifica',
  async preparar({ empresa, referencia, anterior }, mesa) {
    // No previous entry means a first draft, which takes the severance path below.
    const { transferenciaId, dtDeslig } = anterior?.entrada ?? {}
    const deAgora = await fichaPedida(mesa, referencia.funcionarioId)
    // Someone who came back later has a newer contract on the record; a known day makes the draft
    // use the contract of that exit.
    const ficha = dtDeslig ? noContratoDaSaida(deAgora, dtDeslig) : deAgora
    if (transferenciaId) {
      const registro = await mesa.ler<TransferenciaEntreEmpresas>(COLECOES_DO_ESOCIAL.transferencias, transferenciaId)
      // A transfer that is missing or no longer done has no exit to declare.
      if (registro?.situacao !== 'feita') throw new RecusaDoEsocial('Esta transferência já foi desfeita.')
      return rascunhoDaSaidaPorTransferencia(ficha, registro, await mesa.empresa(registro.empresaDestinoId))
    }
    const rescisao = ficha.rescisaoId ? await mesa.ler<Rescisao>(COLECAO_RESCISOES, ficha.rescisaoId) : null
    // A redone event must match the confirmed severance by day: an earlier entry of 2024-03-15 is
    // refused if the record now points to a severance of 2024-05-10. A missing severance falls
    // here too.
    if (rescisao?.situacao !== 'confirmada' || (dtDeslig && dtDeslig !== rescisao.dtDeslig))
      throw new RecusaDoEsocial('O desligamento sai do acerto confirmado: confirme-o na aba Saída da ficha.')
    // A rectified statement takes precedence over the original one.
    return prepararRescisao(mesa, ficha, empresa, rescisao.origemRetificada ?? rescisao.origem)
  },
  async aoExcluir(evento, mesa, exclusao) {
    const { dtDeslig, transferenciaId } = evento.entrada!
    // An exit by transfer has no severance to cancel, so its exclusion changes nothing here.
    if (!transferenciaId) await cancelarRescisao(mesa, evento, dtDeslig, exclusao)
  },
})

import type { Banco } from '@nuvem/servidor/banco'
import { chegouDepoisDe } from '../../quandoChegou'
import type { OcorrenciaDoEvento, PresencaDeEvento, RelatorioDaNoite } from '../../tipos'
import { fechadoDesde } from '../relatorio'
import { caminhoDoRelatorio } from './relatorioNaMesa'

/** O relatório já fechado pede, na lista, que alguém o abra: a casa não lê o que chegou depois. */
export const anotarQueChegouDepois = (
  banco: Banco,
  ambiente: string,
  registro: PresencaDeEvento | OcorrenciaDoEvento,
): Promise<void> =>
  banco.transacao(async t => {
    const caminho = caminhoDoRelatorio(ambiente, registro.eventoId)
    const relatorio = await t.ler<RelatorioDaNoite>(caminho)
    if (relatorio && chegouDepoisDe(registro, fechadoDesde(relatorio))) t.atualizar(caminho, { chegouDepois: true })
  })

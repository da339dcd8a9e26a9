import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { chegouDepoisDe } from '../../quandoChegou'
import type { PresencaDeEvento, RelatorioDaNoite } from '../../tipos'
import { fechadoDesde } from '../relatorio'
import { caminhoDoRelatorio } from './relatorioNaMesa'

/** Um tablet sem rede conta tarde quem entrou: o relatório já fechado pede, na lista, que alguém o abra. */
export default gatilho<PresencaDeEvento>({
  colecao: 'eventos_presencas',
  quando: ({ antes, depois }) => !antes && !!depois,
  executar: ({ ambiente, depois }, { banco }) =>
    banco.transacao(async t => {
      const caminho = caminhoDoRelatorio(ambiente, depois!.eventoId)
      const relatorio = await t.ler<RelatorioDaNoite>(caminho)
      if (relatorio && chegouDepoisDe(depois!, fechadoDesde(relatorio))) t.atualizar(caminho, { chegouDepois: true })
    }),
})

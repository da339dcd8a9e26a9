/*
 * Runs when an alteration is created: it adds a short entry to the lap it was found on, then
 * passes the news on to the central. The entry is written first, inside a transaction, and the
 * notice waits for it.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { AlteracaoDaRonda } from '../../tipos'
import { avisarACentral } from './avisarACentral'

/** O que o vigilante achou conta-se na volta em que o achou, e à central. */
export default gatilho<AlteracaoDaRonda>({
  colecao: 'rondas_alteracoes',
  quando: ({ antes, depois }) => !antes && !!depois,
  async executar({ ambiente, id, depois }, meios) {
    const { execucaoId, rondaNome, categoria, guardaNome, em, data } = depois!
    await meios.banco.transacao(async t => {
      const caminho = `orgs/${ambiente}/rondas_execucoes/${execucaoId}` as const
      const execucao = await t.ler(caminho)
      const { alteracoes = [] } = execucao ?? {}
      // Looking for the id first means a repeated run does not add the entry twice. If the lap
      // does not exist nothing is written, but the notice below is still attempted.
      if (execucao && !alteracoes.some(contada => contada.id === id))
        t.atualizar(caminho, { alteracoes: [...alteracoes, { id, em, data }] })
    })
    await avisarACentral(meios, ambiente, {
      colecao: 'rondas_alteracoes',
      registro: { ...depois!, id },
      titulo: `${rondaNome}: ${categoria}`,
      guarda: guardaNome,
      em,
    })
  },
})

/*
 * At minute 17 of each hour, gives a new `chamada` to the downloads still 'andando', so that those
 * halted by a failure or by the day's limit get another turn; orgs without any download are
 * skipped.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { rotina } from '@nuvem/servidor/funcoes/funcao'
import { COLECOES_DA_BAIXA_DO_ESOCIAL } from '../../eventos/colecoes'
import type { BaixaDoEsocial } from '../tipos'

export default rotina({
  quando: '17 * * * *',
  async executar({ banco }) {
    const comBaixas = await banco.ambientesCom([{ colecao: COLECOES_DA_BAIXA_DO_ESOCIAL.empresas }])
    for (const { id: orgId } of await banco.buscar('orgs')) {
      if (!comBaixas.has(orgId)) continue
      const colecao = `orgs/${orgId}/${COLECOES_DA_BAIXA_DO_ESOCIAL.empresas}` as const
      for (const { id, situacao } of await banco.buscar<BaixaDoEsocial>(colecao))
        if (situacao === 'andando') await banco.atualizar(`${colecao}/${id}`, { chamada: novoId() })
    }
  },
})

/*
 * Compares the posto before and after a write, and acts when contratoId changed while a closing
 * day is set; a transaction then rereads the current records before deciding.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Posto } from '@/escalas/tipos'
import type { Contrato } from '../../tipos'
import { acabaAntes, type EncerramentoDeContrato } from '../contratoSituacao'
import { manterPostoAberto } from './fecharPosto'

/** O posto que ia fechar com o contrato, e a que se deu outro que continua, já não fecha. */
export default gatilho<Posto>({
  colecao: 'postos',
  quando: ({ antes, depois }) =>
    !!antes?.contratoId && !!depois?.contratoId && !!depois.fechaEm && antes.contratoId !== depois.contratoId,
  executar({ ambiente, id }, { banco }) {
    const raiz = `orgs/${ambiente}`
    return banco.transacao(async t => {
      const posto = await t.ler<Posto>(`${raiz}/postos/${id}`)
      const contrato = await t.ler<Contrato>(`${raiz}/contratos/${posto?.contratoId}`)
      // The posto may have changed again since the event. One that lost its closing day, or whose
      // contract has a different clienteId, keeps whatever state it has now.
      if (!posto?.fechaEm || contrato?.clienteId !== posto.clienteId) return
      const encerramentos = await t.buscar<EncerramentoDeContrato>(`${raiz}/contratos_encerramentos`, {
        filtros: [['contratoId', '==', contrato.id]],
      })
      if (!acabaAntes(contrato, encerramentos, posto.fechaEm))
        manterPostoAberto(t, { ambiente, posto, dia: posto.fechaEm })
    })
  },
})

/*
 * Once a minute, finds the tenants with open batches, queued or waiting events, or Reinf events
 * that are due, and calls the queue for them. One query across tenants narrows the list before
 * anything is asked tenant by tenant. Nothing is sent from here.
 */
import type { Procurado } from '@nuvem/servidor/armazem/porta'
import { rotina } from '@nuvem/servidor/funcoes/funcao'
import { LOTES_EM_ABERTO } from '@/cadastro/esocial/situacoes'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import { naMesaDoServidor } from '../../eventos/servidor/mesa'
import { COM_HORA_MARCADA, eventosDaVez } from '../../reinf/servidor/eventosDaVez'
import { COLECOES_DA_REINF } from '../../reinf/tipos'

type ACaminho = Required<Procurado>

const LOTES: ACaminho = {
  colecao: COLECOES_DO_ESOCIAL.lotes,
  filtros: [['situacao', 'in', [...LOTES_EM_ABERTO]]],
}
const EVENTOS: ACaminho = {
  colecao: COLECOES_DO_ESOCIAL.eventos,
  filtros: [['situacao', 'in', ['na_fila', 'aguardando_dependencia']]],
}
const DA_REINF: ACaminho = { colecao: COLECOES_DA_REINF.eventos, filtros: [COM_HORA_MARCADA] }

/** Para as consultas e as novas tentativas. O inquilino sem nada a caminho não custa nada. */
export default rotina({
  quando: '* * * * *',
  async executar({ banco }) {
    // These filters look at the situation and not at the next consultation time, so a batch told
    // to wait ten minutes still gets its tenant called every minute.
    const comAlgo = await banco.ambientesCom([LOTES, EVENTOS, DA_REINF])
    for (const { id: orgId } of await banco.buscar('orgs')) {
      if (!comAlgo.has(orgId)) continue
      // Existence is enough, hence the limit of 1; the || below stops at the first hit and spares
      // the remaining queries.
      const ha = async ({ colecao, filtros }: ACaminho) =>
        (await banco.buscar(`orgs/${orgId}/${colecao}`, { filtros, limite: 1 })).length > 0
      if ((await ha(LOTES)) || (await ha(EVENTOS)) || (await eventosDaVez(banco, orgId)).length)
        await naMesaDoServidor(banco, orgId, async mesa => mesa.chamarAFila())
    }
  },
})

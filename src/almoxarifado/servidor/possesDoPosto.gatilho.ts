import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Posto } from '@/escalas/tipos'
import { quemTem } from '../saldos/posse'
import type { PosseGuardada } from '../saldos/posseGuardada'

/** O que está num posto, e com quem lá trabalha, passa com ele ao cliente novo. */
export default gatilho<Posto>({
  colecao: 'postos',
  quando: ({ antes, depois }) => !!antes && !!depois && (antes.clienteId || null) !== (depois.clienteId || null),
  async executar({ ambiente, id }, { banco }) {
    const { refazerPosse } = await import('./refazerPosse')
    const filtros: ['destino.postoId', '==', string][] = [['destino.postoId', '==', id]]
    for (const { destino } of await banco.buscar<PosseGuardada>(`orgs/${ambiente}/almox_posses`, { filtros }))
      await refazerPosse(banco, ambiente, quemTem(destino)!)
  },
})

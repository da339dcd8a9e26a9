import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { quemTem } from '../saldos/posse'
import type { PosseGuardada } from '../saldos/posseGuardada'
import { refazerPosse } from './refazerPosse'

/** As que se contaram antes de as devoluções abaterem por ordem, como as de uma cópia trazida de volta. */
export default rotinaPorAmbiente({
  quando: '*/10 * * * *',
  async executar({ ambiente }, { banco }) {
    const antigas = await banco.buscar<PosseGuardada>(`orgs/${ambiente}/almox_posses`, {
      filtros: [['emOrdem', '==', null]],
    })
    for (const { destino } of antigas) {
      const dono = quemTem(destino)
      if (dono) await refazerPosse(banco, ambiente, dono)
    }
  },
})

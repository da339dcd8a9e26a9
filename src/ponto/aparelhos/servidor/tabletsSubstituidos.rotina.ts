import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import type { PerfilDoTablet } from './pareamentos'

const PARA_ENTREGAR_MS = 30 * 86_400_000

/** O tablet que saiu do lugar teve um mês para entregar as batidas que guardava. */
export default rotinaPorAmbiente({
  quando: '20 4 * * *',
  async executar({ ambiente }, { banco, contas }) {
    const usuarios = `orgs/${ambiente}/usuarios` as const
    const tablets = await banco.buscar<PerfilDoTablet>(usuarios, { filtros: [['role', '==', 'Dispositivo']] })
    for (const { id, substituidoEmMs = Number.POSITIVE_INFINITY } of tablets)
      if (substituidoEmMs < Date.now() - PARA_ENTREGAR_MS) {
        await banco.apagar(`${usuarios}/${id}`)
        await contas.apagar(id)
      }
  },
})

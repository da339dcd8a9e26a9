import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import type { DespesaDeCampo } from '../tipos'
import { conferirReembolso } from './conferirReembolso'

/** Os aprovados antes de se guardar se a conta se cancelou, como os de uma cópia trazida de volta. */
export default rotinaPorAmbiente({
  quando: '*/10 * * * *',
  async executar({ ambiente }, { banco }) {
    const porConferir = await banco.buscar<DespesaDeCampo>(`orgs/${ambiente}/despesas_campo`, {
      filtros: [
        ['situacao', '==', 'aprovada'],
        ['reembolsoCancelado', '==', null],
      ],
    })
    for (const { id } of porConferir) await conferirReembolso(banco, ambiente, id)
  },
})

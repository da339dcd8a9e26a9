import type { Filtro } from '@nuvem/comum/consulta'
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import type { DespesaDeCampo } from '../tipos'
import { conferirReembolso } from './conferirReembolso'

const POR_CONFERIR: Filtro[] = [
  ['situacao', '==', 'aprovada'],
  ['reembolsoCancelado', '==', null],
]

/** Os aprovados antes de se guardar se a conta se cancelou, como os de uma cópia trazida de volta. */
export default rotinaPorAmbiente({
  quando: '*/10 * * * *',
  ondeHaTrabalho: () => [{ colecao: 'despesas_campo', filtros: POR_CONFERIR }],
  async executar({ ambiente }, { banco }) {
    const porConferir = await banco.buscar<DespesaDeCampo>(`orgs/${ambiente}/despesas_campo`, { filtros: POR_CONFERIR })
    for (const { id } of porConferir) await conferirReembolso(banco, ambiente, id)
  },
})

/*
 * Runs daily at 03:40 for each ambiente and deletes expired trail entries page by page, one batch
 * per page.
 */
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { DIAS_DO_RASTRO } from '../historico'

export default rotinaPorAmbiente({
  quando: '40 3 * * *',
  async executar({ ambiente, marcada }, { banco }) {
    const colecao = `orgs/${ambiente}/equipe_rastro` as const
    // The comparison is strict: an entry exactly 90 days old stays, one of 91 goes.
    const filtros: [string, '<', string][] = [['dia', '<', somarDias(diaNoFuso(marcada), -DIAS_DO_RASTRO)]]
    for await (const pagina of banco.paginas(colecao, { filtros }, 500)) {
      const lote = banco.lote()
      for (const { id } of pagina) lote.apagar(`${colecao}/${id}`)
      await banco.escrever(lote)
    }
  },
})

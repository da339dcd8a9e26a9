import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { colecaoDosLotes, DIAS_DO_LOTE, type LoteGuardado } from './lote'

/** Um lote diz o título de cada documento, e o de quem desistiu a meio ainda tem a assinatura. */
export default rotinaPorAmbiente({
  quando: '40 3 * * *',
  async executar({ ambiente }, { banco, arquivos }) {
    const colecao = colecaoDosLotes(ambiente)
    const limite = new Date(Date.now() - DIAS_DO_LOTE * 86_400_000).toISOString()
    const antigos = await banco.buscar<LoteGuardado>(colecao, { filtros: [['criadoEm', '<', limite]] })
    for (const { id, assinatura } of antigos) {
      if (assinatura.tipo === 'desenhada') await arquivos.apagar(assinatura.caminho).catch(() => {})
      await banco.apagar(`${colecao}/${id}`)
    }
  },
})

import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { COLECOES_DA_FILA } from '../../eventos/colecoes'

/** A fila só anda por aqui: um gatilho roda num processo de cada vez, e volta sozinho se o processo morrer no meio. */
export default gatilho<{ marca: string }>({
  colecao: COLECOES_DA_FILA.chamadas,
  async executar({ ambiente, colecao, id, depois }, meios) {
    const ultima = await meios.banco.ler<{ marca: string }>(`orgs/${ambiente}/${colecao}/${id}`)
    // Há uma chamada mais nova logo atrás: basta a volta dela.
    if (ultima?.marca !== depois?.marca) return
    const { rodarAFila } = await import('./rodarAFila')
    await rodarAFila(meios, ambiente)
  },
})

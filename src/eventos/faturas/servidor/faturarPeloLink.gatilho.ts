import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Evento } from '../../tipos'
import { faturarAssinado } from './faturarAssinado'

/** Quando a casa assina no celular dela, ninguém da central está ali para pedir a fatura. */
export default gatilho<Evento>({
  colecao: 'eventos',
  quando: ({ antes, depois }) =>
    !!depois?.assinaturaLocal &&
    depois.assinaturaLocal.em !== antes?.assinaturaLocal?.em &&
    depois.assinaturaTokenUsadoEm === depois.assinaturaLocal.em,
  async executar({ ambiente, id }, meios) {
    const { explicacao } = await faturarAssinado(meios, ambiente, id, null)
    if (explicacao) console.warn(`[eventos] a casa assinou ${id}, mas a fatura não foi emitida: ${explicacao}`)
  },
})

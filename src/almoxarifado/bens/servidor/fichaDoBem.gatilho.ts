import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { AnexoDoBem, EventoDoAtivo } from '../../tipos'
import { refazerFicha } from './refazerFicha'

export default gatilho<EventoDoAtivo | AnexoDoBem>({
  colecao: ['ativos_eventos', 'patrimonio_anexos'],
  quando: ({ antes, depois }) => antes?.tipo !== depois?.tipo,
  async executar({ ambiente, antes, depois }, { banco }) {
    const ativoId = (depois ?? antes)?.ativoId
    if (ativoId) await refazerFicha(banco, ambiente, ativoId)
  },
})

import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import type { LoteDePonto } from '@/ponto/lotes/tipos'
import { acertarDiasSemResposta, DIAS_A_REVER } from './acertarExtra'

/** O freelancer lotado que não respondeu ao dia, e bateu num relógio cujo arquivo só se importa no mês seguinte. */
export default gatilho<LoteDePonto>({
  colecao: 'pontos_lotes',
  quando: ({ antes, depois }) =>
    depois?.tipo === 'importacao' && !depois.desfeito && (antes?.gravados ?? 0) < depois.gravados,
  async executar({ ambiente, depois, em }, { banco }) {
    const { inicio, fim, pessoas } = depois!
    const de = [inicio, somarDias(diaNoFuso(em), -DIAS_A_REVER)].sort()[1]!
    const quem = pessoas.map(({ funcionarioId }) => funcionarioId)
    if (de <= fim) await acertarDiasSemResposta(banco, ambiente, { de, ate: fim }, em, quem)
  },
})

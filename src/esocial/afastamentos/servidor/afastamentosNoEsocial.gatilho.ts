import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { ORIGEM_FERIAS_AUTOMATICO } from '@/escalas/jornada/ausenciasPorDia'
import { codigoDeAfastamentoDoMotivo } from '../codigosDeAfastamento'

interface Registro {
  funcionarioId?: string
  status?: string
  origem?: string
  motivo?: string
}

/** O motivo mora no detalhe; da ocorrência só se sabe que não é falta nem dia de férias. */
function podeSerAfastamento(colecao: string, registro: Registro | null | undefined): boolean {
  if (!registro?.funcionarioId) return false
  if (colecao === 'ocorrencias_detalhe') return !!codigoDeAfastamentoDoMotivo(registro.motivo)
  return colecao !== 'ocorrencias' || (registro.status === 'Atestado' && registro.origem !== ORIGEM_FERIAS_AUTOMATICO)
}

export default gatilho<Registro>({
  colecao: ['ocorrencias', 'ocorrencias_detalhe', 'ferias', 'escalas_zeradas'],
  quando: ({ colecao, antes, depois }) => podeSerAfastamento(colecao, antes) || podeSerAfastamento(colecao, depois),
  async executar({ ambiente, antes, depois }, { banco }) {
    const { acompanharAfastamentos } = await import('./acompanharAfastamentos')
    const { tentarDeNovo } = await import('../../servidor/tentarDeNovo')
    for (const funcionarioId of new Set([antes?.funcionarioId, depois?.funcionarioId]))
      if (funcionarioId) {
        await acompanharAfastamentos(banco, ambiente, funcionarioId)
        await tentarDeNovo(banco, ambiente, ['funcionarioId', '==', funcionarioId])
      }
  },
})

import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { diaNoFuso } from '@/data/calendario/fuso'
import { type ComPassado, naData } from '@/data/passado/passado'
import type { Contrato } from '../../tipos'
import { passarPostos } from './passarPostos'

export default gatilho<Contrato & ComPassado>({
  colecao: 'contratos',
  quando: ({ antes, depois }) => !!antes?.clienteId && !!depois?.clienteId && antes.clienteId !== depois.clienteId,
  async executar({ ambiente, id: contratoId, antes, em }, { banco }) {
    const dia = diaNoFuso(em)
    const { clienteId: de } = naData(antes!, dia)
    if (de) await banco.transacao(t => passarPostos(t, { ambiente, contratoId, de, dia }))
  },
})

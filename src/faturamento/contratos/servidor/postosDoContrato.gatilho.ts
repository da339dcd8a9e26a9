import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { diaNoFuso } from '@/data/calendario/fuso'
import type { ComPassado } from '@/data/passado/passado'
import type { Contrato } from '../../tipos'
import { passarPostos } from './passarPostos'

export default gatilho<Contrato & ComPassado>({
  colecao: 'contratos',
  quando: ({ antes, depois }) => !!antes?.clienteId && !!depois?.clienteId && antes.clienteId !== depois.clienteId,
  executar({ ambiente, antes, depois, em }, { banco }) {
    const dia = diaNoFuso(em)
    // Como ficou nesta mudança, e não como está: a que já veio depois passa-os a seguir.
    return banco.transacao(t => passarPostos(t, { ambiente, era: antes!, ate: dia, contrato: depois!, dia }))
  },
})

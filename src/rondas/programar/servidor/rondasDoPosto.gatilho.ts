import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { type ComPassado, desdeQuandoVale } from '@/data/passado/passado'
import type { Posto } from '@/escalas/tipos'
import type { Ronda } from '../../tipos'

const clienteDe = ({ clienteId }: Pick<Ronda, 'clienteId'> | Pick<Posto, 'clienteId'>) => clienteId || null

/** As rondas vão com o posto: o cliente que o teve não recebe as noites do seguinte. */
export default gatilho<Posto & ComPassado>({
  colecao: 'postos',
  quando: ({ antes, depois }) => !!antes && !!depois && clienteDe(antes) !== clienteDe(depois),
  executar: ({ ambiente, id, antes, depois }, { banco }) =>
    banco.transacao(async t => {
      const raiz = `orgs/${ambiente}`
      const rondas = await t.buscar<Ronda>(`${raiz}/rondas`, { filtros: [['postoId', '==', id]] })
      // Como ficou nesta mudança, e não como está: a que já veio depois passa-as a seguir.
      const valeDesde = desdeQuandoVale(depois!, 'clienteId')
      for (const ronda of rondas.filter(uma => clienteDe(uma) === clienteDe(antes!)))
        t.atualizar(`${raiz}/rondas/${ronda.id}`, { clienteId: clienteDe(depois!), valeDesde })
    }),
})

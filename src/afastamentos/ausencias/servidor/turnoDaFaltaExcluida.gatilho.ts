import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Turno } from '@/escalas/tipos'
import type { Ocorrencia } from '../../tipos'

/** A falta lançada na Agenda recusa também o turno: excluída noutra tela, a pessoa volta a ser esperada no posto. */
export default gatilho<Ocorrencia>({
  colecao: 'ocorrencias',
  quando: ({ antes, depois }) => !!antes?.funcionarioId && !depois,
  executar: ({ ambiente, id, antes }, { banco }) =>
    banco.transacao(async t => {
      const turnos = await t.buscar<Turno>(`orgs/${ambiente}/turnos`, {
        filtros: [
          ['funcionarioId', '==', antes!.funcionarioId],
          ['data', '==', antes!.data],
        ],
      })
      for (const turno of turnos)
        if (turno.faltaId === id && turno.estado === 'recusado')
          t.atualizar(`orgs/${ambiente}/turnos/${turno.id}`, {
            estado: 'publicado',
            respondidoPelaCentral: false,
            respondidoEm: null,
            faltaId: null,
          })
    }),
})

import { SEMPRE } from '@nuvem/comum/anteriores'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { somarDias } from '@/data/calendario/dias'
import { type ComPassado, desdeQuandoVale, naData } from '@/data/passado/passado'
import { anotarDaRotina } from '@/data/servidor/trilha'
import type { Posto } from '@/escalas/tipos'
import { normalizarPostos, postosDoRelogio } from '../../bater/postosDoRelogio'
import type { DispositivoPareado } from '../../tipos'

type PostoComPassado = Posto & ComPassado

/** Os que deixaram o cliente com este posto: o primeiro que aqui chega já encontra todos do outro. */
function passaramCom(posto: PostoComPassado, de: string) {
  const desde = desdeQuandoVale(posto, 'clienteId')
  return (outro: PostoComPassado): boolean => {
    if (outro.id === posto.id) return true
    if (desdeQuandoVale(outro, 'clienteId') !== desde) return false
    // De uma correção não fica passado, e só o contrato diz quais foram juntos.
    return desde === SEMPRE
      ? !!posto.contratoId && outro.contratoId === posto.contratoId && outro.clienteId === posto.clienteId
      : naData(outro, somarDias(desde, -1)).clienteId === de
  }
}

/**
 * O relógio que atende todos os postos de um cliente não sabe que um deles passou a outro, e na manhã seguinte recusaria a equipe
 * inteira: fica, pelo nome, com os que atendia até então.
 */
export default gatilho<PostoComPassado>({
  colecao: 'postos',
  quando: ({ antes, depois }) => !!antes?.clienteId && !!depois && antes.clienteId !== depois.clienteId,
  executar: ({ ambiente, id, antes, depois }, { banco }) =>
    banco.transacao(async t => {
      const raiz = `orgs/${ambiente}`
      const de = antes!.clienteId
      const doCliente = await t.buscar<DispositivoPareado>(`${raiz}/dispositivos`, {
        filtros: [['clienteId', '==', de]],
      })
      const deTodos = doCliente.filter(relogio => relogio.tipo !== 'eventos' && !postosDoRelogio(relogio).length)
      if (!deTodos.length) return
      const foiJunto = passaramCom({ ...depois!, id }, de)
      const postos = await t.buscar<PostoComPassado>(`${raiz}/postos`)
      const atendidos = normalizarPostos(
        postos.filter(posto => posto.clienteId === de || foiJunto(posto)).map(posto => posto.id),
      )
      for (const relogio of deTodos) {
        t.atualizar(`${raiz}/dispositivos/${relogio.id}`, atendidos)
        anotarDaRotina(t, ambiente, {
          acao: 'alteracao',
          colecao: 'dispositivos',
          docId: relogio.id,
          antes: relogio,
          depois: { ...relogio, ...atendidos },
        })
      }
    }),
})

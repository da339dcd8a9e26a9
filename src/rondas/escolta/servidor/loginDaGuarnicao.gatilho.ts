/*
 * Keeps the logins in mission crews in step with the user records. A change of funcionarioId or
 * ativo picks the missions whose crew has one of the files concerned, and their uid and equipeUids
 * are recomputed together.
 */
import { iguais } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import { loginsPorFicha } from '../cadastros'
import { uidsDaGuarnicao } from '../formularioDaEscolta'
import { corrigirPlanejadas } from './corrigirPlanejadas'

/** É pelo login que a missão aparece no telefone, e quem está na guarnição pode só o ter depois de ela se planejar. */
export default gatilho<PerfilDeUsuario>({
  colecao: 'usuarios',
  quando: ({ antes, depois }) => antes?.funcionarioId !== depois?.funcionarioId || antes?.ativo !== depois?.ativo,
  async executar({ ambiente, antes, depois }, { banco }) {
    // Both sides count: when a login moves from file A to file B, A's entry must lose it and B's
    // must gain it.
    const fichas = [antes?.funcionarioId, depois?.funcionarioId].flatMap(id => id || [])
    if (!fichas.length) return
    const daqui = ({ funcionarioId }: { funcionarioId: string }) => fichas.includes(funcionarioId)
    await corrigirPlanejadas(
      banco,
      ambiente,
      ({ equipe }) => equipe?.some(daqui),
      async (missao, t) => {
        const usuarios = await t.buscar<PerfilDeUsuario>(`orgs/${ambiente}/usuarios`, {
          filtros: [['funcionarioId', 'in', fichas]],
        })
        const logins = loginsPorFicha(usuarios)
        const equipe = missao.equipe.map(um => (daqui(um) ? { ...um, uid: logins.get(um.funcionarioId) ?? '' } : um))
        // A file left without a login gets '' as uid; null means nothing changed.
        return iguais(equipe, missao.equipe) ? null : { equipe, equipeUids: uidsDaGuarnicao(equipe) }
      },
    )
  },
})

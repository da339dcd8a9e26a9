import { passaNosFiltros } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Turno } from '@/escalas/tipos'
import type { EquipeDaRonda } from '../../tipos'
import { refazerEquipe, turnosPorPerto } from './refazerEquipe'

const vale = (turno: Turno | null): boolean => !!turno && turno.estado !== 'recusado'

/** De cada um da equipe, se está lá por ser do posto. */
const quemHa = ({ pessoas }: EquipeDaRonda) =>
  new Map(pessoas.map(({ funcionarioId, lotada }) => [funcionarioId, !!lotada]))

/** Quem cobre um dia faz a ronda do posto, com o rosto dele. */
export default gatilho<Turno>({
  colecao: 'turnos',
  quando: ({ antes, depois }) => {
    const { id, ...dados } = (depois ?? antes)!
    return vale(antes) !== vale(depois) && passaNosFiltros(turnosPorPerto(), { id, dados })
  },
  async executar({ ambiente, antes, depois }, { banco }) {
    const { postoId, funcionarioId } = (depois ?? antes)!
    // Publicar um período grava milhares, e quase todos são de quem já lá está.
    const equipe = (await banco.naMemoria(`orgs/${ambiente}/rondas_equipe`, quemHa)).get(postoId)
    const muda = vale(depois) ? !equipe?.has(funcionarioId) : equipe?.get(funcionarioId) === false
    if (equipe && muda) await refazerEquipe(banco, ambiente, [postoId])
  },
})

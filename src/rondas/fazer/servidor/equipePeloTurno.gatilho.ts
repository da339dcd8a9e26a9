import { passaNosFiltros } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { instanteDoDia } from '@/data/calendario/fuso'
import type { Turno } from '@/escalas/tipos'
import type { EquipeDaRonda } from '../../tipos'
import { refazerEquipe, turnosPorPerto } from './refazerEquipe'

const vale = (turno: Turno | null): boolean => !!turno && turno.estado !== 'recusado'

const quemHa = ({ pessoas }: EquipeDaRonda) =>
  new Map(pessoas.map(({ funcionarioId, lotada, fora = [] }) => [funcionarioId, { lotada, fora }]))

/** Quem cobre um dia faz a ronda do posto, com o rosto dele. */
export default gatilho<Turno>({
  colecao: 'turnos',
  quando: ({ antes, depois }) => {
    const { id, ...dados } = (depois ?? antes)!
    return vale(antes) !== vale(depois) && passaNosFiltros(turnosPorPerto(), { id, dados })
  },
  async executar({ ambiente, antes, depois }, { banco }) {
    const { postoId, funcionarioId, data, origem, estado } = (depois ?? antes)!
    // Publicar um período grava milhares, e quase todos são de quem já lá está nesse dia.
    const equipe = (await banco.naMemoria(`orgs/${ambiente}/rondas_equipe`, quemHa)).get(postoId)
    const dela = equipe?.get(funcionarioId)
    const meioDia = instanteDoDia(data, 12 * 60)
    const naFolga = dela?.fora.some(({ deMs, ateMs }) => deMs <= meioDia && meioDia < ateMs)
    const muda = vale(depois)
      ? !dela || naFolga
      : dela && (!dela.lotada || origem === 'avulso' || estado === 'recusado')
    if (equipe && muda) await refazerEquipe(banco, ambiente, [postoId])
  },
})

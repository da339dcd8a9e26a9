/*
 * Tells, for each person asked about, how they have turned up when scheduled: rate, jobs and
 * absences. The organisation's nights are loaded in the reduced form made by `soQuemFoiEscalado`,
 * the presences only for the people requested, and `frequenciaDoPrestador` works on both for one
 * person at a time.
 */
import type { Registro } from '@nuvem/servidor/banco'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { hoje } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { frequenciaDoPrestador, type NoiteCobrada } from '../../noite/contasDoPrestador'
import type { Evento } from '../../tipos'
import type { PresencaDeEvento } from '../../tiposDaNoite'

/**
 * Keeps only the fields of `NoiteCobrada`, and of each scheduled person just the id, since this
 * runs over the entire history. A night stored without `escalados` counts as an empty team.
 */
const soQuemFoiEscalado = ({ escalados, ...noite }: Registro<Evento>): NoiteCobrada => ({
  id: noite.id,
  data: noite.data,
  status: noite.status,
  encerradoEm: noite.encerradoEm,
  historicoEncerramentos: noite.historicoEncerramentos,
  horaChegada: noite.horaChegada,
  horaInicio: noite.horaInicio,
  escalados: (escalados ?? []).map(({ prestadorId }) => ({ prestadorId })),
})

export interface HistoricoDoDisponivel {
  taxa: number | null
  trabalhos: number
  faltas: number
}

/** Se quem se ofereceu costuma vir: conta-se por toda a história da pessoa, e não pelo período que a tela mostra. */
export default funcao({
  entrada: z.object({ prestadorIds: z.array(umId).max(1000) }),
  // The counts draw on all the nights, so partial access to the events isn't enough.
  quem: ator => ator.role !== 'Dispositivo' && leColecaoInteira('eventos', ator),
  async executar({ prestadorIds }, { banco, ator }): Promise<Record<string, HistoricoDoDisponivel>> {
    const raiz = `orgs/${ator.orgId}`
    const [noites, presencas] = await Promise.all([
      banco.naMemoria<Evento, NoiteCobrada>(`${raiz}/eventos`, soQuemFoiEscalado),
      prestadorIds.length
        ? banco.buscar<PresencaDeEvento>(`${raiz}/eventos_presencas`, {
            filtros: [['prestadorId', 'in', prestadorIds]],
          })
        : [],
    ])
    const eventos = [...noites.values()]
    // An id asked twice yields one key; an empty request yields an empty object.
    return Object.fromEntries(
      prestadorIds.map(id => {
        const { taxaComparecimento, totalTrabalhos, faltou } = frequenciaDoPrestador(id, eventos, presencas, hoje())
        return [id, { taxa: taxaComparecimento, trabalhos: totalTrabalhos, faltas: faltou }]
      }),
    )
  },
})

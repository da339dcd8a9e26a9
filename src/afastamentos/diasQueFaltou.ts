import type { Dia } from '@/data/calendario/dias'
import type { FeriadosDoAmbiente } from '@/escalas/agenda/feriadosDosPostos'
import { ausenciasPorDia } from '@/escalas/jornada/ausenciasPorDia'
import { folgaNaData } from '@/escalas/jornada/jornadaPorData'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { expedientesDosPostos } from '@/escalas/valendo/expedientes'
import { lotacoesValendo } from '@/escalas/valendo/lotacoesValendo'
import { ajustesPorDia } from '@/ponto/frequencia/frequenciaDaPessoa'
import { ehEntrada } from '@/ponto/frequencia/tiposDeBatida'
import { diaDaBatida } from '@/ponto/frequencia/turnosDeBatidas'
import type { AjusteDeFrequencia, Batida } from '@/ponto/tipos'
import type { Ocorrencia } from './tipos'

interface RegistrosDasFaltas {
  ausencias: readonly Ocorrencia[]
  ajustes: readonly AjusteDeFrequencia[]
  lotacoes: readonly Lotacao[]
  /** Os das lotações. */
  postos: readonly Posto[]
  config: FeriadosDoAmbiente
  /** Os dias que as folhas fechadas descontaram. */
  descontados: readonly Dia[]
  /** As dos meses em que houve descontos. */
  batidas: readonly Batida[]
}

/**
 * Os dias em que a pessoa tinha trabalho e faltou: os que alguém lançou, e os que a folha descontou sem que ninguém os lançasse, se
 * nada os explicou depois. Deles saem os dias de férias. De quem não tem escala, conta todo dia lançado.
 */
export function diasQueFaltou(registros: RegistrosDasFaltas): Dia[] {
  const { lotacoes, postos, config } = registros
  const expedientes = expedientesDosPostos({ postos, config })
  const pediaTrabalho = (dia: Dia) => {
    const noDia = lotacoesValendo(lotacoes, { de: dia, ate: dia }, { expedientes })
    return !noDia.length || noDia.some(lotacao => !folgaNaData(lotacao, dia))
  }
  const lancados = ajustesPorDia(registros.ajustes)
  const ausencias = ausenciasPorDia(registros.ausencias)
  const descontados = new Set(registros.descontados)
  const batidos = new Set(
    registros.batidas.flatMap(batida => (!batida.desconsiderada && ehEntrada(batida.tipo) ? diaDaBatida(batida) : [])),
  )
  const faltou = (dia: Dia) => {
    // Como na folha, o que o DP diz do dia vale mais do que as ausências dele.
    const lancado = lancados.get(dia)
    if (lancado) return lancado === 'falta'
    const doDia = ausencias.get(dia)
    return doDia ? doDia.some(({ status }) => status === 'Falta') : descontados.has(dia) && !batidos.has(dia)
  }
  const dias = new Set([...lancados.keys(), ...ausencias.keys(), ...descontados])
  return [...dias].filter(dia => faltou(dia) && pediaTrabalho(dia)).sort()
}

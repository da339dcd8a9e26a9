import { periodoDasFerias } from '@/cadastro/prazos/periodosDasFerias'
import type { Dia } from '@/data/calendario/dias'
import type { FeriadosDoAmbiente } from '@/escalas/agenda/feriadosDosPostos'
import { ehEntrada } from '@/escalas/batidas/tiposDeBatida'
import { diaDaBatida } from '@/escalas/batidas/turnosDeBatidas'
import { ausenciasPorDia } from '@/escalas/jornada/ausenciasPorDia'
import { folgaNaData } from '@/escalas/jornada/jornadaPorData'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { expedientesDosPostos } from '@/escalas/valendo/expedientes'
import { lotacoesValendo } from '@/escalas/valendo/lotacoesValendo'
import { ajustesPorDia } from '@/ponto/frequencia/frequenciaDaPessoa'
import type { AjusteDeFrequencia, Batida } from '@/ponto/tipos'
import type { Ferias, Ocorrencia } from './tipos'

interface FaltasLancadas {
  ausencias: readonly Ocorrencia[]
  ajustes: readonly AjusteDeFrequencia[]
}

/** Destes dias, os que têm falta lançada: à mão, que vale mais do que qualquer ausência e só sai se alguém a tirar, e em ausência. */
export function faltasDosDias({ ausencias, ajustes }: FaltasLancadas, dias: readonly Dia[]) {
  const lancados = ajustesPorDia(ajustes)
  const comFalta = ausenciasPorDia(ausencias.filter(({ status }) => status === 'Falta'))
  return {
    aMao: dias.filter(dia => lancados.get(dia) === 'falta'),
    emAusencia: dias.filter(dia => comFalta.has(dia)),
  }
}

interface EscalaDaPessoa {
  lotacoes: readonly Lotacao[]
  /** Os das lotações. */
  postos: readonly Posto[]
  config: FeriadosDoAmbiente
}

/** Se a escala da pessoa pede trabalho no dia; de quem não tem nenhuma, pede-o todos. */
export function pedeTrabalho({ lotacoes, postos, config }: EscalaDaPessoa): (dia: Dia) => boolean {
  const expedientes = expedientesDosPostos({ postos, config })
  return dia => {
    const noDia = lotacoesValendo(lotacoes, { de: dia, ate: dia }, { expedientes })
    return !noDia.length || noDia.some(lotacao => !folgaNaData(lotacao, dia))
  }
}

interface RegistrosDasFaltas extends FaltasLancadas, EscalaDaPessoa {
  ferias: readonly Ferias[]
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
  const pediaTrabalho = pedeTrabalho(registros)
  const lancados = ajustesPorDia(registros.ajustes)
  const ausencias = ausenciasPorDia(registros.ausencias)
  const descontados = new Set(registros.descontados)
  const batidos = new Set(
    registros.batidas.flatMap(batida => (!batida.desconsiderada && ehEntrada(batida.tipo) ? diaDaBatida(batida) : [])),
  )
  const deFerias = registros.ferias.flatMap(uma => periodoDasFerias(uma) ?? [])
  /** As férias e a batida podem ter-se registrado depois de paga a folha. */
  const explicou = (dia: Dia) => batidos.has(dia) || deFerias.some(({ inicio, fim }) => inicio <= dia && dia <= fim)
  const dias = [...new Set([...lancados.keys(), ...ausencias.keys(), ...descontados])]
  const faltas = faltasDosDias(registros, dias)
  const [aMao, emAusencia] = [new Set(faltas.aMao), new Set(faltas.emAusencia)]
  const faltou = (dia: Dia) => {
    // Como na folha, o que o DP diz do dia vale mais do que as ausências dele.
    if (lancados.has(dia)) return aMao.has(dia)
    return ausencias.has(dia) ? emAusencia.has(dia) : descontados.has(dia) && !explicou(dia)
  }
  return dias.filter(dia => faltou(dia) && pediaTrabalho(dia)).sort()
}

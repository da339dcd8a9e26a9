import type { Ferias } from '@/afastamentos/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, diasEntre, somarDias } from '@/data/calendario/dias'
import { diaNoFuso, instanteDoDia } from '@/data/calendario/fuso'
import { agendaPorPessoa } from '../agenda/agendaPorPessoa'
import type { FeriadosDoAmbiente } from '../agenda/feriadosDosPostos'
import { comOsTurnos, criarQuadro, diasSeguidos, SEM_TURNOS } from '../agenda/quadro'
import { horasDoTurno, idDoTurno } from '../agenda/turno'
import type { Ausencia } from '../jornada/ausenciasPorDia'
import { minutosDoHorario } from '../jornada/escala'
import type { Lotacao, Posto, Turno } from '../tipos'

export interface PeriodoEmMs {
  deMs: number
  ateMs: number
}

/** O serviço de uma pessoa num posto: fora destas horas, onde ela está não é assunto do cliente. */
export interface ServicoNoPosto extends PeriodoEmMs {
  postoId: string
  /** Aquele em que o turno começa: o da noite acaba no seguinte. */
  dia: Dia
  funcionarioId: string
  nome: string
  papel: string
  /** Pela escala do posto; os outros são turnos lançados à parte. */
  daEscala: boolean
}

interface Registros {
  postos: readonly Posto[]
  lotacoes: readonly Lotacao[]
  /** Também os de quem foi remanejado daqui para outro posto. */
  turnos: readonly Turno[]
  funcionarios: readonly Funcionario[]
  ocorrencias: readonly Ausencia[]
  ferias: readonly Ferias[]
  config: FeriadosDoAmbiente
}

/** Os dias em que começam os turnos que tocam o período: o da noite vem da véspera. */
export const diasDosTurnos = ({ deMs, ateMs }: PeriodoEmMs) => ({
  de: somarDias(diaNoFuso(deMs), -1),
  ate: diaNoFuso(ateMs),
})

/** Do começo, naquele dia, ao fim, que pode ser no seguinte; nulo sem as duas horas. */
function horasDoServico(dia: Dia, horario: string): PeriodoEmMs | null {
  const [entrada = null, saida = null] = Object.values(horasDoTurno(horario)).map(minutosDoHorario)
  if (entrada === null || saida === null) return null
  return { deMs: instanteDoDia(dia, entrada), ateMs: instanteDoDia(saida > entrada ? dia : somarDias(dia, 1), saida) }
}

/** Quem a escala põe nestes postos, em cada turno que toca o período. */
export function servicosNosPostos(registros: Registros, periodo: PeriodoEmMs): ServicoNoPosto[] {
  const { postos, lotacoes, turnos, funcionarios, ocorrencias, ferias, config } = registros
  const { de, ate } = diasDosTurnos(periodo)
  const dias = diasSeguidos(de, diasEntre(de, ate)! + 1)
  const quadro = criarQuadro({
    postos,
    escalas: lotacoes,
    // Sem as validades, como na escala que a própria pessoa vê: um documento vencido não apaga quem está no posto.
    funcionarios: funcionarios.map(ficha => ({ ...ficha, cnvValidade: undefined, reciclagemValidade: undefined })),
    ocorrencias,
    ferias,
    config,
    dias,
  })
  const avulsos = new Set(
    turnos.filter(({ origem }) => origem === 'avulso').map(t => idDoTurno(t.postoId, t.data, t.funcionarioId)),
  )
  const pessoas = agendaPorPessoa(quadro(comOsTurnos(SEM_TURNOS, turnos)), dias)
  return pessoas.flatMap(({ funcionarioId, nome, dias: itens }) =>
    itens.flatMap((doDia, i) =>
      doDia.flatMap(({ postoId, horario, funcao: papel, situacao }) => {
        const limites = horasDoServico(dias[i]!, horario)
        if ((situacao !== 'trabalha' && situacao !== 'nao-publicado') || !limites) return []
        const toca = limites.deMs < periodo.ateMs && limites.ateMs > periodo.deMs
        const daEscala = !avulsos.has(idDoTurno(postoId, dias[i]!, funcionarioId))
        return toca ? { postoId, dia: dias[i]!, funcionarioId, nome, papel, daEscala, ...limites } : []
      }),
    ),
  )
}

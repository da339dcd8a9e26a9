import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer } from '@/cadastro/vinculo'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { cargaDaEscala } from '../../jornada/escala'
import { periodoNaData } from '../../jornada/escalaZerada'
import { horasSemanaisLegais } from '../../jornada/jornadaLegal'
import type { Lotacao } from '../../tipos'
import { type CelulaDoDia, chaveDoDia, deixaAVaga, type PessoaNaCelula } from '../celulas'
import { inicioDoPeriodo } from '../estadoDaAgenda'
import { horasDoTurno } from '../turno'

/** Um lugar por preencher. Sem `ausente`, era de quem saiu da empresa. */
export interface Vaga {
  celula: CelulaDoDia
  funcao: string
  horario: string
  ausente?: Pick<PessoaNaCelula, 'funcionarioId' | 'nome' | 'afastadaPor'>
}

export function vagasDaCelula(celula: CelulaDoDia, comEscalaZerada: readonly Lotacao[]): Vaga[] {
  const ausentes = celula.pessoas.filter(deixaAVaga)
  // A agenda não mostra quem está de licença, mas é no lugar dessa pessoa que se vem.
  const deLicenca = comEscalaZerada
    .filter(({ postoId, escalaZerada }) => postoId === celula.postoId && periodoNaData(escalaZerada, celula.data))
    .map(({ funcionarioId, funcionarioNome: nome = '' }) => ({ funcionarioId, nome, afastadaPor: 'Afastamento' }))
  return celula.cobertura.flatMap(({ vago, funcao, horaInicio = '', horaFim = '' }) =>
    Array.from({ length: vago }, (): Vaga => {
      const i = ausentes.findIndex(pessoa => pessoa.funcao === funcao && pessoa.horaEntrada === horaInicio)
      const ausente = i < 0 ? deLicenca.pop() : ausentes.splice(i, 1)[0]
      return { celula, funcao, horario: `${horaInicio}–${horaFim}`, ausente }
    }),
  )
}

/** Quem recebe à porta de um posto recebe à de outro. */
const NA_PORTARIA = new Set(['Porteiro', 'Vigia', 'Controlador de Acesso', 'Recepcionista'])

const serve = ({ cargo = '' }: Funcionario, { funcao }: Vaga): boolean =>
  cargo === funcao || (NA_PORTARIA.has(cargo) && NA_PORTARIA.has(funcao))

const DEZ_HORAS = 600
const DIARIAS_POR_SEMANA = 3

interface DiaCoberto {
  dia: Dia
  minutos: number
}

/** Quem cobre cada vaga: a reserva e, quando ela não chega, um diarista. As vagas vêm pela ordem dos dias. */
export function quemCobre(
  vagas: readonly Vaga[],
  livres: readonly Funcionario[],
  ausentes: Pick<ReadonlyMap<string, unknown>, 'has'>,
): Map<Vaga, Funcionario> {
  const cobertos = new Map<Vaga, Funcionario>()
  const diasDe = new Map(livres.map(({ id }): [string, DiaCoberto[]] => [id, []]))
  /** Quem vem no lugar de alguém continua a vir enquanto ele não volta. */
  const substitutoDe = new Map<string, string>()

  function podeIr(pessoa: Funcionario, dia: Dia, minutos: number): boolean {
    const dela = diasDe.get(pessoa.id)!
    const ultimo = dela.at(-1)
    if (ultimo?.dia === dia || ausentes.has(chaveDoDia(pessoa.id, dia))) return false
    // Depois de um plantão, um dia de descanso.
    if (ultimo?.dia === somarDias(dia, -1) && Math.max(ultimo.minutos, minutos) > DEZ_HORAS) return false
    const naSemana = dela.filter(coberto => coberto.dia >= inicioDoPeriodo(dia, 7))
    return ehFreelancer(pessoa)
      ? naSemana.length < DIARIAS_POR_SEMANA
      : naSemana.reduce((soma, coberto) => soma + coberto.minutos, minutos) <= horasSemanaisLegais(dia) * 60
  }

  for (const vaga of vagas) {
    const { data, postoId } = vaga.celula
    const { entrada: horaEntrada, saida: horaSaida } = horasDoTurno(vaga.horario)
    const { minutos } = cargaDaEscala({ horaEntrada, horaSaida })
    const lugar = vaga.ausente?.funcionarioId ?? `${postoId} ${vaga.horario}`
    const preferencia = (pessoa: Funcionario): number =>
      Number(substitutoDe.get(lugar) !== pessoa.id) * 4 +
      Number(ehFreelancer(pessoa)) * 2 +
      Number(pessoa.cargo !== vaga.funcao)
    const [quem] = livres
      .filter(pessoa => serve(pessoa, vaga) && podeIr(pessoa, data, minutos))
      .sort((a, b) => preferencia(a) - preferencia(b) || diasDe.get(a.id)!.length - diasDe.get(b.id)!.length)
    if (!quem) continue
    cobertos.set(vaga, quem)
    substitutoDe.set(lugar, quem.id)
    diasDe.get(quem.id)!.push({ dia: data, minutos })
  }
  return cobertos
}

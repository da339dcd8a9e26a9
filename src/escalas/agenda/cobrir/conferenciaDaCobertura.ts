import type { Ferias } from '@/afastamentos/tipos'
import { quemNaoSeEspera } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ehEmpregado, tipoDeVinculo } from '@/cadastro/vinculo'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaEMes } from '@/data/calendario/textos'
import { naData } from '@/data/passado/passado'
import { primeiroNome } from '@/data/texto/basico'
import { diasAusentes } from '../../conferir/ausencias'
import { conferirEmLote, conferirTurno, type DescansoNoLote, descansoDoTurno } from '../../conferir/conflitoDaNoite'
import { type NomeDoPosto, type PeriodoDeTrabalho, periodosDeTrabalho } from '../../conferir/periodosDeTrabalho'
import { reguaNosDias } from '../../conferir/reguaDaLei'
import { diasDaConta, semanaComOsAtos } from '../../conferir/semana'
import { juntarConferencias, montarVeredicto, type VeredictoDaLei } from '../../conferir/veredicto'
import { veredictoDaSemana } from '../../conferir/veredictoDaSemana'
import type { Ausencia } from '../../jornada/ausenciasPorDia'
import { afastadaNoDia, rotuloDoPeriodo } from '../../jornada/escalaZerada'
import type { Lotacao, Turno } from '../../tipos'
import { valendoNasSemanas } from '../../trocar/dadosDaPessoa'
import type { Expedientes } from '../../valendo/expedientes'
import { turnosValendo } from '../../valendo/turnosValendo'
import { trabalhaNoDia } from '../celulas'
import { leitorDasAusencias } from '../rotulosDeAusencia'
import { horasDoTurno } from '../turno'

/** Tudo o que já ocupa os dias de uma pessoa. */
export interface VidaDaPessoa {
  pessoa: Funcionario
  escalas: readonly Lotacao[]
  turnos: readonly Turno[]
  ferias: readonly Ferias[]
  ocorrencias: readonly Ausencia[]
  /** Dos postos em que está, para se saber em que dias eles abrem. */
  expedientes: Expedientes
}

export interface AlvoDaCobertura {
  postoId: string
  /** O primeiro é o da célula. */
  dias: readonly Dia[]
  horario: string
  hoje: Dia
  nomeDoPosto: NomeDoPosto
}

/** O que, dos turnos e das lotações dela, a ocupa mesmo em volta destes dias: num feriado, ou com o posto fechado, pode estar livre. */
const ocupacaoNosDias = ({ pessoa, escalas, turnos, expedientes }: VidaDaPessoa, dias: readonly Dia[]) => ({
  escalas: valendoNasSemanas(escalas, dias, { turnos, expedientes }),
  turnos: turnosValendo(turnos, { lotacoes: escalas, pessoas: [pessoa], expedientes }),
})

/** No dia em que já tem lugar neste posto, a pessoa não cobre o de outro. */
export function diasLivres(vida: VidaDaPessoa, { postoId, dias }: AlvoDaCobertura): Dia[] {
  if (dias.length < 2) return [...dias]
  const { escalas, turnos } = ocupacaoNosDias(vida, dias)
  const temLugar = (dia: Dia) =>
    turnos.some(turno => turno.postoId === postoId && turno.data === dia) ||
    escalas.some(lotacao => lotacao.postoId === postoId && trabalhaNoDia(lotacao, dia))
  return dias.filter((dia, i) => !i || !temLugar(dia))
}

export const semanaDaCobertura = (vida: VidaDaPessoa, alvo: AlvoDaCobertura) =>
  semanaComOsAtos({
    ...ocupacaoNosDias(vida, alvo.dias),
    atos: diasLivres(vida, alvo).map(dataISO => ({ dataISO, horario: alvo.horario, postoId: alvo.postoId })),
    ausentes: diasAusentes(vida.pessoa.id, vida.ferias, vida.ocorrencias),
    hojeISO: alvo.hoje,
  })

/** Os outros dias da mesma cobertura também tiram descanso. */
export function descansoNaCobertura(vida: VidaDaPessoa, alvo: AlvoDaCobertura, dataISO: Dia) {
  const { postoId, horario } = alvo
  const dias = diasLivres(vida, alvo)
  if (!dias.includes(dataISO)) return null
  const novos = dias.filter(data => data !== dataISO).map(data => ({ postoId, data, horario }))
  const { escalas, turnos } = ocupacaoNosDias(vida, alvo.dias)
  return descansoDoTurno({ ...alvo, dataISO, escalas, turnos: [...turnos, ...novos] })
}

/** Do sétimo dia seguido em diante, a folga vem tarde. */
const DIAS_SEM_FOLGA = 7

/** Os dias de trabalho em volta destes, da escala e dos turnos, em que a pessoa vem. */
function diasDeTrabalho(vida: VidaDaPessoa, dias: readonly Dia[]): Set<Dia> {
  const { pessoa } = vida
  const { escalas, turnos } = ocupacaoNosDias(vida, dias)
  const naoSeEspera = quemNaoSeEspera([pessoa])
  const porQueFalta = leitorDasAusencias(vida.ocorrencias, vida.ferias)
  const periodos = periodosDeTrabalho({
    ...diasDaConta(dias)!,
    escalas,
    turnos: turnos.filter(turno => !porQueFalta(turno)),
  })
  const vem = ({ dataISO: data, origem }: PeriodoDeTrabalho) =>
    !naoSeEspera(pessoa.id, data) && (origem === 'turno' || !porQueFalta({ funcionarioId: pessoa.id, data }))
  return new Set(periodos.filter(vem).map(({ dataISO }) => dataISO))
}

/** O que estes turnos deixam sem a folga da semana. */
function avisosDaFolga(vida: VidaDaPessoa, alvo: AlvoDaCobertura): string[] {
  const jaEram = diasDeTrabalho(vida, alvo.dias)
  const novos = diasLivres(vida, alvo).filter(dia => !jaEram.has(dia) && ehEmpregado(naData(vida.pessoa, dia)))
  const corridas: Dia[][] = []
  for (const dia of [...jaEram, ...novos].sort()) {
    const corrida = corridas.at(-1)
    if (corrida && somarDias(corrida.at(-1)!, 1) === dia) corrida.push(dia)
    else corridas.push([dia])
  }
  return corridas
    .filter(corrida => corrida.length >= DIAS_SEM_FOLGA && novos.some(dia => corrida.includes(dia)))
    .map(
      corrida =>
        `Fica ${corrida.length} dias seguidos sem folga, de ${diaEMes(corrida[0]!)} a ${diaEMes(corrida.at(-1)!)}: a lei pede uma em cada sete dias, e a que não se dá se paga em dobro (CLT, art. 67).`,
    )
}

export function veredictoDaPessoa(vida: VidaDaPessoa, alvo: AlvoDaCobertura, comNome: boolean): VeredictoDaLei {
  const { pessoa } = vida
  const dias = diasLivres(vida, alvo)
  const ocupacao = ocupacaoNosDias(vida, alvo.dias)
  const vinculo = tipoDeVinculo(naData(pessoa, alvo.dias.at(-1)!))
  const { entrada: horaEntrada, saida: horaSaida } = horasDoTurno(alvo.horario)
  // De um turno avulso não se cobra o que é da escala, como o domingo de folga: da régua, só o que barra.
  const regua = reguaNosDias({ jornada: { horaEntrada, horaSaida }, pessoa, vinculo }, alvo.dias)
  const zerada = dias
    .flatMap(dia => afastadaNoDia(vida.escalas, dia) ?? [])
    .map(periodo => ({ id: 'escalado-em-atestado', texto: `${rotuloDoPeriodo(periodo)}.` }))
  const { bloqueiosDetalhados, avisos, infos } = juntarConferencias(
    montarVeredicto({
      bloqueios: [...regua.bloqueiosDetalhados, ...zerada],
      avisos: avisosDaFolga(vida, alvo),
      infos: regua.infos,
    }),
    ...dias.map(dataISO => conferirTurno({ ...vida, ...ocupacao, ...alvo, dataISO })),
    veredictoDaSemana(
      vinculo === 'clt' ? semanaDaCobertura(vida, alvo) : null,
      comNome ? null : primeiroNome(pessoa.nome),
      dias.length > 1 ? 'estes turnos' : undefined,
    ),
  )
  const dela = (texto: string) => (comNome ? `${primeiroNome(pessoa.nome)}: ${texto}` : texto)
  return montarVeredicto({
    bloqueios: bloqueiosDetalhados.map(({ id, texto }) => ({ id, texto: dela(texto) })),
    avisos: avisos.map(dela),
    infos: infos.map(dela),
  })
}

/** O que a lei diz destes turnos avulsos, antes das liberações, e os descansos de que se tem de estar ciente. */
export function conferenciaDaCobertura(
  escolhidos: readonly VidaDaPessoa[],
  alvo: AlvoDaCobertura,
): { veredicto: VeredictoDaLei; descansos: DescansoNoLote[] } {
  const porId = new Map(escolhidos.map(vida => [vida.pessoa.id, vida]))
  return {
    veredicto: juntarConferencias(...escolhidos.map(vida => veredictoDaPessoa(vida, alvo, escolhidos.length > 1))),
    descansos: conferirEmLote(alvo.dias, [...porId.keys()], (id, dia) =>
      descansoNaCobertura(porId.get(id)!, alvo, dia),
    ),
  }
}

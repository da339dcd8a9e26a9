import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { agoraEmMs, hoje, paraMs, partesNoFuso } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { somaDe } from '@/data/empresa/somaDe'
import { naData } from '@/data/passado/passado'
import { compararTexto } from '@/data/texto/basico'
import { naoSeEsperaNinguem } from '@/escalas/valendo/lugarSemServico'
import {
  criadaMs,
  ehAMesma,
  estavaParada,
  instanteDaHora,
  type JanelaDoDia,
  janelasDoDia,
  programaEm,
  rodaNoDiaDaSemana,
  semAsPausas,
} from '../baseamento/janelas'
import type { ExecucaoRonda, JustificativaRonda, ProgramaDaRonda, Ronda } from '../tipos'

export const ANTECIPACAO_PADRAO_MIN = 10
export const ATRASO_PADRAO_MIN = 15
export const DURACAO_PADRAO_MIN = 60
/** O que se espera além da duração antes de uma volta contar como esquecida aberta. */
export const MARGEM_ENCERRAMENTO_MIN = 10

const MS_POR_MINUTO = 60_000

export const MOTIVOS_NAO_INICIADA = [
  'Atendendo ocorrência no posto',
  'Sem efetivo no horário',
  'Acompanhando entrada/saída',
  'Celular sem bateria',
  'Chuva forte / risco',
  'Equipamento com problema',
] as const

export const MOTIVOS_INCOMPLETA = [
  'Interrompida por ocorrência',
  'Ponto sem acesso (portão trancado)',
  'Celular sem bateria',
  'Sem sinal de GPS no ponto',
  'Chuva forte / risco',
  'Passou mal',
] as const

export type StatusDaVolta = 'futura' | 'aguardando' | 'em_andamento' | 'concluida' | 'incompleta' | 'perdida'

export interface VoltaDoDia {
  /** De uma janela de ponto base, o início dela. */
  hora: string
  /** O dia em que a janela abriu, quando é a véspera do que se pediu. */
  data?: Dia
  status: StatusDaVolta
  execId?: string
  pontosFeitos?: number
  pontosTotal?: number
  atrasada?: boolean
}

/** Uma volta com o dia dela, que pode não ser hoje: a das 00:00 abre antes da meia-noite. */
export type VoltaComDia = VoltaDoDia & { data: Dia }

type Programa = ProgramaDaRonda &
  Pick<Ronda, 'id' | 'tipo' | 'encerrarAutomatico' | 'criadoEm' | 'pausas' | 'programasAnteriores' | 'semServico'>
type Execucao = Pick<ExecucaoRonda, 'id' | 'rondaId' | 'data' | 'iniciadaEm' | 'finalizadaEm' | 'status'> &
  Partial<Pick<ExecucaoRonda, 'totalCheckpoints' | 'inicioAutomatico' | 'excluida'>> & {
    passagens?: readonly unknown[]
  }

export const ehPontoBase = ({ tipo }: Pick<Ronda, 'tipo'>): boolean => tipo === 'permanencia'

const antecipacaoMs = ({ alertas }: Pick<Ronda, 'alertas'>): number =>
  (alertas?.antecipacaoMin ?? ANTECIPACAO_PADRAO_MIN) * MS_POR_MINUTO
const atrasoMs = ({ alertas }: Pick<Ronda, 'alertas'>): number =>
  (alertas?.atrasoMin ?? ATRASO_PADRAO_MIN) * MS_POR_MINUTO

export const rodaNaData = (ronda: Pick<Ronda, 'diasSemana'>, dataISO: Dia): boolean =>
  rodaNoDiaDaSemana(ronda.diasSemana, dataISO)

export const rodaNoDia = (ronda: Pick<Ronda, 'diasSemana'>, agora = agoraEmMs()): boolean =>
  rodaNaData(ronda, partesNoFuso(agora).dataISO)

function statusDaExecucao({ status, passagens = [], totalCheckpoints = 0 }: Execucao): StatusDaVolta {
  if (status === 'em_andamento') return 'em_andamento'
  const completa = status === 'concluida' && passagens.length > 0 && passagens.length >= totalCheckpoints
  return completa && totalCheckpoints > 0 ? 'concluida' : 'incompleta'
}

/** Cada execução fica com o último horário já aberto quando começou; tomado esse, com o próximo livre. */
function execucaoDeCadaHorario(aberturas: readonly number[], execucoes: readonly Execucao[]): (Execucao | undefined)[] {
  const donos: (Execucao | undefined)[] = aberturas.map(() => undefined)
  for (const execucao of execucoes) {
    const inicio = paraMs(execucao.iniciadaEm) ?? Number.NaN
    let lugar = Math.max(
      aberturas.findLastIndex(abertura => abertura <= inicio),
      0,
    )
    while (donos[lugar]) lugar++
    if (lugar < donos.length) donos[lugar] = execucao
  }
  return donos
}

const porInicio = ({ janela: a }: JanelaDoDia, { janela: b }: JanelaDoDia): number =>
  a.inicio < b.inicio ? -1 : Number(a.inicio > b.inicio)

/** Os horários de um dia, cada um com o programa que valia quando acabou o tempo de o começar. */
function horariosDoDia(ronda: Programa, dataISO: Dia) {
  const todos = [ronda, ...(ronda.programasAnteriores ?? [])].flatMap(({ horarios = [] }) => horarios)
  return [...new Set(todos)].sort().flatMap(hora => {
    const instante = instanteDaHora(dataISO, hora)
    const programa = programaEm(ronda, instante + atrasoMs(programaEm(ronda, instante)))
    if (!programa.horarios?.includes(hora) || !rodaNaData(programa, dataISO)) return []
    return { hora, abertura: instante - antecipacaoMs(programa), limite: instante + atrasoMs(programa) }
  })
}

/** A volta que se faz quando se começa nesse instante: a última que já abriu, ainda que a de antes também espere. */
function voltaQueComecou(ronda: Programa, data: Dia, iniciadaEm: string): string | undefined {
  const inicio = paraMs(iniciadaEm) ?? Number.NaN
  const aberta = horariosDoDia(ronda, data).findLast(({ abertura }) => abertura <= inicio)
  return aberta && inicio <= aberta.limite ? aberta.hora : undefined
}

const pontosDe = ({ passagens }: Execucao): number => passagens?.length ?? 0

/**
 * De um dia, as que estão a mais, quando uma volta começou sozinha num telefone do posto e alguém a fez com outro, sem sinal. Foi uma
 * só: fica a dessa pessoa, a não ser que o primeiro tenha passado por mais pontos. Deixado no posto, confirma os que lhe ficam perto.
 */
export function comecadasEmDobro<E extends Execucao>(ronda: Programa, doDia: readonly E[]): E[] {
  const comecadas = doDia.filter(({ inicioAutomatico }) => !inicioAutomatico)
  return doDia.flatMap(sozinha => {
    const { inicioAutomatico, excluida, data, finalizadaEm } = sozinha
    if (excluida && !pontosDe(sozinha)) return [sozinha]
    const hora = inicioAutomatico && voltaQueComecou(ronda, data, sozinha.iniciadaEm)
    if (!hora) return []
    const aMao = comecadas.filter(({ iniciadaEm }) => voltaQueComecou(ronda, data, iniciadaEm) === hora)
    if (aMao.some(outra => pontosDe(outra) >= pontosDe(sozinha))) return [sozinha]
    // Começada depois de esta acabar, já é outra volta.
    return aMao.filter(({ iniciadaEm }) => !finalizadaEm || iniciadaEm < finalizadaEm)
  })
}

function statusDosHorarios(ronda: Programa, execucoes: readonly Execucao[], dataISO: Dia, agora: number): VoltaDoDia[] {
  const horarios = horariosDoDia(ronda, dataISO)
  const semServico = naoSeEsperaNinguem(ronda, dataISO)
  const doDia = execucoes
    .filter(({ rondaId, data, iniciadaEm }) => rondaId === ronda.id && data === dataISO && iniciadaEm)
    .toSorted((a, b) => (a.iniciadaEm < b.iniciadaEm ? -1 : Number(a.iniciadaEm > b.iniciadaEm)))
  // A que está em dobro tomaria o lugar da volta seguinte, que ninguém poderia começar.
  const emDobro = new Set(comecadasEmDobro(ronda, doDia))
  const donos = execucaoDeCadaHorario(
    horarios.map(({ abertura }) => abertura),
    doDia.filter(execucao => !emDobro.has(execucao)),
  )

  return horarios.flatMap(({ hora, abertura, limite }, i): VoltaDoDia | never[] => {
    const execucao = donos[i]
    if (!execucao && (semServico || limite <= criadaMs(ronda) || estavaParada(ronda, limite))) return []
    if (execucao)
      return {
        hora,
        status: statusDaExecucao(execucao),
        execId: execucao.id,
        pontosFeitos: execucao.passagens?.length ?? 0,
        pontosTotal: execucao.totalCheckpoints ?? 0,
        atrasada: (paraMs(execucao.iniciadaEm) ?? 0) > limite,
      }
    if (agora > limite) return { hora, status: 'perdida' }
    return { hora, status: agora >= abertura ? 'aguardando' : 'futura' }
  })
}

function statusDasJanelasBase(
  ronda: Programa,
  execucoes: readonly Execucao[],
  dataISO: Dia,
  agora: number,
): VoltaDoDia[] {
  const daRonda = execucoes.filter(({ rondaId, iniciadaEm }) => rondaId === ronda.id && iniciadaEm)
  const vespera = somarDias(dataISO, -1)
  const deOntem = janelasDoDia(ronda, vespera)
    .filter(({ deMs, ateMs }) => deMs <= agora && agora < ateMs)
    .map(aberta => ({ ...aberta, data: vespera }))
  const deHoje = janelasDoDia(ronda, dataISO).filter(
    ({ janela }) => !deOntem.some(aberta => ehAMesma(aberta.janela, janela)),
  )

  return [...deOntem, ...deHoje].toSorted(porInicio).flatMap((doDia): VoltaDoDia | never[] => {
    const { janela, deMs, ateMs } = doDia
    const devida = semAsPausas(ronda, doDia)
    const abriuMs = devida[0]?.deMs ?? deMs
    const limite = abriuMs + atrasoMs(programaEm(ronda, abriuMs))

    const cobrem = daRonda.filter(({ iniciadaEm, finalizadaEm }) => {
      const inicio = paraMs(iniciadaEm)
      const fim = finalizadaEm ? paraMs(finalizadaEm) : agora
      return inicio !== null && inicio < ateMs && fim !== null && fim > deMs
    })
    const rodando = cobrem.find(({ status }) => status === 'em_andamento')
    const execucao = rodando ?? cobrem[0]
    const semServico = naoSeEsperaNinguem(ronda, 'data' in doDia ? vespera : dataISO)
    if (!execucao && (semServico || !devida.length)) return []
    const volta = (status: StatusDaVolta): VoltaDoDia => ({
      hora: janela.inicio,
      status,
      ...('data' in doDia && { data: vespera }),
      ...(execucao && { execId: execucao.id }),
    })

    if (agora < deMs - antecipacaoMs(ronda)) return volta('futura')
    if (agora >= (devida.at(-1)?.ateMs ?? ateMs)) return volta(execucao ? 'concluida' : 'perdida')
    if (rodando) return volta('em_andamento')
    if (execucao) return volta('incompleta')
    return volta(agora > limite ? 'perdida' : 'aguardando')
  })
}

/** O que houve com cada horário de um dia; de um ponto base, com cada janela. */
export function statusDasVoltas(
  ronda: Programa,
  execucoes: readonly Execucao[],
  dataISO: Dia,
  agora = agoraEmMs(),
): VoltaDoDia[] {
  // A janela que passa da meia-noite é do dia em que abriu, rode a ronda no seguinte ou não.
  if (ehPontoBase(ronda)) return statusDasJanelasBase(ronda, execucoes, dataISO, agora)
  return statusDosHorarios(ronda, execucoes, dataISO, agora)
}

export const voltasDeHoje = (ronda: Programa, execucoes: readonly Execucao[], agora = agoraEmMs()): VoltaDoDia[] =>
  statusDasVoltas(ronda, execucoes, partesNoFuso(agora).dataISO, agora)

/**
 * As de hoje e as vizinhas que passam da meia-noite: a das 00:00 já se pode começar às 23:50 da véspera, e a das 23:50,
 * atrasada ou perdida, só se sabe no dia seguinte. As telas do vigilante perguntam por estas.
 */
export function voltasAoAlcance(ronda: Programa, execucoes: readonly Execucao[], agora = agoraEmMs()): VoltaComDia[] {
  const { dataISO: data } = partesNoFuso(agora)
  const doDia = (dia: Dia) => statusDasVoltas(ronda, execucoes, dia, agora).map(volta => ({ data: dia, ...volta }))
  if (ehPontoBase(ronda)) return doDia(data)

  const vespera = somarDias(data, -1)
  const amanha = somarDias(data, 1)
  return [
    ...doDia(vespera).filter(({ hora }) => instanteDaHora(vespera, hora) + atrasoMs(ronda) >= instanteDaHora(data, '')),
    ...doDia(data),
    ...doDia(amanha).filter(({ status }) => status !== 'futura'),
  ]
}

/** A que se pode começar agora; senão, a próxima a abrir. */
export function proximaVolta(
  ronda: Programa,
  execucoes: readonly Execucao[],
  agora = agoraEmMs(),
): VoltaComDia | undefined {
  const voltas = voltasAoAlcance(ronda, execucoes, agora)
  return voltas.find(({ status }) => status === 'aguardando') ?? voltas.find(({ status }) => status === 'futura')
}

/** Ficou aberta além da duração prevista: alguém esqueceu de encerrar, ou o telefone parou. */
export function execucaoVencida(
  ronda: Pick<Ronda, 'tipo' | 'encerrarAutomatico' | 'duracaoMin' | 'programasAnteriores'>,
  { status, iniciadaEm }: Pick<ExecucaoRonda, 'status' | 'iniciadaEm'>,
  agora = agoraEmMs(),
): boolean {
  if (status !== 'em_andamento' || ehPontoBase(ronda) || ronda.encerrarAutomatico === false) return false
  const inicio = paraMs(iniciadaEm) ?? Number.NaN
  const minutos = (programaEm(ronda, inicio).duracaoMin ?? DURACAO_PADRAO_MIN) + MARGEM_ENCERRAMENTO_MIN
  return agora > inicio + minutos * MS_POR_MINUTO
}

// As justificativas

export const chaveDaJustificativa = (rondaId: string, data: Dia, hora: string): string =>
  [rondaId, data, hora.replace(':', '')].join('_')

export interface PendenciaDeJustificativa {
  chave: string
  rondaId: string
  rondaNome: string
  clienteId: string | null
  postoId: string | null
  data: Dia
  hora: string
  tipo: JustificativaRonda['tipo']
  pontosFeitos?: number
  pontosTotal?: number
  execId?: string
}

/** O motivo lê-o quem era cliente nesse dia: a ronda pode ter passado a outro depois da volta. */
export function lugarDaVolta(ronda: Ronda, data: Dia): Pick<JustificativaRonda, 'clienteId' | 'postoId'> {
  const { clienteId = null, postoId = null } = naData(ronda, data)
  return { clienteId, postoId }
}

/** As voltas dos outros dias são de outro cliente, ou de outro posto, e só eles as leem: a este pareceriam por fazer. */
export const diasDoCliente = (ronda: Ronda, clienteId: string, dias: readonly Dia[], postoId?: string): Dia[] =>
  dias.filter(dia => {
    const lugar = lugarDaVolta(ronda, dia)
    return lugar.clienteId === clienteId && (!postoId || lugar.postoId === postoId)
  })

const exigeJustificativa = (status: StatusDaVolta): boolean => status === 'perdida' || status === 'incompleta'

export const tipoDaJustificativa = (status: StatusDaVolta): JustificativaRonda['tipo'] =>
  status === 'perdida' ? 'nao_iniciada' : 'incompleta'

/** Uma ronda com o programa estragado não pode calar as outras. */
function voltasOuNenhuma(ronda: Programa, execucoes: readonly Execucao[], agora: number): VoltaComDia[] {
  try {
    return voltasAoAlcance(ronda, execucoes, agora)
  } catch {
    return []
  }
}

/** De uma base que só se ligou a meio da janela, quem chega não diz por que não veio antes. */
const estavaParadaAoAbrir = (ronda: Programa, data: Dia, hora: string): boolean =>
  ehPontoBase(ronda) && estavaParada(ronda, instanteDaHora(data, hora) + atrasoMs(ronda))

export function pendenciasDeJustificativa(
  rondas: readonly Ronda[],
  execucoes: readonly Execucao[],
  justificativas: readonly Pick<JustificativaRonda, 'id'>[],
  agora = agoraEmMs(),
  filtro: { rondaId?: string } = {},
): PendenciaDeJustificativa[] {
  const dadas = new Set(justificativas.map(({ id }) => id))
  const porRonda = agruparPor(execucoes, ({ rondaId }) => rondaId)
  return rondas
    .filter(({ id }) => !filtro.rondaId || id === filtro.rondaId)
    .flatMap(ronda =>
      voltasOuNenhuma(ronda, porRonda.get(ronda.id) ?? [], agora)
        .filter(({ status }) => exigeJustificativa(status))
        .filter(({ data, hora, status }) => status !== 'perdida' || !estavaParadaAoAbrir(ronda, data, hora))
        .map(({ data, hora, status, pontosFeitos, pontosTotal, execId }) => ({
          chave: chaveDaJustificativa(ronda.id, data, hora),
          rondaId: ronda.id,
          rondaNome: ronda.nome,
          ...lugarDaVolta(ronda, data),
          data,
          hora,
          tipo: tipoDaJustificativa(status),
          pontosFeitos,
          pontosTotal,
          execId,
        })),
    )
    .filter(({ chave }) => !dadas.has(chave))
    .toSorted((a, b) => (a.data + a.hora < b.data + b.hora ? -1 : 1))
}

export const textoDaPendencia = ({
  hora,
  tipo,
  pontosFeitos = 0,
  pontosTotal = 0,
}: Pick<PendenciaDeJustificativa, 'hora' | 'tipo' | 'pontosFeitos' | 'pontosTotal'>): string =>
  tipo === 'nao_iniciada'
    ? `Volta das ${hora} não foi realizada`
    : // Um ponto base não se mede por pontos.
      `Volta das ${hora} ficou incompleta${pontosTotal ? ` (${pontosFeitos} de ${pontosTotal} pontos)` : ''}`

type JustificativaLida = Pick<JustificativaRonda, 'id' | 'pendente' | 'motivo' | 'detalhe' | 'porNome'>
export type MapaDeJustificativas = ReadonlyMap<string, JustificativaLida>

export const mapaDeJustificativas = (justificativas: readonly JustificativaLida[]): MapaDeJustificativas =>
  mapaPorId(justificativas)

export interface SituacaoDaJustificativa {
  exige: boolean
  justificada: boolean
  /** Saiu por emergência: falta a central saber o motivo. */
  aApurar: boolean
  semJustificativa: boolean
  motivo: string
  detalhe: string
  porNome: string
}

/** O motivo é da noite em que a janela abriu: o da madrugada não pode valer também para a noite que vem. */
export const diaDaVolta = (volta: Pick<VoltaDoDia, 'data'>, dia: Dia): Dia => volta.data ?? dia

export function justificativaDaVolta(
  mapa: MapaDeJustificativas,
  rondaId: string,
  data: Dia,
  hora: string,
  status: StatusDaVolta,
): SituacaoDaJustificativa {
  const exige = exigeJustificativa(status)
  const dada = exige ? mapa.get(chaveDaJustificativa(rondaId, data, hora)) : undefined
  return {
    exige,
    justificada: !!dada,
    aApurar: dada?.pendente === true,
    semJustificativa: exige && !dada,
    motivo: dada?.motivo ?? '',
    detalhe: dada?.detalhe ?? '',
    porNome: dada?.porNome ?? '',
  }
}

export interface ResumoDasJustificativas {
  exigem: number
  semJustificativa: number
  aApurar: number
  horasSemJustificativa: string[]
  horasAApurar: string[]
}

export function resumoDasJustificativas(
  mapa: MapaDeJustificativas,
  rondaId: string,
  data: Dia,
  voltas: readonly VoltaDoDia[],
): ResumoDasJustificativas {
  const situacoes = voltas.map(volta => ({
    hora: volta.hora,
    ...justificativaDaVolta(mapa, rondaId, diaDaVolta(volta, data), volta.hora, volta.status),
  }))
  const horasDe = (qual: 'semJustificativa' | 'aApurar') => situacoes.filter(s => s[qual]).map(({ hora }) => hora)
  const horasSemJustificativa = horasDe('semJustificativa')
  const horasAApurar = horasDe('aApurar')
  return {
    exigem: situacoes.filter(({ exige }) => exige).length,
    semJustificativa: horasSemJustificativa.length,
    aApurar: horasAApurar.length,
    horasSemJustificativa,
    horasAApurar,
  }
}

// Os resumos de um dia

const contar = (voltas: readonly VoltaDoDia[], ...status: StatusDaVolta[]): number =>
  voltas.filter(volta => status.includes(volta.status)).length

export function resumoDasVoltas(rondas: readonly Programa[], execucoes: readonly Execucao[], agora = agoraEmMs()) {
  const porRonda = agruparPor(execucoes, ({ rondaId }) => rondaId)
  const deCadaUma = rondas.map(ronda => voltasDeHoje(ronda, porRonda.get(ronda.id) ?? [], agora))
  const voltas = deCadaUma.flat()
  return {
    rondas: deCadaUma.filter(({ length }) => length).length,
    previstas: voltas.length,
    concluidas: contar(voltas, 'concluida'),
    incompletas: contar(voltas, 'incompleta'),
    emAndamento: contar(voltas, 'em_andamento'),
    naoRealizadas: contar(voltas, 'perdida'),
    aguardando: contar(voltas, 'aguardando'),
    futuras: contar(voltas, 'futura'),
  }
}

export interface VoltaAtrasada {
  rondaId: string
  rondaNome: string
  hora: string
  status: StatusDaVolta
  /** Negativo enquanto a hora não chega. */
  minutos: number
}

/** O que já devia ter começado, o perdido primeiro. */
export function voltasAtrasadas(
  rondas: readonly (Programa & Pick<Ronda, 'nome'>)[],
  execucoes: readonly Execucao[],
  agora = agoraEmMs(),
): VoltaAtrasada[] {
  const { dataISO } = partesNoFuso(agora)
  const porRonda = agruparPor(execucoes, ({ rondaId }) => rondaId)
  return rondas
    .flatMap(ronda =>
      voltasDeHoje(ronda, porRonda.get(ronda.id) ?? [], agora)
        .filter(({ status }) => status === 'aguardando' || status === 'perdida')
        .map(volta => {
          const { hora, status } = volta
          const deMs = Math.max(instanteDaHora(diaDaVolta(volta, dataISO), hora), criadaMs(ronda))
          const [{ deMs: referencia } = { deMs }] = semAsPausas(ronda, { deMs, ateMs: Infinity })
          const minutos = Math.round((agora - referencia) / MS_POR_MINUTO)
          return { rondaId: ronda.id, rondaNome: ronda.nome, hora, status, minutos }
        }),
    )
    .toSorted((a, b) => Number(b.status === 'perdida') - Number(a.status === 'perdida') || b.minutos - a.minutos)
}

interface Contagem {
  previstas: number
  concluidas: number
  incompletas: number
  perdidas: number
  emAndamento: number
  pendentes: number
  /** As que contam na aderência. */
  cobraveis: number
}

export interface TotaisDasRondas extends Contagem {
  aderencia: number
}

export interface ResumoDaRonda<R = Ronda> extends TotaisDasRondas {
  ronda: R
  voltas: VoltaDoDia[]
}

const aderencia = ({ concluidas, cobraveis }: Contagem): number =>
  cobraveis ? Math.round((concluidas / cobraveis) * 100) : 100

export function resumoPorRonda<R extends Programa & Pick<Ronda, 'nome'>>(
  rondas: readonly R[],
  execucoes: readonly Execucao[],
  dataISO: Dia,
  agora = agoraEmMs(),
): ResumoDaRonda<R>[] {
  const porRonda = agruparPor(execucoes, ({ rondaId }) => rondaId)
  return rondas
    .map(ronda => {
      const daRonda = porRonda.get(ronda.id) ?? []
      const voltas = statusDasVoltas(ronda, daRonda, dataISO, agora)
      const concluidas = contar(voltas, 'concluida')
      const incompletas = contar(voltas, 'incompleta')
      const perdidas = contar(voltas, 'perdida')
      const esquecidas = voltas.filter(({ status, execId }) => {
        const execucao = status === 'em_andamento' && daRonda.find(({ id }) => id === execId)
        return execucao && execucaoVencida(ronda, execucao, agora)
      })
      const contagem = {
        previstas: voltas.length,
        concluidas,
        incompletas,
        perdidas,
        emAndamento: contar(voltas, 'em_andamento'),
        pendentes: contar(voltas, 'futura', 'aguardando'),
        cobraveis: concluidas + incompletas + perdidas + esquecidas.length,
      }
      return { ronda, voltas, ...contagem, aderencia: aderencia(contagem) }
    })
    .filter(({ voltas }) => voltas.length)
    .toSorted((a, b) => compararTexto(a.ronda.nome, b.ronda.nome))
}

export function totaisDasRondas(resumos: readonly Contagem[]): TotaisDasRondas {
  const contagem = {
    previstas: somaDe(resumos, r => r.previstas),
    concluidas: somaDe(resumos, r => r.concluidas),
    incompletas: somaDe(resumos, r => r.incompletas),
    perdidas: somaDe(resumos, r => r.perdidas),
    emAndamento: somaDe(resumos, r => r.emAndamento),
    pendentes: somaDe(resumos, r => r.pendentes),
    cobraveis: somaDe(resumos, r => r.cobraveis),
  }
  return { ...contagem, aderencia: aderencia(contagem) }
}

/** Os dias cujas execuções tocam o período: a noite que começou na véspera também é dele. */
export function periodoDasNoites(de: unknown, ate: unknown = de): { de: Dia; ate: Dia } {
  const [menor = '', maior = ''] = [de, ate].map(dia => (ehDiaIso(dia) ? dia : hoje())).toSorted()
  return { de: somarDias(menor, -1), ate: maior }
}

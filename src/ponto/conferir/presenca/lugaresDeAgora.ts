import type { Dia } from '@/data/calendario/dias'
import { horaDoInstante, instanteDoDia, paraMs } from '@/data/calendario/fuso'
import type { SituacaoDoDia } from '@/data/calendario/situacaoDoDia'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { primeiroNome } from '@/data/texto/basico'
import { entradaDoTurno } from '@/escalas/agenda/entradaDoTurno'
import {
  fimDoTurno,
  inicioDoTurno,
  MS_POR_MINUTO,
  presencaDoTurno,
  textoDaPresenca,
  turnoPublicado,
} from '@/escalas/agenda/turno'
import type { ResumoDasVagas, Turno } from '@/escalas/tipos'
import { provasDePresenca, provasQueValem, type RondaComecada } from '@/escalas/valendo/presenca'
import type { Batida } from '../../tipos'
import type { PresencaDaPessoa } from './presencaAoVivo'

/** O lugar de uma pessoa, quando os turnos publicados sabem dele mais do que a lotação e as batidas do dia. */
export interface LugarDaPessoa {
  /** Onde ela conta; nulo quando outra pessoa está no lugar dela. */
  postoId: string | null
  /** Se está alguém nele agora; nulo quando nada o diz, e sem valor quando já ninguém tem de estar. */
  ocupado?: boolean | null
  /** Diz-se em vez da situação do dia. */
  nota?: string
  /** O lugar é o do turno que começou ontem, e ainda corre. */
  deOntem?: true
  /** Já devia ter chegado, e nada no posto podia dizer se chegou: não falta, nem se dá por presente. */
  porSaber?: true
}

interface NoLugar {
  status: SituacaoDoDia
  horaEntrada?: string
  lugar?: LugarDaPessoa
}

/** Ela devia estar agora no posto, e o lugar está vazio. */
export const deixaVazio = ({ status, horaEntrada, lugar }: NoLugar): boolean =>
  lugar ? lugar.ocupado === false : status === 'falta' || (status === 'atraso' && !horaEntrada)

interface Pedido {
  hoje: Dia
  agora: number
  toleranciaMin: number
  /** De ontem e de hoje, como as vagas. */
  turnos: readonly Turno[]
  vagas: readonly ResumoDasVagas[]
  batidasDe: (funcionarioId: string) => readonly Batida[]
  rondasDe: (funcionarioId: string) => readonly RondaComecada[]
  /** Se já se lançou que hoje não vem. */
  faltaLancada: (funcionarioId: string) => boolean
  /** A linha de quem trabalha sem estar lotado em nenhum posto; nula se não é de quem se vê. */
  linhaSemLotacao: (turno: Turno) => PresencaDaPessoa | null
}

const NAO_SE_ESPERAM: ReadonlySet<SituacaoDoDia> = new Set(['atestado', 'abono', 'externo'])

const vale = (turno: Turno): boolean =>
  turnoPublicado(turno) && turno.estado !== 'recusado' && turno.coberturaDoRelogio?.situacao !== 'recusada'

const naoApareceu = ({ semComparecimento }: Turno): boolean => !!semComparecimento && !semComparecimento.chegouEm

const semComoSaber = (turno: Turno): boolean => presencaDoTurno(turno) === 'sem-fonte'

/** A que horas se chamou quem só foi chamado com o turno já a correr. */
function chamadoEm(turno: Turno): number | null {
  const [chamado, inicio] = [paraMs(turno.publicadoEm), inicioDoTurno(turno)]
  return turno.origem && chamado !== null && inicio !== null && chamado > inicio ? chamado : null
}

/** O atraso de quem se chamou tarde não se conta do começo do turno: só o alarme diz se demorou. */
const semAtrasoDoChamado = (linha: PresencaDaPessoa, turno: Turno): PresencaDaPessoa =>
  linha.status === 'atraso' && linha.horaEntrada && chamadoEm(turno) && !turno.semComparecimento
    ? { ...linha, status: 'presente', atrasoMin: 0 }
    : linha

/** O que a central escalou vale mais do que a lotação, e ela mais do que a batida dada noutro relógio. */
const precedencia = ({ origem, coberturaDoRelogio }: Turno): number => (coberturaDoRelogio ? 2 : origem ? 0 : 1)

const chaveDoLugar = (funcionarioId: string, { postoId, data }: Pick<Turno, 'postoId' | 'data'>) =>
  `${funcionarioId} ${postoId} ${data}`

/** Que lugares têm alguém agora, de quem é cada um, e quantos estão em aberto. */
export function lugaresDeAgora(linhas: readonly PresencaDaPessoa[], pedido: Pedido) {
  const { hoje, agora, toleranciaMin, batidasDe, rondasDe, faltaLancada, linhaSemLotacao } = pedido
  const comecou = (turno: Pick<Turno, 'data' | 'horario'>) =>
    (inicioDoTurno(turno) ?? instanteDoDia(turno.data, 0)) <= agora
  const corre = (turno: Pick<Turno, 'data' | 'horario'>) => comecou(turno) && fimDoTurno(turno) > agora
  const turnos = pedido.turnos.filter(turno => vale(turno) && (turno.data === hoje || corre(turno)))
  const turnosDe = agruparPor(turnos, ({ funcionarioId }) => funcionarioId)

  const entrou = (turno: Turno) =>
    entradaDoTurno(inicioDoTurno(turno) ?? agora, batidasDe(turno.funcionarioId)) !== null
  const chegou = (turno: Turno) => entrou(turno) || !!turno.presencaManual || !!turno.semComparecimento?.chegouEm

  const lotados = new Set(linhas.map(({ funcionarioId }) => funcionarioId))
  const semLotacao = [...turnosDe].flatMap(([id, dela]) => {
    const chamada = lotados.has(id)
      ? undefined
      : dela.find(turno => turno.origem && (turno.data === hoje || presencaDoTurno(turno) || entrou(turno)))
    const linha = chamada && linhaSemLotacao(chamada)
    return linha ? semAtrasoDoChamado(linha, chamada) : []
  })
  const todas = [...linhas, ...semLotacao]
  const aVista = new Map(todas.map(({ funcionarioId, status }) => [funcionarioId, !NAO_SE_ESPERAM.has(status)]))
  const coberturas = new Map(
    turnos.flatMap(turno =>
      turno.cobre?.funcionarioId && aVista.get(turno.funcionarioId) !== false
        ? [[chaveDoLugar(turno.cobre.funcionarioId, turno), turno]]
        : [],
    ),
  )
  const coberto = (turno: Turno) => coberturas.has(chaveDoLugar(turno.funcionarioId, turno))

  /** De quem hoje não está na sua escala, ou vem da noite de ontem: só o turno e o alarme dele o sabem. */
  function noTurno(linha: PresencaDaPessoa, turno: Turno): PresencaDaPessoa {
    const { funcionarioId, postoId, semComparecimento } = turno
    const [inicio, deOntem] = [inicioDoTurno(turno) ?? agora, turno.data < hoje]
    const lugar = { postoId, ...(deOntem && { deOntem }) }
    const nota = textoDaPresenca(turno) ?? undefined
    if (naoApareceu(turno) && semComparecimento?.noutroPostoEm)
      return { ...linha, ...(deOntem && { status: 'falta' }), lugar: { ...lugar, nota, ocupado: false } }
    const bateu = entrou(turno)
    const atrasoMin = Math.floor((agora - inicio) / MS_POR_MINUTO)
    if (naoApareceu(turno) && !bateu)
      return { ...linha, status: 'falta', horaEntrada: undefined, atrasoMin, lugar: { ...lugar, ocupado: false } }
    const aguardando = { ...linha, status: 'neutro' as const, horaEntrada: undefined, atrasoMin: 0 }
    if (semComoSaber(turno) && !bateu && !(deOntem && linha.horaEntrada))
      return { ...aguardando, lugar: { ...lugar, nota, porSaber: true, ocupado: null } }
    if (deOntem) {
      const hojeJaConta = linha.horaEntrada || linha.status === 'falta' || linha.status === 'atraso'
      if (!chegou(turno) || hojeJaConta) return linha
      // A linha continua a dizer o dia de hoje, a não ser de quem só tem este turno.
      const status = lotados.has(funcionarioId) ? linha.status : 'presente'
      return { ...linha, status, lugar: { ...lugar, ocupado: true, ...(!bateu && { nota }) } }
    }
    if (bateu && linha.horaEntrada) return { ...linha, lugar: { ...lugar, ocupado: true } }
    if (chegou(turno)) return { ...linha, status: 'presente', lugar: { ...lugar, nota, ocupado: true } }
    const chamado = chamadoEm(turno)
    const quando = chamado ? { nota: `Chamado às ${horaDoInstante(chamado)}` } : {}
    return { ...aguardando, lugar: { ...lugar, ...quando, ...(atrasoMin > toleranciaMin && { ocupado: false }) } }
  }

  /** Na sua escala de hoje, quem diz se ela chegou é o ponto; o turno diz o que ele não sabe. */
  function naSuaEscala(linha: PresencaDaPessoa, turno: Turno): PresencaDaPessoa {
    const { postoId, semComparecimento, presencaManual } = turno
    const nota = textoDaPresenca(turno) ?? undefined
    const aindaCorre = corre(turno)
    if (naoApareceu(turno) && semComparecimento?.noutroPostoEm)
      return { ...linha, lugar: { postoId, nota, ...(aindaCorre && { ocupado: false }) } }
    if (linha.horaEntrada || !comecou(turno)) return linha
    if (presencaManual) return { ...linha, status: 'presente', lugar: { postoId, nota, ocupado: true } }
    if (semComoSaber(turno) && !faltaLancada(turno.funcionarioId)) {
      const lugar = { postoId, nota, porSaber: true, ...(aindaCorre && { ocupado: null }) } as const
      return { ...linha, status: 'neutro', atrasoMin: 0, lugar }
    }
    return aindaCorre ? linha : { ...linha, status: naoApareceu(turno) ? 'falta' : linha.status, lugar: { postoId } }
  }

  function noSeuLugar(linha: PresencaDaPessoa): PresencaDaPessoa {
    const { funcionarioId, postoId, status, horaEntrada } = linha
    const dela = turnosDe.get(funcionarioId) ?? []
    if (NAO_SE_ESPERAM.has(status)) return linha
    const [deAgora] = dela.filter(corre).sort((a, b) => precedencia(a) - precedencia(b))
    const foraDaEscala = deAgora && (deAgora.origem || deAgora.data < hoje)
    if (foraDaEscala && !coberto(deAgora)) return noTurno(linha, deAgora)
    const quemCobre = coberturas.get(chaveDoLugar(funcionarioId, { postoId, data: hoje }))
    if (quemCobre && status !== 'folga' && !horaEntrada) {
      const nota = `Coberto por ${primeiroNome(quemCobre.funcionarioNome) || 'outra pessoa'}`
      return { ...linha, status: 'neutro', atrasoMin: 0, lugar: { postoId: null, nota } }
    }
    const deHoje = dela.filter(({ data }) => data === hoje)
    // O de quem não está lotado, ou só está na reserva, é o que lhe deram.
    const seu = deHoje.find(turno => turno.postoId === postoId && !turno.origem) ?? deHoje[0]
    return seu && status !== 'folga' ? naSuaEscala(linha, seu) : linha
  }

  /** Quem não bateu, e começou uma ronda mostrando o rosto, está lá. */
  function naRonda(linha: PresencaDaPessoa): PresencaDaPessoa {
    const { funcionarioId, horaEntrada, previsto } = linha
    const feitas = rondasDe(funcionarioId)
    const semNoticia = linha.status === 'falta' || deixaVazio(linha) || linha.lugar?.porSaber
    if (!feitas.length || horaEntrada || !semNoticia || faltaLancada(funcionarioId)) return linha
    const postoId = linha.lugar?.postoId ?? linha.postoId
    const daEscala = { postoId, data: hoje, horario: `${previsto.horaEntrada ?? ''}–${previsto.horaSaida ?? ''}` }
    const turno = turnosDe.get(funcionarioId)?.find(um => um.postoId === postoId && corre(um)) ?? daEscala
    const [ronda] = provasQueValem('alarme', provasDePresenca(turno, { rondas: feitas }))
    if (!ronda) return linha
    const nota = `Começou uma ronda às ${horaDoInstante(ronda.ms)}`
    const lugar = { ...linha.lugar, postoId, nota, ocupado: true, porSaber: undefined }
    return { ...linha, status: 'presente', atrasoMin: 0, lugar }
  }

  const pessoas = todas.map(linha => naRonda(noSeuLugar(linha)))
  // O lugar de quem já se sabe que não vem está também entre as vagas, e é um só.
  const comNome = agruparPor(
    pessoas.filter(linha => linha.status === 'falta' && deixaVazio(linha) && faltaLancada(linha.funcionarioId)),
    ({ postoId }) => postoId,
  )
  // O resumo do dia inteiro e o de cada posto dizem o mesmo: quem só vê alguns postos recebe os segundos.
  const emAberto = new Map(
    pedido.vagas.flatMap(({ data, em, porPosto }) =>
      porPosto.map(posto => [chaveDoLugar('', { ...posto, data }), { ...posto, data, em }]),
    ),
  )
  // As de ontem já não se contam outra vez: quem se chamou de madrugada não está no resumo.
  const chamadosDepois = (postoId: string, em: string) =>
    turnos.filter(
      turno => turno.data < hoje && turno.origem && turno.postoId === postoId && (turno.publicadoEm ?? '') > em,
    )
  const vagas = new Map<string, number>()
  for (const { postoId, data, em, horarios } of emAberto.values()) {
    const abertas = somaDe(horarios, ({ horario, vagos }) => (corre({ data, horario }) ? vagos : 0))
    const preenchidas = data === hoje ? comNome.get(postoId) : chamadosDepois(postoId, em)
    const quantas = abertas - (preenchidas?.length ?? 0)
    if (quantas > 0) vagas.set(postoId, (vagas.get(postoId) ?? 0) + quantas)
  }
  const deixaDuvida = (turno: Turno) =>
    (naoApareceu(turno) || semComoSaber(turno)) && aVista.get(turno.funcionarioId) && !coberto(turno)
  return {
    pessoas,
    /** Os lugares em aberto agora, de cada posto. */
    vagas: vagas as ReadonlyMap<string, number>,
    completo:
      !vagas.size &&
      ![...emAberto.values()].some(({ data }) => data === hoje) &&
      !pessoas.some(linha => linha.status === 'falta' || deixaVazio(linha)) &&
      !turnos.some(deixaDuvida),
  }
}

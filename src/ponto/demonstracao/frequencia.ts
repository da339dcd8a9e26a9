/*
 * Generates the example punches, certificates and adjustments, and later extends the punches as
 * time goes by. frequenciaDeExemplo covers the previous month and the current one up to now, and
 * batidasQueFaltam returns just what is still to be added after a given instant. Both ask
 * quemSeEspera whether a day calls for the person, both draw the day with diaNoRelogio, and both
 * name punches with idDaBatida, which is how the second recognises what the first produced. The
 * draws are keyed by text, and their order matters: adding or moving one changes the draws that
 * follow it.
 */
import type { DetalheDaOcorrencia, Ferias, Ocorrencia } from '@/afastamentos/tipos'
import { primeirosDaLista } from '@/cadastro/demonstracao/primeiros'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { periodoDasFerias } from '@/cadastro/prazos/periodosDasFerias'
import type { Funcionario } from '@/cadastro/tipos'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import { type Dia, mesAnterior, somarDias } from '@/data/calendario/dias'
import { feriadosDoAno } from '@/data/calendario/feriados'
import { diaNoFuso, instanteDoDia } from '@/data/calendario/fuso'
import { horaPassada } from '@/data/demonstracao/horaPassada'
import { type Acervo, type DocumentoDeExemplo, documento } from '@/data/demonstracao/partes'
import { criarSorteio, type Sorteio } from '@/data/demonstracao/sorteio'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { horasDoTurno } from '@/escalas/agenda/turno'
import { idDoAjuste } from '@/escalas/batidas/tiposDeBatida'
import { MS_POR_MINUTO } from '@/escalas/batidas/turnosDeBatidas'
import { ausenciasPorDia, datasDoPeriodo } from '@/escalas/jornada/ausenciasPorDia'
import { minutosDoHorario } from '@/escalas/jornada/escala'
import { jornadaParaFrequencia } from '@/escalas/jornada/jornadaParaFrequencia'
import { jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import type { Jornada, Lotacao, Posto, Turno } from '@/escalas/tipos'
import { apurarDia } from '../frequencia/apurarDia'
import type { AjusteDeFrequencia, Ponto } from '../tipos'
import { casosDoPonto, type Marcacao, semAlmoco } from './casos'

const UM_DIA = 24 * 60

/** Um atestado curto, de quem não está afastado. */
function atestadoDeExemplo(pessoa: Funcionario, postoId: string, hoje: Dia): DocumentoDeExemplo[] {
  // Keyed by the person, so one certificate does not depend on how many others were drawn before
  // it.
  const sorteio = criarSorteio(`atestado ${pessoa.id}`)
  if (pessoa.status !== 'Ativo' || !sorteio.chance(0.12)) return []
  const inicio = somarDias(hoje, -sorteio.inteiro(0, 50))
  // A missing admission date becomes an empty string, which sorts before any date and so blocks
  // nothing.
  if (inicio < (pessoa.admissao ?? '')) return []
  const grupoId = `atestado-${pessoa.id.slice(7)}`
  return datasDoPeriodo(inicio, somarDias(inicio, sorteio.inteiro(0, 2))).flatMap((data, i) => {
    // The two documents of a day share this id in different collections, and grupoId ties the days
    // of one certificate together.
    const comum = { id: `${grupoId}-${i + 1}`, funcionarioId: pessoa.id, data, status: 'Atestado', grupoId, postoId }
    const fato: Ocorrencia = { ...comum, funcionarioNome: pessoa.nome, origem: 'dp', emitidoEm: inicio }
    const detalhe: DetalheDaOcorrencia = { ...comum, motivo: 'atestado' }
    return [documento('ocorrencias', fato), documento('ocorrencias_detalhe', detalhe)]
  })
}

const DO_DP = 'Departamento pessoal'
/** O que ficou por resolver é destes últimos dias: do resto, o DP já tratou. */
const DIAS_POR_RESOLVER = 2

type Justificativa = readonly [AjusteDeFrequencia['status'], motivo: string]
const JUSTIFICATIVAS: readonly Justificativa[] = [
  ['abono', 'Avisou o supervisor na véspera.'],
  ['atestado', 'Entregou o atestado no dia seguinte.'],
  ['folga', 'Trocou a folga com um colega, com o acordo do posto.'],
]
/** Quem muda de escala pode emendar duas semanas de trabalho: dá-se-lhe a folga antes do sétimo dia. */
const SEGUIDOS_SEM_FOLGA = 6
const FOLGA_NA_TROCA: Justificativa = ['folga', 'Folga na troca de escala.']

function justificativaDeExemplo(funcionarioId: string, data: Dia, porque?: Justificativa): AjusteDeFrequencia {
  const id = idDoAjuste(funcionarioId, data)
  // A reason given by the caller wins. Otherwise the draw is keyed by the adjustment id, so it
  // depends on the person and the day alone.
  const [status, motivo] = porque ?? criarSorteio(`justificativa ${id}`).um(JUSTIFICATIVAS)
  const em = horaPassada(`${data}T17:30`)
  return { id, funcionarioId, data, status, motivo, anterior: 'automatico', porNome: DO_DP, em, autoriaConferida: true }
}

interface Costume {
  /**
   * Raises the chance of a late arrival from 3% to 20%.
   */
  atrasa: boolean
  /** Está no alto das listas: nunca falta, nem se atrasa, nem se esquece de bater. */
  exemplar: boolean
}

/** Um dia de trabalho no relógio, em minutos contados da meia-noite; vazio para quem faltou. */
function diaNoRelogio(
  sorteio: Sorteio,
  lotacao: Jornada,
  { atrasa, exemplar }: Costume,
  jaConferido = false,
): readonly Marcacao[] {
  // The draw comes before the exemplar test, here and below, so an exemplar uses up the same
  // chances as anyone else. An empty list means absence.
  if (sorteio.chance(0.02) && !exemplar) return []
  const entrada = minutosDoHorario(lotacao.horaEntrada) ?? 0
  const saida = minutosDoHorario(lotacao.horaSaida) ?? 0
  // Handles shifts that cross midnight: 19:00 to 07:00 gives (420 - 1140 + 1440) % 1440 = 720
  // minutes. Equal times would give 0 and count as a full day, 1440.
  const duracao = (saida - entrada + UM_DIA) % UM_DIA || UM_DIA
  const atrasou = sorteio.chance(atrasa ? 0.2 : 0.03) && !exemplar
  // A late arrival is 7 to 50 minutes after the hour; the others fall between 9 early and 4 late.
  const chegada = entrada + (atrasou ? sorteio.inteiro(7, 50) : sorteio.inteiro(-9, 4))
  const almoco = entrada + Math.round(duracao / 2) + sorteio.inteiro(-15, 15)
  // Minutes are not wrapped at midnight: the 19:00 to 07:00 shift leaves at 1860 or a little
  // later, which is the next morning. The position in this list later becomes the end of the punch
  // id.
  const marcas: Marcacao[] = [
    ['Entrada', chegada],
    ['Saída Almoço', almoco],
    ['Retorno Almoço', almoco + (lotacao.intervaloMin ?? 60) + sorteio.inteiro(0, 3)],
    ['Saída', entrada + duracao + sorteio.inteiro(0, 9)],
  ]
  if (!sorteio.chance(0.01) || exemplar) return marcas
  const semSaida = marcas.slice(0, 3)
  // A forgotten exit stays open on recent days. Once the day counts as checked, the exit is added
  // at the scheduled minute, with the name of who entered it.
  return jaConferido ? [...semSaida, ['Saída', entrada + duracao, DO_DP]] : semSaida
}

/** Diz em que dias, até hoje, a escala, os feriados e as ausências pedem a pessoa no posto. */
function quemSeEspera(hoje: Dia, acervo: Acervo, ocorrencias: readonly Ocorrencia[]) {
  const parametros = acervo<ParametrosDoDp & { id: string }>('config').find(({ id }) => id === 'dp')
  const { doPosto } = calendariosDosPostos(acervo<Posto>('postos'), parametros)
  const ferias = agruparPor(acervo<Ferias>('ferias'), ({ funcionarioId }) => funcionarioId)
  const ausencias = agruparPor(ocorrencias, ({ funcionarioId }) => funcionarioId)
  const amanha = somarDias(hoje, 1)
  // Prepares schedule, holidays, vacations and absences once per person and returns a function
  // that is then asked day by day.
  return (lotacao: Lotacao, pessoa: Funcionario, desde: Dia): ((dia: Dia) => boolean) => {
    const jornada = jornadaParaFrequencia(lotacao, pessoa)
    const calendario = doPosto(lotacao.postoId)
    // Holidays are loaded for the years of the two ends only, so the range must not span more than
    // two calendar years. The earliest start used here is about nine months back.
    const feriados = new Set(
      [desde, hoje].flatMap(dia => [...feriadosDoAno(Number(dia.slice(0, 4)), calendario).keys()]),
    )
    const deFerias = (ferias.get(pessoa.id) ?? []).flatMap(registro => periodoDasFerias(registro) ?? [])
    const ausente = ausenciasPorDia(ausencias.get(pessoa.id) ?? [])
    return dia => {
      const emFerias = deFerias.some(({ inicio, fim }) => inicio <= dia && dia <= fim)
      // Asks apurarDia what a day without punches would be. A day is expected exactly when the
      // answer is an absence, so the rules on rest days, holidays and vacations are not repeated
      // here. Passing tomorrow as hoje makes today count as a day already past.
      const semBatidas = apurarDia({
        dia,
        batidas: [],
        ausencias: ausente.get(dia) ?? [],
        jornada,
        toleranciaMin: 0,
        faltaMin: 0,
        hoje: amanha,
        feriado: feriados.has(dia),
        emFerias,
        calendario,
      })
      return semBatidas.status === 'falta'
    }
  }
}

function lotacoesComPonto(acervo: Acervo, pessoas: ReadonlyMap<string, Funcionario>): Lotacao[] {
  // An allocation whose person is not in the map passes too: batidasQueFaltam skips it afterwards,
  // while frequenciaDeExemplo requires the person to exist.
  return acervo<Lotacao>('escalas').filter(
    ({ funcionarioId, status }) => status === 'Ativo' && pessoas.get(funcionarioId)?.vinculo !== 'Freelancer',
  )
}

/**
 * The id depends on person, shift day and position alone, so generating the same punch twice gives
 * the same id. The first punch of 2026-03-02 ends in 2026-03-02-1, even if a later one of that
 * shift falls on the 3rd.
 */
const idDaBatida = (funcionarioId: string, dia: Dia, ordem: number) =>
  `ponto-${funcionarioId.slice(7)}-${dia}-${ordem + 1}`

/** As batidas do mês passado e deste, até agora, de todos os que têm posto. */
export function frequenciaDeExemplo(hoje: Dia, acervo: Acervo): DocumentoDeExemplo[] {
  const pessoas = mapaPorId(acervo<Funcionario>('funcionarios'))
  const lotacoes = lotacoesComPonto(acervo, pessoas)
  const exemplares = primeirosDaLista([...pessoas.values()], hoje)
  const ferias = agruparPor(acervo<Ferias>('ferias'), ({ funcionarioId }) => funcionarioId)
  const atestados = lotacoes
    .filter(({ funcionarioId }) => !exemplares.has(funcionarioId))
    .flatMap(l => atestadoDeExemplo(pessoas.get(l.funcionarioId)!, l.postoId, hoje))
  // The new certificates must join the occurrences before quemSeEspera reads them, or people would
  // punch on days they are certified as ill. The id is put back because the document holds it
  // apart from its data.
  const ocorrencias = [
    ...acervo<Ocorrencia>('ocorrencias'),
    ...atestados.flatMap(({ colecao, id, dados }) =>
      colecao === 'ocorrencias' ? [{ ...dados, id } as unknown as Ocorrencia] : [],
    ),
  ]
  // Special cases go to people with no occurrence and outside the top of the lists, so that
  // nothing else alters the pattern each case is meant to show.
  const semCaso = new Set([...ocorrencias.map(({ funcionarioId }) => funcionarioId), ...exemplares])
  const diasDe = quemSeEspera(hoje, acervo, ocorrencias)
  const desde = `${mesAnterior(hoje.slice(0, 7))}-01`
  const porResolver = somarDias(hoje, -DIAS_POR_RESOLVER)
  const agora = Date.now()
  // Os exemplos de um dia que já passou são os da noite dele.
  const minutoDeHoje = Math.floor((agora - instanteDoDia(hoje, 0)) / MS_POR_MINUTO)
  // Keeps the minute between 0 and 1439. If hoje was yesterday and it is now 10:00, the raw value
  // is 2040 and becomes 1439.
  const minuto = Math.max(0, Math.min(UM_DIA - 1, minutoDeHoje))

  const batidas: Ponto[] = []
  const ajustes: AjusteDeFrequencia[] = []
  const cadastro: DocumentoDeExemplo[] = []
  const casos = casosDoPonto(
    lotacoes.filter(({ funcionarioId: id }) => !semCaso.has(id) && !ferias.get(id)?.some(({ fim }) => fim >= desde)),
    pessoas,
    desde,
    { hoje, minuto },
  )
  for (const lotacao of lotacoes) {
    const { funcionarioId, postoId } = lotacao
    const pessoa = pessoas.get(funcionarioId)!
    const caso = casos.get(funcionarioId) ?? {}
    // Sem isto, cada dia de trabalho de antes das primeiras batidas seria uma falta.
    const pontoDesde = caso.desde ?? [desde, pessoa.admissao ?? ''].sort()[1]!
    // The date is the later of the window start and the admission, unless the case sets its own.
    // The same date goes to quemSeEspera below, so the expected days and the record agree.
    cadastro.push(documento('funcionarios', { id: funcionarioId, pontoDesde, ...caso.ficha }))
    if (caso.lotacao) cadastro.push(documento('escalas', { id: lotacao.id, ...caso.lotacao }))
    const seEspera = diasDe(lotacao, { ...pessoa, pontoDesde }, pontoDesde)
    // One draw sequence serves all of this person's days. The habit must remain its first draw,
    // because batidasQueFaltam repeats that draw to find the same habit.
    const sorteio = criarSorteio(`ponto ${funcionarioId}`)
    const costume = { atrasa: sorteio.chance(0.12), exemplar: exemplares.has(funcionarioId) }
    let seguidos = 0
    for (let dia = pontoDesde; dia <= hoje; dia = somarDias(dia, 1)) {
      const deTrabalho = seEspera(dia)
      // After six days in a row with punches, the next expected day becomes a day off. Cases with
      // their own punches are exempt, since semanaForaDaLei needs its seven consecutive days.
      if (deTrabalho && seguidos === SEGUIDOS_SEM_FOLGA && !caso.bater) {
        ajustes.push(justificativaDeExemplo(funcionarioId, dia, FOLGA_NA_TROCA))
        seguidos = 0
        continue
      }
      const resolvido = dia < porResolver
      const comuns = deTrabalho ? diaNoRelogio(sorteio, jornadaNaData(lotacao, dia), costume, resolvido) : []
      // An empty list from the case stands, because it means no punches on purpose. The common
      // ones are used only when the case has no bater.
      const marcas = caso.bater?.({ dia, deTrabalho, comuns }) ?? comuns
      // With hoje on 2026-03-10, an absence up to the 7th is always justified, one on the 8th or
      // 9th has a 30% chance, and one today is left open.
      if (deTrabalho && !marcas.length && dia < hoje && (sorteio.chance(0.3) || resolvido))
        ajustes.push(justificativaDeExemplo(funcionarioId, dia))
      // Counts days with punches, not expected days, so an absence also restarts the sequence.
      seguidos = marcas.length ? seguidos + 1 : 0
      const meiaNoite = instanteDoDia(dia, 0)
      for (const [i, [tipo, minutos, lancadoPor]] of marcas.entries()) {
        const instante = meiaNoite + minutos * MS_POR_MINUTO
        // O dia de hoje ainda está acontecendo.
        if (instante > agora) continue
        const id = idDaBatida(funcionarioId, dia, i)
        const data = new Date(instante).toISOString()
        const como: Partial<Ponto> = lancadoPor
          ? { metodo: 'manual', lancadoPor, funcionarioNome: pessoa.nome }
          : { metodo: 'facial' }
        batidas.push({ id, funcionarioId, postoId, tipo, data, ...como })
      }
    }
  }
  return [
    ...cadastro,
    ...atestados,
    ...batidas.map(batida => documento('pontos', batida)),
    ...ajustes.map(ajuste => documento('frequencia_ajustes', ajuste)),
  ]
}

/** Quem ia chegar, almoçar ou sair quando se fizeram os últimos exemplos: o sorteio de agora pode dar-lhe outros minutos. */
const FOLGA_MS = 60 * MS_POR_MINUTO

/**
 * O que bateu, depois de `desde`, quem tem escala ou cobre alguém. `acervo` traz as batidas destes dias: as que já existem não se
 * repetem, e quem bateu o próprio ponto num dia continua a batê-lo.
 */
export function batidasQueFaltam(acervo: Acervo, desde: number, agora: number): Ponto[] {
  const hoje = diaNoFuso(agora)
  const pessoas = mapaPorId(acervo<Funcionario>('funcionarios'))
  const guardadas = acervo<Ponto & { demo?: boolean }>('pontos')
  // Grows as punches are created, so it also tells bater which entries were added in this same
  // run.
  const existe = new Set(guardadas.map(({ id }) => id))
  // A person and day with any punch lacking the demo mark is left out whole, so examples never mix
  // with what the visitor punched.
  const deVisita = new Set(guardadas.filter(p => !p.demo).map(p => `${p.funcionarioId} ${diaNoFuso(p.data)}`))
  const diasDe = quemSeEspera(hoje, acervo, acervo<Ocorrencia>('ocorrencias'))
  const exemplares = primeirosDaLista([...pessoas.values()], hoje)
  // O turno da noite começou na véspera.
  const primeiro = somarDias(diaNoFuso(desde), -1)
  const novas: Ponto[] = []

  // Adds to novas the marks of one shift that are due and not yet stored, going through them from
  // entry to exit.
  function bater(
    { funcionarioId, postoId }: Pick<Lotacao, 'funcionarioId' | 'postoId'>,
    dia: Dia,
    marcas: readonly Marcacao[],
  ) {
    for (const [i, [tipo, minutos]] of marcas.entries()) {
      const instante = instanteDoDia(dia, minutos)
      const id = idDaBatida(funcionarioId, dia, i)
      // Marks are expected in clock order, so once one lies in the future the rest do too.
      if (instante > agora) break
      // With desde at 12:00, a lunch mark now drawn at 11:40 is still added if its id is missing,
      // while anything up to 11:00 is taken as settled.
      if (instante <= desde - FOLGA_MS || existe.has(id)) continue
      // Quem não entrou não sai.
      if (i && !existe.has(idDaBatida(funcionarioId, dia, 0))) break
      existe.add(id)
      novas.push({ id, funcionarioId, postoId, tipo, data: new Date(instante).toISOString(), metodo: 'facial' })
    }
  }

  for (const lotacao of lotacoesComPonto(acervo, pessoas)) {
    const { funcionarioId } = lotacao
    const pessoa = pessoas.get(funcionarioId)
    if (!pessoa) continue
    // Same key and same first draw as in frequenciaDeExemplo, so the person keeps the habit they
    // already had.
    const atrasa = criarSorteio(`ponto ${funcionarioId}`).chance(0.12)
    const costume = { atrasa, exemplar: exemplares.has(funcionarioId) }
    const seEspera = diasDe(lotacao, pessoa, primeiro)
    for (let dia = primeiro; dia <= hoje; dia = somarDias(dia, 1)) {
      if (!seEspera(dia) || deVisita.has(`${funcionarioId} ${dia}`)) continue
      // A fresh draw per person and day gives the same minutes in every run, wherever the window
      // starts. One continuous sequence would shift them each time.
      const sorteio = criarSorteio(`ponto ${funcionarioId} ${dia}`)
      const doDia = diaNoRelogio(sorteio, jornadaNaData(lotacao, dia), costume)
      // Removing lunch changes the positions, so the exit becomes punch 2. The almocoAutomatico
      // case numbers it the same way.
      bater(lotacao, dia, pessoa.almocoAutomatico ? semAlmoco(doDia) : doDia)
    }
  }
  // Quem cobre outro não tem escala: tem os turnos em que o puseram, e chega a horas.
  for (const turno of acervo<Turno>('turnos')) {
    const { funcionarioId, data, horario, presencaManual } = turno
    // A refused cover, or one whose presence was recorded by hand, gets no punches.
    const cobre = turno.origem === 'avulso' && turno.estado !== 'recusado' && !presencaManual
    if (!cobre || data < primeiro || data > hoje || deVisita.has(`${funcionarioId} ${data}`)) continue
    const { entrada: horaEntrada, saida: horaSaida } = horasDoTurno(horario)
    const sorteio = criarSorteio(`ponto ${funcionarioId} ${data}`)
    // Drawn as exemplar, a cover is never absent or late and never forgets the exit; with no break
    // length given, lunch lasts about 60 minutes.
    bater(turno, data, diaNoRelogio(sorteio, { horaEntrada, horaSaida }, { atrasa: false, exemplar: true }))
  }
  // Merges the punches of both loops into time order; ISO strings in UTC sort as the instants do.
  return novas.sort((a, b) => (a.data < b.data ? -1 : 1))
}

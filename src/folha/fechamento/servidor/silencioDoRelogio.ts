/*
 * Gathers the caveats to settle before a payroll closes over absences that rest only on a missing
 * punch. The absences are listed first, and those whose punch was already requested are dropped.
 * The rest go through two checks in a fixed order: a round the person began that day, then a clock
 * without signal at the post. The second check receives only what the first did not explain, so a
 * day of one person enters at most one caveat. Both checks return the same kind of case, which is
 * then condensed into one sentence with people, posts and days.
 */
import type { Banco } from '@nuvem/servidor/banco'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { instanteDoDia, paraISO, paraMs } from '@/data/calendario/fuso'
import { diaEMes } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { Ler } from '@/data/leituras/colecoes'
import { leitorDoAmbiente } from '@/data/servidor/leitorDoAmbiente'
import { emLista } from '@/data/texto/basico'
import { minutosDoHorario } from '@/escalas/jornada/escala'
import { jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import { postosDoDia } from '@/escalas/jornada/lotacaoNoPeriodo'
import type { Posto } from '@/escalas/tipos'
import { provasDePresenca, QUEM_ACEITA } from '@/escalas/valendo/presenca'
import type { ParadaDoRelogio } from '@/ponto/aparelhos/saude/saude'
import { aparelhoAtendePosto } from '@/ponto/bater/postosDoRelogio'
import type { ContextoDaFolha } from '../../calculo/contexto'
import type { PessoaDaPrevia } from '../../calculo/pessoaDaPrevia'
import { lotacaoDaFolha } from '../../calculo/trabalhoDoMes'
import type { RessalvaDaFolha } from '../../folhaFechada'
import { faltasPorFaltaDeBatida } from '../../previa/faltasPorFaltaDeBatida'
import { primeirosNomes } from '../travasDoFechamento'
import { type BatidasPedidas, pediuABatida } from './batidasPedidas'

/** Um relógio que ninguém conserta nem desativa continua parado. */
const PARADA_MAIS_LONGA = 62

/** Uma falta que ninguém lançou: só o silêncio do relógio a diz. */
interface FaltaCalada {
  /**
   * Keep the same object all the way through: later steps tell people apart by reference, with ===
   * and with Set, so a copy would count as someone else.
   */
  func: PessoaDaPrevia['func']
  dia: Dia
  /**
   * Entry and exit joined, as in "08:00–17:00"; empty when the day has no entry time.
   */
  horario: string
  /** O instante em que devia entrar. */
  entrada: number
  /**
   * May be empty, when no post id of the day is found in the context. The clock check then has
   * nothing to pair the absence with.
   */
  postos: Posto[]
}

/**
 * One absence at one post. A day with two posts can give two cases, which is why the caveat counts
 * people and not cases.
 */
interface Caso extends Pick<FaltaCalada, 'func' | 'dia'> {
  posto: Posto
}

/**
 * Goes person by person and works out the assignment only for those with days to look at. Whoever
 * has no such days, or no assignment, adds nothing.
 */
function faltasCaladas(contexto: ContextoDaFolha, pessoas: readonly PessoaDaPrevia[]): FaltaCalada[] {
  const faltasDe = faltasPorFaltaDeBatida(contexto)
  return pessoas.flatMap(pessoa => {
    const { func } = pessoa
    const dias = faltasDe(pessoa).outras
    const lotacao = dias.length ? lotacaoDaFolha(contexto, func) : null
    if (!lotacao) return []
    // Without a posting for the day, the post of the assignment itself is used; ids that the
    // context does not know drop out in the flatMap.
    const postosEm = postosDoDia(contexto.escalas.get(func.id) ?? [], func)
    return dias.map(dia => {
      // The working hours are looked up day by day, since they may differ within the month. If no
      // minutes come out of the entry time, the entry counts from minute 0 of the day.
      const { horaEntrada, horaSaida = '' } = jornadaNaData(lotacao, dia)
      return {
        func,
        dia,
        horario: horaEntrada ? `${horaEntrada}–${horaSaida}` : '',
        entrada: instanteDoDia(dia, minutosDoHorario(horaEntrada) ?? 0),
        postos: (postosEm?.(dia) ?? [lotacao.postoId]).flatMap(id => contexto.postos.get(id) ?? []),
      }
    })
  })
}

/**
 * Returns a list with one caveat or none, ready to be spread. Three cases, two of Ana and one of
 * Bia, give quantos 2 and a key ending in ":2", so the key changes whenever the number of people
 * does.
 */
function ressalva(
  casos: readonly Caso[],
  chave: string,
  texto: (quemEOnde: string, varias: boolean) => string,
): RessalvaDaFolha[] {
  if (!casos.length) return []
  // Duplicates go by person before the names are taken: two people both called Ana still count as
  // two.
  const nomes = [...new Set(casos.map(({ func }) => func))].map(({ nome }) => nome ?? '')
  // De muita gente só cabem alguns nomes: pelo posto e pelos dias acham-se os outros.
  const onde = [...agruparPor(casos, ({ posto }) => posto)].map(
    ([{ nome }, doPosto]) => `${nome} (${[...new Set(doPosto.map(({ dia }) => dia))].sort().map(diaEMes).join(', ')})`,
  )
  const quemEOnde = `${primeirosNomes(nomes)}, em ${emLista(onde)}`
  return [{ chave: `${chave}:${nomes.length}`, texto: texto(quemEOnde, nomes.length > 1), quantos: nomes.length }]
}

/** A ronda não paga o dia, mas manda conferir: quem a começou mostrando o rosto esteve lá, neste posto ou noutro. */
async function comRonda(ler: Ler, { postos }: ContextoDaFolha, faltas: readonly FaltaCalada[]): Promise<Caso[]> {
  // Needs at least one absence, as the first and last days bound the read. Absences on the 3rd and
  // the 10th read rounds from the 3rd to the 11th.
  const dias = faltas.map(({ dia }) => dia).sort()
  const quem = [...new Set(faltas.map(({ func }) => func.id))]
  const feitas = await ler(
    'rondas_sem_trilha',
    ['funcionarioId', 'in', quem],
    ['data', '>=', dias[0]!],
    // A de quem entra à noite pode começar depois da meia-noite.
    ['data', '<=', somarDias(dias.at(-1)!, 1)],
  )
  const porPessoa = agruparPor(feitas, ({ funcionarioId }) => funcionarioId)
  return faltas.flatMap(({ func, dia, horario, postos: [doDia] }) => {
    // Each round is tested alone and against its own post, so one begun at another post still
    // counts. The day and the hours passed along are those of the absence.
    const doTurno = porPessoa.get(func.id)?.find(ronda => {
      const provas = provasDePresenca({ postoId: ronda.postoId ?? '', data: dia, horario }, { rondas: [ronda] })
      return provas.some(({ prova }) => QUEM_ACEITA.folha[prova] === 'avisa')
    })
    // The post of the round comes first, then the first post of the day. With neither, the absence
    // gives no case here and still goes on to the clock check.
    const posto = doTurno && (postos.get(doTurno.postoId ?? '') ?? doDia)
    return posto ? { func, dia, posto } : []
  })
}

/** Um relógio que se perdeu costuma desativar-se: o posto continua sem ele até alguém voltar a bater lá. */
async function quandoVoltaramABater(ler: Ler, postos: readonly Posto[], desde: number, ate: number) {
  // One read per post, in parallel. An empty list of posts reads nothing, and that matters: the
  // caller's limits are then infinite and must not reach paraISO.
  const voltas = await Promise.all(
    postos.map(async ({ id }) => {
      const batidas = await ler(
        'pontos',
        ['postoId', '==', id],
        ['data', '>=', paraISO(desde)],
        ['data', '<=', paraISO(ate)],
      )
      // O papel que se digita não diz que já há relógio.
      return [
        id,
        batidas.flatMap(({ data, dispositivoId }) => (dispositivoId ? (paraMs(data) ?? []) : [])).sort((a, b) => a - b),
      ] as const
    }),
  )
  const porPosto = new Map(voltas)
  // The times are in ascending order, so the first match is the earliest punch at or after the
  // given instant. No punch gives infinity: the post is still without a clock.
  return (postoId: string, ms: number) =>
    porPosto.get(postoId)?.find(batida => batida >= ms) ?? Number.POSITIVE_INFINITY
}

async function comRelogioParado(ler: Ler, faltas: readonly FaltaCalada[]): Promise<Caso[]> {
  // The list cannot be empty. With a first absence on 2026-05-10, the read takes in stops opened
  // since 2026-03-09, 62 days earlier.
  const primeira = faltas.map(({ dia }) => dia).sort()[0]!
  const [relogios, abertas] = await Promise.all([
    ler('dispositivos'),
    ler<ParadaDoRelogio>('relogios_episodios', [
      'abertoEmMs',
      '>=',
      instanteDoDia(somarDias(primeira, -PARADA_MAIS_LONGA)),
    ]),
  ])
  // A stop counts if it began as a loss of signal or has since become one.
  const paradas = abertas
    .filter(({ tipo, tipoAtual }) => tipo === 'sem_sinal' || tipoAtual === 'sem_sinal')
    .flatMap(parada => {
      // A device that is no longer in the collection is replaced by what the stop itself kept in
      // atendia; without that too, the stop is left out.
      const relogio = relogios.find(({ id }) => id === parada.dispositivoId) ?? parada.atendia
      return relogio ? { ...parada, relogio } : []
    })
  // Pairs each absence with each of its posts and keeps the stops that began before the entry on a
  // clock serving that post. A stop with no start counts as older than any entry.
  const casos = faltas.flatMap(({ postos, ...falta }) =>
    postos.map(posto => ({
      ...falta,
      posto,
      paradas: paradas.filter(
        ({ relogio, desdeMs }) =>
          (desdeMs ?? 0) < falta.entrada && aparelhoAtendePosto(relogio, posto.id, posto.clienteId),
      ),
    })),
  )
  const desativadas = paradas.flatMap(({ motivoFechamento, fechadoEmMs }) =>
    motivoFechamento === 'desativado' && fechadoEmMs ? fechadoEmMs : [],
  )
  // Only these cases need the punches of the post: for the other stops, the closing time already
  // says when they ended.
  const semRelogio = casos.filter(um => um.paradas.some(({ motivoFechamento }) => motivoFechamento === 'desativado'))
  const voltou = await quandoVoltaramABater(
    ler,
    [...new Set(semRelogio.map(({ posto }) => posto))],
    Math.min(...desativadas),
    Math.max(...semRelogio.map(({ entrada }) => entrada)),
  )
  // Keeps the case if some stop was still going on at the entry. For an entry at 08:00, a signal
  // back at 07:50 clears the clock, while one back at 09:30 keeps the caveat.
  return casos.filter(({ posto, entrada, ...caso }) =>
    caso.paradas.some(({ voltouEmMs, fechadoEmMs, motivoFechamento }) => {
      // Deactivating a clock does not end the silence; the next punch from a device at the post
      // does. A recorded return of the signal outranks both, and with no end at all the stop is
      // still open.
      const acabou = motivoFechamento === 'desativado' ? voltou(posto.id, fechadoEmMs ?? 0) : fechadoEmMs
      return entrada < (voltouEmMs ?? acabou ?? Number.POSITIVE_INFINITY)
    }),
  )
}

/**
 * Antes de descontar um dia que só o relógio diz que faltou, alguém confere o papel. De cada dia pergunta-se uma coisa só: o que a
 * pessoa já pediu pelo portal responde-se lá.
 */
export async function ressalvasDoSilencioDoRelogio(
  banco: Banco,
  ambiente: string,
  contexto: ContextoDaFolha,
  pessoas: readonly PessoaDaPrevia[],
  pedidas: BatidasPedidas,
): Promise<RessalvaDaFolha[]> {
  // Comes before any read, so a month with nothing left to ask costs no query here.
  const faltas = faltasCaladas(contexto, pessoas).filter(({ func, dia }) => !pediuABatida(pedidas, func.id, dia))
  if (!faltas.length) return []
  const ler = leitorDoAmbiente(banco, ambiente)
  const naRonda = await comRonda(ler, contexto, faltas)
  // Has to wait for the rounds: these are the absences they did not explain.
  const outras = faltas.filter(({ func, dia }) => !naRonda.some(caso => caso.func === func && caso.dia === dia))
  // The length test on the second caveat is required, because the clock check takes the first day
  // of its list and would find none.
  return [
    ...ressalva(
      naRonda,
      'ronda-sem-batida',
      (quemEOnde, varias) =>
        `Com falta num dia em que a pessoa começou uma ronda: ${quemEOnde}. Se ${varias ? 'trabalharam' : 'trabalhou'}, digite as batidas antes de fechar.`,
    ),
    ...ressalva(
      outras.length ? await comRelogioParado(ler, outras) : [],
      'relogio-parado',
      quemEOnde =>
        `Com falta num dia em que o relógio do posto estava sem sinal: ${quemEOnde}. Se trabalharam, digite as batidas antes de fechar.`,
    ),
  ]
}

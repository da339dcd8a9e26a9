/*
 * Builds the example rounds for a demonstration that ends on a given day. `gerar` places each plan
 * on a post of the acervo and runs it over the days since the start of the previous month; photos,
 * reasons, findings, teams and night summaries are then derived from those executions. Who does
 * each round is read from the example time clock, so that data has to exist first. Chance comes
 * from draws started with the round's id and the day, so the order in which values are drawn is
 * part of the result.
 */
import { type Dia, diasEntre, mesAnterior, somarDias } from '@/data/calendario/dias'
import { diaNoFuso, fimDoDiaNoFuso, horaDoInstante } from '@/data/calendario/fuso'
import { fotoDeExemplo } from '@/data/demonstracao/foto'
import { type Acervo, type DocumentoDeExemplo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { criarSorteio, type Sorteio } from '@/data/demonstracao/sorteio'
import { agruparPor } from '@/data/empresa/agruparPor'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import { turnoEmCurso } from '@/escalas/batidas/turnosDeBatidas'
import { lotacaoEmVigor } from '@/escalas/jornada/lotacao'
import type { Lotacao, Posto } from '@/escalas/tipos'
import type { BiometriaFacial, Ponto } from '@/ponto/tipos'
import { estavaParada, instanteDaHora, limitesDaJanela, ocorrenciaAberta } from './baseamento/janelas'
import { contarNoite, resumirNoite } from './baseamento/resumoDaNoite'
import { comOsRostos, equipeDoPosto } from './fazer/equipeDoPosto'
import { carimbarRegra } from './fazer/rondaRegra'
import { visivelA } from './programar/quemVe'
import {
  chaveDaJustificativa,
  ehPontoBase,
  MOTIVOS_INCOMPLETA,
  MOTIVOS_NAO_INICIADA,
  rodaNaData,
  statusDasVoltas,
  tipoDaJustificativa,
} from './programar/rondaProgramacao'
import type {
  AlteracaoDaRonda,
  EventoNoAparelho,
  ExecucaoRonda,
  FotoRonda,
  GuardaDaRonda,
  JanelaBase,
  JustificativaRonda,
  PassagemRonda,
  PontoDeRonda,
  PosicaoDaRonda,
  Ronda,
} from './tipos'

const MINUTO = 60_000

/**
 * A round reduced to what differs from the defaults of `rondaDoPlano`. A point can be just its
 * name.
 */
interface Plano extends Partial<Omit<Ronda, 'checkpoints' | 'janelasBase'>> {
  nome: string
  pontos: readonly (string | Partial<PontoDeRonda>)[]
  janela?: Partial<JanelaBase>
  /** Dos que têm gente de dia e de noite. Sem ele, a ronda é de quem entra como colaborador e de um colega. */
  posto?: string
  /** Apagada depois de feita: só ficaram os registros. */
  apagada?: true
  /** Alguém a começou há pouco, seja que hora for. */
  emCurso?: true
}

/**
 * The position in this list gives the round its id, and the id starts its draws. Add new plans at
 * the end: one put in the middle changes the ids and the history of those after it.
 */
const PLANOS: readonly Plano[] = [
  {
    nome: 'Volta do condomínio',
    horarios: ['06:30', '09:00', '12:00', '14:00'],
    diasSemana: [1, 2, 3, 4, 5],
    pontos: ['Portaria', 'Muro dos fundos', { nome: 'Subsolo', confirmacao: 'qr' }],
    inicioAutomatico: { ativo: true, funcionarioId: '', funcionarioNome: '', ligadoPor: QUEM_ENTRA.operacoes.nome },
  },
  {
    nome: 'Casa de máquinas',
    posto: 'Portaria Principal',
    horarios: ['08:00', '15:00'],
    diasSemana: [1, 2, 3, 4, 5],
    pontos: [{ nome: 'Bombas', fotoObrigatoria: true }, { nome: 'Gerador', confirmacao: 'nfc' }, 'Quadro de força'],
  },
  {
    nome: 'Estacionamento',
    posto: 'Estacionamento',
    horarios: ['07:30', '12:30', '18:30', '21:00'],
    pontos: ['Entrada', 'Piso 1', { nome: 'Piso 2', confirmacao: 'nfc', nfc: '04:A2:3F:1B:9C:52:80' }, 'Saída'],
  },
  {
    nome: 'Viatura da praça',
    posto: 'Sítio Recanto do Vale',
    tipo: 'permanencia',
    pontos: ['Praça central'],
    janela: { inicio: '19:00', fim: '07:00', modo: 'fixo', metaPct: 80 },
  },
  {
    nome: 'Viatura das duas entradas',
    posto: 'Guarita de Caminhões',
    tipo: 'permanencia',
    pontos: ['Norte', 'Sul'],
    janela: { inicio: '19:00', fim: '07:00', modo: 'compartilhado', metaPct: 60 },
  },
  {
    nome: 'Apoio da madrugada',
    posto: 'Estacionamento',
    tipo: 'permanencia',
    pontos: ['Guarita'],
    janela: { inicio: '22:00', fim: '05:00', modo: 'fixo' },
  },
  {
    nome: 'Docas e pátio',
    posto: 'Estacionamento',
    duracaoMin: 90,
    pontos: ['Portão B', 'Doca 1', 'Doca 2', 'Pátio'],
    emCurso: true,
  },
  {
    nome: 'Guarita 24 horas',
    posto: 'Armazém B',
    // Acabou ontem: em curso, dez minutos depois de feitos os exemplos o celular dela já não dava notícia.
    status: 'Inativo',
    tipo: 'permanencia',
    pontos: ['Guarita da obra'],
    janela: { inicio: '00:00', fim: '23:59', modo: 'fixo', metaPct: 90 },
  },
  { nome: 'Obra do anexo', posto: 'Armazém A', status: 'Inativo', horarios: ['21:00'], pontos: ['Tapume', 'Grua'] },
  { nome: 'Ronda nova', posto: 'Armazém A', pontos: ['Recepção', 'Almoxarifado'] },
  {
    nome: 'Evento de verão',
    posto: 'Portaria Principal',
    horarios: ['20:30'],
    pontos: ['Palco', 'Bilheteria'],
    apagada: true,
  },
]

const iso = (ms: number): string => new Date(ms).toISOString()

/** A uns cem metros do outro, em volta do posto: até quatro não se tapam no mapa. */
const lugarDoPonto = ({ lat, lng }: { lat: number; lng: number }, i: number) => ({
  lat: lat + Math.sin(i * 1.7) * 0.0009,
  lng: lng + Math.cos(i * 1.7) * 0.0009,
})

/**
 * The spreads below set the precedence: defaults first, then the plan, then what comes from the
 * post and the guards.
 */
function rondaDoPlano(plano: Plano, ordem: number, posto: Posto, guardas: GuardaDaRonda[]): Ronda {
  // Takes out the fields that exist just in the plan, so that they do not end up in the stored
  // document.
  const { pontos, janela, apagada: _, emCurso: __, posto: ___, ...resto } = plano
  const id = `ronda-${ordem + 1}`
  // The point's own fields are spread last and can replace the defaults, such as the 30 m radius.
  // The `!` on `geo` rests on `gerar`, which drops posts without a position.
  const checkpoints = pontos.map((ponto, i) => ({
    id: `${id}-p${i + 1}`,
    nome: '',
    ...lugarDoPonto(posto.geo!, i),
    raioM: 30,
    ordem: i + 1,
    ...(typeof ponto === 'string' ? { nome: ponto } : ponto),
  }))
  // Without named guards the round has a null `funcionarioId`, and `peloPonto` looks for someone
  // in the whole team of the post.
  const daRonda = {
    postoId: posto.id,
    clienteId: posto.clienteId,
    guardas,
    funcionarioId: guardas[0]?.funcionarioId ?? null,
    funcionarioNome: guardas[0]?.nome ?? null,
  }
  // The automatic start gets the first guard's name in place of the plan's blanks. A window covers
  // all the points of the round, and its empty hours are replaced by those of the plan.
  return {
    id,
    tipo: 'percurso',
    diasSemana: [],
    horarios: [],
    duracaoMin: 45,
    encerrarAutomatico: true,
    inicioManual: 'todos',
    status: 'Ativo',
    alertas: { antecipacaoMin: 10, atrasoMin: 15, aoIniciar: true, aoConcluir: true },
    ...resto,
    ...daRonda,
    visivelA: visivelA(daRonda),
    ...(resto.inicioAutomatico &&
      guardas[0] && {
        inicioAutomatico: {
          ...resto.inicioAutomatico,
          funcionarioId: guardas[0].funcionarioId,
          funcionarioNome: guardas[0].nome,
        },
      }),
    checkpoints,
    janelasBase: janela
      ? [
          {
            id: `${id}-j1`,
            inicio: '',
            fim: '',
            toleranciaMin: 10,
            ...janela,
            pontoIds: checkpoints.map(ponto => ponto.id),
          },
        ]
      : [],
    ...(janela && {
      alertasBase: {
        // Ninguém anda na demonstração: ligado, o alarme tocaria dez minutos depois de ela nascer, e de novo a cada dez.
        ativo: false,
        toleranciaMin: 10,
        repetirMin: 10,
        avisarVigilante: true,
        silencioJustificativaMin: 30,
        supervisores: [QUEM_ENTRA.operacoes.uid],
      },
      resumoDiarioCliente: false,
    }),
  }
}

/**
 * Moves the position by up to 0.00008 degrees each way, some 9 m in latitude, which keeps it well
 * inside the default radius of 30 m.
 */
const posicaoEm = ({ lat, lng }: PontoDeRonda, ms: number, sorteio: Sorteio): PosicaoDaRonda => ({
  lat: Number((lat + sorteio.inteiro(-8, 8) / 1e5).toFixed(6)),
  lng: Number((lng + sorteio.inteiro(-8, 8) / 1e5).toFixed(6)),
  em: iso(ms),
  precisaoM: sorteio.inteiro(5, 20),
})

/** Alguém que estava no posto, e quando de lá saiu. */
interface QuemEstava extends GuardaDaRonda {
  /**
   * Infinity when no exit was punched after the entry; those who use it must cap it.
   */
  saiuMs: number
}

/** De quem pode fazer a ronda, quem estava no posto nesse instante, e lá ficou mais tempo. */
type NoPosto = (ronda: Ronda, ms: number) => QuemEstava | undefined

/** Di-lo o relógio de ponto: entraram, ou voltaram do almoço, e ainda não saíram. */
function peloPonto(acervo: Acervo, equipeDe: (postoId: string) => readonly GuardaDaRonda[]): NoPosto {
  // Sorted once here, because the searches below count on each person's punches being in time
  // order.
  const batidasDe = porPessoa(acervo<Ponto>('pontos').sort((a, b) => (a.data < b.data ? -1 : 1)))
  return ({ postoId, guardas = [] }, ms) => {
    const em = iso(ms)
    const presentes = (guardas.length ? guardas : equipeDe(postoId ?? '')).flatMap(guarda => {
      const batidas = batidasDe.get(guarda.funcionarioId) ?? []
      // With no punch up to this instant the index is -1, `tipo` is undefined and the person is
      // left out below.
      const i = batidas.findLastIndex(({ data }) => data <= em)
      const { tipo, data = '' } = batidas[i] ?? {}
      if (tipo !== 'Entrada' && tipo !== 'Retorno Almoço') return []
      // A forgotten exit would leave someone at the post for days; an entry whose shift is no
      // longer running does not count.
      if (!turnoEmCurso(Date.parse(data), ms)) return []
      // Looks from the current punch onwards for a 'Saída'. Other kinds of punch do not end the
      // stay.
      const saida = batidas.slice(i).find(batida => batida.tipo === 'Saída')
      return { ...guarda, saiuMs: saida ? Date.parse(saida.data) : Number.POSITIVE_INFINITY }
    })
    // The one who leaves last comes first; with nobody present the result is undefined, and the
    // callers then create no execution.
    return presentes.sort((a, b) => b.saiuMs - a.saiuMs)[0]
  }
}

/**
 * `data` is the day the round belongs to, not always that of `inicio`: in a window from 19:00 to
 * 07:00, a shift taken over at 03:00 keeps the day before.
 */
interface Volta {
  ronda: Ronda
  data: Dia
  inicio: number
  guarda: GuardaDaRonda
}

/**
 * The fields shared by walks and shifts. The id takes the start to the minute, in UTC:
 * 2026-12-31T09:02 on `ronda-1` gives `ronda-1-202612310902`. The callers spread this first and
 * then replace what differs, such as `justificativa`.
 */
function comeco({ ronda, data, inicio, guarda }: Volta) {
  return {
    id: `${ronda.id}-${iso(inicio).slice(0, 16).replace(/\D/g, '')}`,
    rondaId: ronda.id,
    rondaNome: ronda.nome,
    clienteId: ronda.clienteId,
    postoId: ronda.postoId,
    visivelA: ronda.visivelA,
    funcionarioId: guarda.funcionarioId,
    funcionarioNome: guarda.nome,
    iniciadaPorUid: `conta-${ronda.postoId}`,
    autenticacao: 'facial' as const,
    confiancaFacial: 0.93,
    rubricaDataUrl: null,
    justificativa: null,
    data,
    iniciadaEm: iso(inicio),
    regra: carimbarRegra(ronda, iso(inicio)),
  }
}

/** Uma volta inteira, ou que parou antes do último ponto. */
function andar(volta: Volta, sorteio: Sorteio, inteira: boolean): ExecucaoRonda {
  const { inicio } = volta
  const { checkpoints } = volta.ronda
  // An incomplete walk misses just its last point.
  const feitos = inteira ? checkpoints : checkpoints.slice(0, -1)
  // Points are six minutes apart: a walk of three points begun at 09:00 passes at 09:06, 09:12 and
  // 09:18, and ends at 09:24.
  const passagens = feitos.map((ponto, i): PassagemRonda => {
    const { lat, lng, em } = posicaoEm(ponto, inicio + (i + 1) * 6 * MINUTO, sorteio)
    // A registered tag gives 'nfc'. A point that asks for 'nfc' but has no tag, like 'Gerador',
    // falls to 'qr' and is marked `semEtiqueta`, which later earns it a photo. With 'gps' or no
    // confirmation, `via` is left out.
    const via = ponto.confirmacao === 'gps' ? undefined : ponto.nfc ? 'nfc' : ponto.confirmacao && 'qr'
    return {
      checkpointId: ponto.id,
      nome: ponto.nome,
      em,
      lat,
      lng,
      distanciaM: sorteio.inteiro(2, 20),
      ...(via && { via }),
      ...(ponto.confirmacao === 'nfc' && !ponto.nfc && { semEtiqueta: true }),
      ...(ponto.nfc && { nfcFinal: ponto.nfc.replaceAll(':', '').slice(-4) }),
    }
  })
  const fim = inicio + (feitos.length + 1) * 6 * MINUTO
  // Three positions for each point, at 0, 2 and 4 minutes from its passage, so the last one falls
  // two minutes before the end.
  const trilha = feitos.flatMap((ponto, i) =>
    [0, 2, 4].map(minuto => posicaoEm(ponto, inicio + ((i + 1) * 6 + minuto) * MINUTO, sorteio)),
  )
  return {
    ...comeco(volta),
    finalizadaEm: iso(fim),
    passagens,
    trilha,
    ultimaPosicao: trilha.at(-1) ?? null,
    totalCheckpoints: checkpoints.length,
    status: inteira ? 'concluida' : 'incompleta',
    justificativa: inteira ? null : sorteio.um(MOTIVOS_INCOMPLETA),
  }
}

/** O turno de alguém num ponto base, com uma saída longa de vez em quando e, às vezes, o celular sem dar notícia. */
function ficar(volta: Volta, fim: number, sorteio: Sorteio): ExecucaoRonda {
  const { ronda, inicio, guarda } = volta
  // Infinity stands for "did not happen": the comparisons in the loop are then false for every
  // position.
  const saida = sorteio.chance(0.3) ? inicio + sorteio.inteiro(60, 240) * MINUTO : Number.POSITIVE_INFINITY
  const semRede = sorteio.chance(0.2) ? inicio + sorteio.inteiro(60, 240) * MINUTO : Number.POSITIVE_INFINITY
  const duracaoDaSaida = sorteio.inteiro(15, 90) * MINUTO
  const duracaoSemRede = sorteio.inteiro(10, 40) * MINUTO
  const trilha: PosicaoDaRonda[] = []
  // One position every five minutes, including the start: a full hour gives 13. The stretch
  // without network keeps its positions, and what tells it apart is the device event and the later
  // arrival time.
  for (let ms = inicio; ms <= fim; ms += 5 * MINUTO) {
    const ponto = ronda.checkpoints[0]!
    // While away, the latitude moves by 0.01 degrees, about 1.1 km, far outside the radius of the
    // point.
    const fora = ms >= saida && ms < saida + duracaoDaSaida
    trilha.push(posicaoEm(fora ? { ...ponto, lat: ponto.lat + 0.01 } : ponto, ms, sorteio))
  }
  const semInternet: EventoNoAparelho = { tipo: 'sem-internet', inicio: semRede, fim: semRede + duracaoSemRede }
  // The `isFinite` checks are needed because `iso` throws on Infinity; without them, a shift with
  // no absence or no network loss would break the generation.
  return {
    ...comeco(volta),
    finalizadaEm: iso(fim),
    passagens: [],
    trilha,
    ultimaPosicao: trilha.at(-1) ?? null,
    totalCheckpoints: 0,
    status: 'concluida',
    ...(Number.isFinite(saida) && {
      justificativasBase: [
        {
          em: iso(saida + 5 * MINUTO),
          texto: 'Apoio a outra viatura',
          por: guarda.nome,
        },
      ],
    }),
    ...(Number.isFinite(semRede) && {
      eventosAparelho: [semInternet],
      recebeuGuardadasEm: iso(semRede + duracaoSemRede + MINUTO),
    }),
  }
}

/** Suspende a noite que vai a meio: em curso, dez minutos depois de feitos os exemplos o celular já não dava notícia. */
function semQuemDependeDoCelular(ronda: Ronda, agora: number): Ronda {
  // Keeps the windows that are open at this instant and makes each one a pause of the same length.
  // It has to be done before the executions are created, because `turnosNaBase` asks
  // `estavaParada` about the round it receives.
  const aMeio = (ronda.janelasBase ?? []).flatMap(janela => ocorrenciaAberta(janela, agora) ?? [])
  return aMeio.length && ronda.status !== 'Inativo'
    ? { ...ronda, pausas: aMeio.map(({ deMs, ateMs }) => ({ de: iso(deMs), ate: iso(ateMs) })) }
    : ronda
}

/** Quem sai deixa a base a quem o rende; de quem chega atrasado, ela espera. */
function turnosNaBase(ronda: Ronda, data: Dia, noPosto: NoPosto, sorteio: Sorteio): ExecucaoRonda[] {
  // Reads the first window; the plans have at most one.
  const { deMs, ateMs } = limitesDaJanela(data, ronda.janelasBase![0]!)
  // Besides the suspended nights, about one in twenty goes by with nobody at the base.
  if (estavaParada(ronda, deMs) || sorteio.chance(0.05)) return []
  const feitas: ExecucaoRonda[] = []
  let inicio = deMs + sorteio.inteiro(5, 12) * MINUTO
  // Each turn moves at least ten minutes forward, so the loop ends. A guard who starts at 19:08
  // and leaves at 23:00 makes the next search fall at 23:10; with nobody there, it tries again ten
  // minutes later. The end of the window caps a guard with no recorded exit.
  while (inicio < ateMs) {
    const guarda = noPosto(ronda, inicio)
    const fim = guarda ? Math.min(guarda.saiuMs, ateMs) : inicio
    if (guarda) feitas.push(ficar({ ronda, data, inicio, guarda }, fim, sorteio))
    inicio = fim + 10 * MINUTO
  }
  return feitas
}

function execucoesDoDia(ronda: Ronda, data: Dia, hoje: Dia, noPosto: NoPosto): ExecucaoRonda[] {
  // A draw of its own for each round and day keeps one day's result independent of how many other
  // days are generated.
  const sorteio = criarSorteio(`${ronda.id} ${data}`)
  if (!rodaNaData(ronda, data)) return []
  if (ehPontoBase(ronda)) return turnosNaBase(ronda, data, noPosto, sorteio)
  return (ronda.horarios ?? []).flatMap(hora => {
    // As que se perderam ou ficaram a meio são de outros dias, e já têm o seu motivo.
    if (sorteio.chance(0.08) && data < hoje) return []
    // A round due at 12:00 usually starts between 11:55 and 12:08; one time in ten the upper limit
    // goes to 25 minutes, beyond the 15 that `atrasoMin` allows.
    const demora = sorteio.inteiro(-5, sorteio.chance(0.1) ? 25 : 8)
    // The draw comes before the test of the day, so today consumes the same number of values as a
    // past day.
    const inteira = !sorteio.chance(0.1) || data === hoje
    const inicio = instanteDaHora(data, hora) + demora * MINUTO
    // If nobody was at the post, there is no execution, and the missing volta can then get a
    // reason in `justificar`.
    const guarda = noPosto(ronda, inicio)
    return guarda ? andar({ ronda, data, inicio, guarda }, sorteio, inteira) : []
  })
}

/** O que ainda não aconteceu não se conta, e a que vai a meio está em andamento. */
const ateAgora =
  (agora: number) =>
  (execucao: ExecucaoRonda): ExecucaoRonda[] => {
    // Both sides come from `toISOString`, so comparing them as text follows the order of time.
    const limite = iso(agora)
    if (execucao.iniciadaEm > limite) return []
    if (!execucao.finalizadaEm || execucao.finalizadaEm <= limite) return [execucao]
    const jaFoi = ({ em }: { em: string }) => em <= limite
    const trilha = execucao.trilha.filter(jaFoi)
    // A round of three points begun at 09:00 and seen at 09:13 keeps two passages and loses its
    // end and its reason. The position shown becomes the last one that has already happened.
    return [
      {
        ...execucao,
        status: 'em_andamento',
        finalizadaEm: null,
        justificativa: null,
        trilha,
        ultimaPosicao: trilha.at(-1) ?? null,
        passagens: execucao.passagens.filter(jaFoi),
      },
    ]
  }

/** O último quarto de hora que já passou: nem acabou de começar, nem teve tempo de acabar. */
const comecoDaQueVaiAMeio = (agora: number): number => Math.floor((agora - 5 * MINUTO) / (15 * MINUTO)) * 15 * MINUTO

/** Uma ou outra ninguém explicou; das recentes, há quem saiu por emergência e ainda não disse o motivo. */
function justificar(
  ronda: Ronda,
  execucoes: readonly ExecucaoRonda[],
  dia: Dia,
  recente: boolean,
  noPosto: NoPosto,
): JustificativaRonda[] {
  // The day is judged from two days later, so that its voltas are no longer waiting to happen.
  return statusDasVoltas(ronda, execucoes, dia, instanteDaHora(somarDias(dia, 2), ''))
    .filter(({ status }) => status === 'perdida' || status === 'incompleta')
    .flatMap(({ hora, status, execId }) => {
      const sorteio = criarSorteio(`${ronda.id} ${dia} ${hora}`)
      // 0 leaves the volta unexplained, 1 becomes a pending emergency if the day is recent, and 2
      // has the coordination sign even when a guard was there.
      const como = sorteio.inteiro(0, 5)
      if (como === 0) return []
      const emergencia = recente && como === 1
      const tipo = tipoDaJustificativa(status)
      // The reason is written an hour after the set time, so it is signed by whoever is at the
      // post by then; with nobody there, the coordination signs.
      const em = instanteDaHora(dia, hora) + 60 * MINUTO
      const guarda = noPosto(ronda, em)
      return {
        id: chaveDaJustificativa(ronda.id, dia, hora),
        rondaId: ronda.id,
        rondaNome: ronda.nome,
        clienteId: ronda.clienteId,
        postoId: ronda.postoId,
        visivelA: ronda.visivelA,
        data: dia,
        hora,
        tipo,
        execId: execId ?? null,
        motivo: emergencia
          ? 'EMERGÊNCIA — justifico depois'
          : sorteio.um(tipo === 'nao_iniciada' ? MOTIVOS_NAO_INICIADA : MOTIVOS_INCOMPLETA),
        detalhe: null,
        porUid: `conta-${ronda.postoId}`,
        pendente: emergencia,
        porNome: guarda && como !== 2 ? guarda.nome : `${QUEM_ENTRA.operacoes.nome} (coordenação)`,
        em: iso(em),
      }
    })
}

/** As fotos obrigatórias da última semana; a execução passa a citá-las. */
function fotografar(ronda: Ronda, execucao: ExecucaoRonda): { execucao: ExecucaoRonda; fotos: FotoRonda[] } {
  // Photos come from the points that require them and from the passages marked `semEtiqueta`.
  const pedem = new Set(ronda.checkpoints.filter(ponto => ponto.fotoObrigatoria).map(({ id }) => id))
  const fotos = execucao.passagens
    .filter(({ checkpointId, semEtiqueta }) => pedem.has(checkpointId) || semEtiqueta)
    .map(({ checkpointId, nome, em, lat, lng }): FotoRonda => {
      // Joins execution and point, which ties the photo to one passage and also chooses the
      // example image.
      const id = `${execucao.id}-${checkpointId}`
      return {
        id,
        rondaId: ronda.id,
        execucaoId: execucao.id,
        clienteId: ronda.clienteId,
        postoId: ronda.postoId,
        visivelA: ronda.visivelA,
        checkpointId,
        pontoNome: nome,
        data: execucao.data,
        em,
        lat,
        lng,
        precisaoM: 9,
        guardaNome: execucao.funcionarioNome,
        porUid: execucao.iniciadaPorUid,
        foto: `data:image/png;base64,${Buffer.from(fotoDeExemplo(id)).toString('base64')}`,
      }
    })
  const passagens = execucao.passagens.map(passagem => {
    const foto = fotos.find(({ checkpointId }) => checkpointId === passagem.checkpointId)
    return foto ? { ...passagem, fotoId: foto.id } : passagem
  })
  // Returns a copy and leaves the execution received as it was, so it is this copy that has to be
  // stored for the passages to cite their photos.
  return { execucao: { ...execucao, passagens }, fotos }
}

/**
 * Used in turn by the order of the findings: the first, third and fifth share one text, the second
 * and fourth the other.
 */
const ACHADOS = [
  { categoria: 'Iluminação apagada', descricao: 'Refletor do muro dos fundos apagado.' },
  { categoria: 'Porta ou portão aberto', descricao: 'Portão de serviço encontrado aberto e fechado na hora.' },
]

/**
 * Places the finding at the first passage, so the execution must have at least one; `gerar`
 * filters out those that have none.
 */
function alteracaoNa(execucao: ExecucaoRonda, qual: number): AlteracaoDaRonda {
  const { id, rondaId, rondaNome, clienteId, postoId, visivelA: quemVe, data, passagens, funcionarioNome } = execucao
  const { em, lat, lng, nome, distanciaM } = passagens[0]!
  return {
    id: `${id}-alteracao`,
    rondaId,
    rondaNome,
    execucaoId: id,
    clienteId,
    postoId,
    visivelA: quemVe,
    data,
    em,
    ...ACHADOS[qual % ACHADOS.length]!,
    fotos: [],
    lat,
    lng,
    precisaoM: 12,
    pontoNome: nome,
    pontoDistanciaM: distanciaM,
    guardaNome: funcionarioNome,
    porUid: execucao.iniciadaPorUid,
    porNome: funcionarioNome,
  }
}

/** O que os gatilhos guardariam: quem pode começar uma ronda em cada posto. */
function equipesDosPostos(documentos: readonly DocumentoDeExemplo[], acervo: Acervo): DocumentoDeExemplo[] {
  // Works from the documents already generated, so a deleted round is absent by itself; inactive
  // ones are removed here.
  const rondas = documentos
    .filter(({ colecao, dados }) => colecao === 'rondas' && dados.status !== 'Inativo')
    .map(({ id, dados }) => ({ ...dados, id }) as unknown as Ronda)
  const lotacoes = agruparPor(acervo<Lotacao>('escalas').filter(lotacaoEmVigor), ({ postoId }) => postoId)
  // Keeps active faces that have a non-empty descriptor.
  const rostos = new Map(
    acervo<BiometriaFacial>('biometria').flatMap(({ funcionarioId, ativo, descriptor }) =>
      ativo && descriptor?.length ? [[funcionarioId, descriptor] as const] : [],
    ),
  )
  // The posts come from the rounds: one that has people but no active round gets no team document.
  return [...agruparPor(rondas, ({ postoId }) => postoId ?? '')].map(([id, doPosto]) =>
    documento('rondas_equipe', {
      id,
      postoId: id,
      pessoas: comOsRostos(equipeDoPosto({ lotacoes: lotacoes.get(id) ?? [], rondas: doPosto }), rostos),
    }),
  )
}

/** O que o servidor apura de manhã: a última noite que já teve a sua. */
function resumosDasNoites(
  documentos: readonly DocumentoDeExemplo[],
  dias: readonly Dia[],
  agora: number,
): DocumentoDeExemplo[] {
  const apuradaEm = (dia: Dia) => instanteDaHora(somarDias(dia, 1), '06:10')
  // A night is settled at 06:10 of the next day. On the 4th at 08:00 the night of the 3rd is
  // chosen; at 05:00 it is not ready yet and the 2nd is taken. If none is ready, there are no
  // summaries.
  const dia = dias.find(noite => apuradaEm(noite) <= agora)
  if (!dia) return []
  const de = <T>(qual: string) =>
    documentos.filter(({ colecao }) => colecao === qual).map(({ id, dados }) => ({ ...dados, id }) as T)
  // Filters by the day the window began, so shifts that started after midnight count for the right
  // night.
  const execucoes = de<ExecucaoRonda>('rondas_execucoes').filter(({ data }) => data === dia)
  // A summary is for a client, so base rounds without one are left out; the `!` below rests on
  // this.
  const rondas = de<Ronda>('rondas').filter(ronda => ehPontoBase(ronda) && ronda.clienteId)
  return [...agruparPor(rondas, ({ clienteId }) => clienteId!)].flatMap(([clienteId, doCliente]) =>
    resumirNoite(
      clienteId,
      dia,
      doCliente.flatMap(ronda =>
        contarNoite(
          ronda,
          execucoes.filter(({ rondaId }) => rondaId === ronda.id),
          dia,
          apuradaEm(dia),
        ),
      ),
    ).map(resumo => documento('rondas_resumos', resumo)),
  )
}

function gerar(hoje: Dia, acervo: Acervo): DocumentoDeExemplo[] {
  const equipes = agruparPor(
    acervo<Lotacao>('escalas').filter(({ status, funcionarioNome }) => status === 'Ativo' && funcionarioNome),
    ({ postoId }) => postoId,
  )
  // Also serves `peloPonto`, as the people to consider when a round names no guards.
  const equipeDe = (postoId: string) =>
    (equipes.get(postoId) ?? []).map(({ funcionarioId, funcionarioNome }) => ({
      funcionarioId,
      nome: funcionarioNome ?? '',
    }))
  const noPosto = peloPonto(acervo, equipeDe)
  const entra = ({ funcionarioId }: GuardaDaRonda) => funcionarioId === QUEM_ENTRA.colaborador.funcionarioId
  // Posts without a position are dropped because the points of a round are placed around it.
  const postos = acervo<Posto>('postos').filter(({ geo }) => geo)
  // Os exemplos de um dia que já passou são os da noite dele.
  const agora = Math.min(Date.now(), fimDoDiaNoFuso(hoje)!)
  // Five minutes are taken off before rounding down: at 10:07 it gives 10:00, at 10:04 it gives
  // 09:45. The round thus began between 5 and 20 minutes ago, and its four points take 30, so it
  // is still going.
  const comecou = comecoDaQueVaiAMeio(agora)
  // O ponto de exemplo começa no mês passado: antes dele, ninguém sabe quem estava no posto.
  const desde = `${mesAnterior(hoje.slice(0, 7))}-01`
  // From yesterday backwards, without today: for 2027-01-04 there are 34 days, from 2027-01-03 to
  // 2026-12-01. The steps below rely on this newest-first order.
  const dias = Array.from({ length: diasEntre(desde, hoje)! }, (_, i) => somarDias(hoje, -i - 1))
  // Uma noite de antes da ronda existir ninguém cobra.
  const criadoEm = iso(instanteDaHora(somarDias(desde, -1), '09:00'))

  const documentos = PLANOS.flatMap((plano, i) => {
    // A plan without a post goes to one where the collaborator who signs in works.
    const posto = postos.find(({ id, nome }) => (plano.posto ? nome === plano.posto : equipeDe(id).some(entra)))
    // A plan whose post does not exist is skipped, and the others keep their ids because these
    // follow the position in the list.
    if (!posto) return []
    // Puts the collaborator who signs in first, so that the cut to two guards keeps them, along
    // with one colleague.
    const guardas = plano.posto ? [] : equipeDe(posto.id).toSorted((a, b) => Number(entra(b)) - Number(entra(a)))
    const programada = rondaDoPlano(plano, i, posto, guardas.slice(0, 2))
    // The round in progress takes its hour from the start just calculated, so its past days are at
    // that same hour.
    const ronda = plano.emCurso
      ? { ...programada, horarios: [horaDoInstante(comecou)] }
      : semQuemDependeDoCelular(programada, agora)
    const noites = plano.status === 'Inativo' ? dias : [hoje, ...dias]
    // For the round in progress, the program stops on the day before; its current volta is added
    // separately below, and would otherwise appear twice.
    const doPrograma = noites
      .filter(dia => !plano.emCurso || dia < diaNoFuso(comecou))
      .flatMap(dia => execucoesDoDia(ronda, dia, hoje, noPosto))
    const guarda = plano.emCurso && noPosto(ronda, comecou)
    const aMeio = guarda
      ? [andar({ ronda, data: diaNoFuso(comecou), inicio: comecou, guarda }, criarSorteio(`${ronda.id} a meio`), true)]
      : []
    // Cuts everything at the present instant before photos, reasons and findings are derived, so
    // none of them comes from something that has not happened.
    const feitas = [...aMeio, ...doPrograma].flatMap(ateAgora(agora))
    // Today and the six days before it.
    const recentes = new Set([hoje, ...dias.slice(0, 6)])
    const comFotos = feitas.map(execucao =>
      recentes.has(execucao.data) ? fotografar(ronda, execucao) : { execucao, fotos: [] },
    )
    // Today is not in `dias`, so its voltas get no reason yet. The three latest days count as
    // recent and may have a pending emergency.
    const motivos = dias.flatMap((dia, atras) => justificar(ronda, feitas, dia, atras < 3, noPosto))
    // Takes positions 5, 22, 39 and so on. Shifts at a base have no passages, so they are counted
    // in the positions but get no finding.
    const alteracoes = feitas.filter(({ passagens }, vez) => passagens.length && vez % 17 === 5).map(alteracaoNa)
    const daVolta = agruparPor(alteracoes, ({ execucaoId }) => execucaoId)
    // The execution carries a short copy of its findings; the full ones are documents of their
    // own.
    const contadas = (volta: string) => daVolta.get(volta)?.map(({ id, em, data }) => ({ id, em, data }))
    // A deleted round loses just its own document, while its executions, reasons and findings
    // remain.
    return [
      ...(plano.apagada ? [] : [documento('rondas', { ...ronda, criadoEm })]),
      ...comFotos.flatMap(({ execucao, fotos }) => [
        documento('rondas_execucoes', { ...execucao, alteracoes: contadas(execucao.id) ?? [] }),
        ...fotos.map(foto => documento('rondas_fotos', foto)),
      ]),
      ...motivos.map(motivo => documento('rondas_justificativas', motivo)),
      ...alteracoes.map(alteracao => documento('rondas_alteracoes', alteracao)),
    ]
  })
  // Teams and summaries read the documents above, so they come after all the plans. Two nights are
  // enough, since the search takes the latest one already settled.
  return [
    ...documentos,
    ...equipesDosPostos(documentos, acervo),
    ...resumosDasNoites(documentos, dias.slice(0, 2), agora),
  ]
}

/**
 * `gerar` reads lotações, posts, punches and faces from the acervo, so the parts listed must be
 * generated before it.
 */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro', 'escalas', 'escalas/postos', 'ponto', 'ponto/rosto'],
  gerar,
}

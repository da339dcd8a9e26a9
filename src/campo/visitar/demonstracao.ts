/*
 * Builds sample history for a demonstration: a checklist template, one route per plan and, for up
 * to sixty days back, the executions of those routes with their checklists, actions and photos.
 * gerar picks the days and an ending for each, and fazerRota simulates the execution from it,
 * calling visitar at the stops reached, which in turn calls checklistNoPosto. They share a Cena:
 * photos and checklist documents are pushed into its lists along the way, so the execution must be
 * built before its photos are attached. Random choices come from a sorteio made from the
 * execution's id.
 */
import type { Cliente, Funcionario } from '@/cadastro/tipos'
import { type Dia, diaDaSemana, somarDias } from '@/data/calendario/dias'
import { diaNoFuso, instanteNoFuso } from '@/data/calendario/fuso'
import { fotoDeExemplo } from '@/data/demonstracao/foto'
import { aindaVaiSer } from '@/data/demonstracao/horaPassada'
import {
  type Acervo,
  type DocumentoDeExemplo,
  documento,
  type FotoDeExemplo,
  type ParteDaDemonstracao,
} from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { criarSorteio, type Sorteio } from '@/data/demonstracao/sorteio'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Posto } from '@/escalas/tipos'
import type { Vistoria } from '@/frota/tipos'
import type { ModeloChecklist } from '../checklists/checklistMotor'
import { acaoResolvida, preencher } from '../checklists/demonstracao'
import { formularioDoModelo, registroDoModelo } from '../checklists/modelos/formularioDoModelo'
import { MODELOS_PRONTOS } from '../checklists/modelos/modelosProntos'
import { acoesDaExecucao } from '../checklists/servidor/planoDeAcao'
import { resumoAutomaticoDaVisita } from './resumoDaVisita'
import {
  comNovoPedido,
  type ExecucaoVisita,
  iniciarOuRetomarVisita,
  montarVisitasDaRota,
  type ParadaDaRota,
  type PontoDaTrilha,
  pedirEncerramento,
  type RotaDeVisita,
  rotaNoDia,
  type VisitaAoPosto,
} from './visitaEstado'

/**
 * How far back the history goes. The template's creation and the start date of the weekly routes
 * use the same number, so the three move together.
 */
const DIAS = 60
const MINUTO = 60_000
const DIAS_POR_RESOLVER_MS = 2 * 24 * 60 * MINUTO
const OBRIGACOES = ['Foto da fachada / portaria', 'Vigilante presente e uniformizado', 'Livro de ocorrências em dia']
const RESPONSAVEIS = ['Cláudia Ferraz', 'Renato Lins', 'Sônia Prado', 'Wagner Teles']
const ACHADOS = [
  'Refletor do estacionamento queimado.',
  'Rádio da portaria sem bateria reserva.',
  'Cadeado do portão gasto.',
]

interface Plano {
  nome: string
  /** Depois de quem entra como supervisor, os colegas dele. */
  supervisor: number
  /**
   * Positions in the list of fenced posts that gerar builds, taken modulo its length: with 10
   * posts, 10, 11 and 12 become 0, 1 and 2.
   */
  postos: readonly number[]
  /**
   * Weekdays as diaDaSemana numbers them. Empty means a single route dated today; the first one is
   * also the only weekday kept in the older weeks.
   */
  dias: number[]
  hora: string
  minimo?: number
  semChecklist?: true
  enviar?: true
}

const PLANOS: readonly Plano[] = [
  { nome: 'Zona Sul', supervisor: 0, postos: [0, 1, 2], dias: [], hora: '08:00', minimo: 10 },
  { nome: 'Centro e Tijuca', supervisor: 0, postos: [3, 4, 5, 6], dias: [1, 3, 5], hora: '13:00', enviar: true },
  {
    nome: 'Ronda da noite',
    supervisor: 0,
    postos: [1, 5],
    dias: [0, 1, 2, 3, 4, 5, 6],
    hora: '22:00',
    semChecklist: true,
  },
  { nome: 'Barra', supervisor: 1, postos: [7, 8, 9], dias: [1, 2, 4], hora: '09:00', minimo: 15 },
  { nome: 'Zona Norte', supervisor: 2, postos: [10, 11, 12], dias: [0, 1, 2, 3, 4, 5, 6], hora: '07:30', enviar: true },
  { nome: 'Niterói', supervisor: 3, postos: [13, 14], dias: [2, 5], hora: '10:00' },
]

/** Como acabou cada uma: quase todas inteiras, e uma de cada das outras. */
type Fim = 'concluida' | 'justificada' | 'aguardando' | 'recusada' | 'sem-completar'

/**
 * The day and hour are read in the company's time zone and come back in milliseconds: '2026-03-05'
 * with '07:30' asks for instanteNoFuso(2026, 3, 5, 7, 30), the month counted from 1.
 */
const naHora = (dia: Dia, hora: string): number => {
  const [ano, mes, doMes] = dia.split('-').map(Number) as [number, number, number]
  const [h, min] = hora.split(':').map(Number) as [number, number]
  return +instanteNoFuso(ano, mes, doMes, h, min)
}
const iso = (ms: number): string => new Date(ms).toISOString()

/**
 * What one execution needs while it is being made. fotos starts empty for each execution, while
 * documentos is the very list gerar returns, so a push here already reaches the result.
 */
interface Cena {
  ambiente: string
  execId: string
  rota: RotaDeVisita
  modelo: ModeloChecklist
  postos: ReadonlyMap<string, Posto>
  clientes: ReadonlyMap<string, Cliente>
  sorteio: Sorteio
  /** O que nasce com a rota: as fotos dela e os checklists. */
  fotos: FotoDeExemplo[]
  documentos: DocumentoDeExemplo[]
}

/**
 * Registers the picture and hands back its path, so a path written in a visit has its file beside
 * it. The path depends only on execution, post and step: using the same step twice at one stop
 * would repeat it.
 */
function foto({ ambiente, execId, fotos }: Cena, postoId: string, passo: string): string {
  const caminho = `orgs/${ambiente}/visitas/${execId}/${postoId}-${passo}-1.jpg`
  fotos.push({ caminho, bytes: fotoDeExemplo(caminho) })
  return caminho
}

/**
 * Adds the filled checklist and its actions to the documents, and returns only the summary that
 * the visit keeps. The post is found because cena.postos comes from the same list as the stops.
 */
function checklistNoPosto(cena: Cena, { postoId }: ParadaDaRota, quando: number) {
  const { modelo, execId, rota, ambiente, postos, clientes, documentos } = cena
  const posto = postos.get(postoId)!
  const quem = { uid: `conta-${rota.supervisorId}`, nome: rota.supervisorNome }
  const lugar = { posto, cliente: clientes.get(posto.clienteId), quem }
  // The id is changed per stop for the filling, and that is why checklistId is put back to the
  // real template below. The fixed day and hour give way there too, to values derived from quando.
  const { execucao: feita, fotos } = preencher(
    { ...modelo, id: `${execId}-${postoId}` },
    lugar,
    '2026-01-01',
    '00:00',
    ambiente,
  )
  const em = iso(quando)
  const execucao = {
    ...feita,
    checklistId: modelo.id,
    em,
    inicioEm: iso(quando - 6 * MINUTO),
    data: diaNoFuso(em),
    visitaExecId: execId,
    visitaPostoId: postoId,
  }
  documentos.push({ ...documento('checklists_execucoes', execucao), arquivo: fotos })
  const { pct, naoConformes, reprovado } = execucao.nota
  // Actions from a checklist more than two days old go in as resolved; newer ones stay open, so
  // there is still something to deal with.
  for (const acao of acoesDaExecucao(execucao, { em, porNome: quem.nome }))
    documentos.push(
      documento('checklists_acoes', quando < Date.now() - DIAS_POR_RESOLVER_MS ? acaoResolvida(acao) : acao),
    )
  // Names of the answers not marked ok, cut to ten to keep the visit's summary short.
  const pontos = execucao.respostas.filter(({ ok }) => !ok).map(({ nome }) => nome)
  return { execId: execucao.id, em, pct, naoConformes, reprovado, pontos: pontos.slice(0, 10) }
}

/** Uma visita de vinte e tantos minutos; pela metade, só com a primeira foto. */
function visitar(
  cena: Cena,
  vazia: VisitaAoPosto,
  parada: ParadaDaRota,
  chegada: number,
  inteira: boolean,
): VisitaAoPosto {
  const { sorteio } = cena
  const geo = { distM: sorteio.inteiro(4, 60), precisaoM: sorteio.inteiro(5, 18) }
  // The empty visit goes through the same function that opens a real one. It can return nothing,
  // but here the visit has not started yet.
  const comecada = iniciarOuRetomarVisita(vazia, iso(chegada), geo)!
  // A half visit does just the first obligation. Photos come one minute apart from minute 2: the
  // three obligations of a whole visit are done at minutes 2, 3 and 4.
  const feitas = inteira ? vazia.obrigacoes.length : 1
  const visita: VisitaAoPosto = {
    ...comecada,
    obrigacoes: vazia.obrigacoes.map((obrigacao, i) =>
      i < feitas
        ? { ...obrigacao, feitaEm: iso(chegada + (i + 2) * MINUTO), fotos: [foto(cena, parada.postoId, `o${i}`)] }
        : obrigacao,
    ),
  }
  const saida = { distM: 240, precisaoM: 12 }
  // A half visit leaves at minute 6, with no checklist answers, occurrence, summary or signature.
  if (!inteira) return { ...visita, saidaEm: iso(chegada + 6 * MINUTO), saidaGeo: saida }
  // Routes without a checklist skip this. The spread keeps what the visit already knew of its
  // checklist and adds the result.
  if (visita.checklist)
    visita.checklist = { ...visita.checklist, ...checklistNoPosto(cena, parada, chegada + 12 * MINUTO) }
  // One draw decides both the observation and the occurrence answer, so a visit with a finding
  // never says 'nao'.
  const achou = sorteio.chance(0.2)
  const em = iso(chegada + 14 * MINUTO)
  if (achou)
    visita.observacoes = [{ texto: sorteio.um(ACHADOS), fotoUrl: null, fotos: [foto(cena, parada.postoId, 'oc')], em }]
  visita.ocorrencia = { resposta: achou ? 'sim' : 'nao', em }
  const assinaturaResponsavel = {
    nome: sorteio.um(RESPONSAVEIS),
    cargo: sorteio.um(['Síndica', 'Gerente', 'Encarregado']),
    dataUrl: foto(cena, parada.postoId, 'assinatura'),
    em: iso(chegada + 18 * MINUTO),
  }
  // Leaving from minute 20 on keeps the signature, at minute 18, inside the visit, and 32 at most
  // ends it well before the next arrival, 50 minutes after this one. A stay of 30 has its last
  // signal at 19; a stay of 24, at 23.
  const ficou = sorteio.inteiro(20, 32)
  // Alguns guardam o telefone antes de sair, e a saída só se percebe depois.
  const visto = ficou > 28 ? 19 : ficou - 1
  // The summary is written from visita as it stands now, so checklist, observations and occurrence
  // must be filled in before this point.
  return {
    ...visita,
    resumo: resumoAutomaticoDaVisita(visita, parada.postoNome),
    resumoEm: iso(chegada + 16 * MINUTO),
    assinaturaResponsavel,
    saidaEm: iso(chegada + ficou * MINUTO),
    saidaGeo: saida,
    ultimoSinalNoLocalEm: iso(chegada + visto * MINUTO),
  }
}

/** Em linha reta de um posto ao outro, com um ponto a cada cinco minutos. */
function trilhaDe(paradas: readonly ParadaDaRota[], inicio: number): PontoDaTrilha[] {
  // Each stop but the last takes ten points, or 50 minutes: steps 0 to 5 stay at the post and 6 to
  // 9 cover 1/5 to 4/5 of the way. The last has five, all at the post. Three stops give 25 points,
  // the final one at minute 120.
  return paradas.flatMap(({ lat, lng }, i) => {
    const seguinte = paradas[i + 1]
    return Array.from({ length: seguinte ? 10 : 5 }, (_, passo) => {
      const parte = seguinte && passo > 5 ? (passo - 5) / 5 : 0
      return {
        lat: lat + ((seguinte?.lat ?? lat) - lat) * parte,
        lng: lng + ((seguinte?.lng ?? lng) - lng) * parte,
        em: iso(inicio + (i * 50 + passo * 5) * MINUTO),
      }
    })
  })
}

/**
 * Fifty minutes a stop plus five: three stops take 155 minutes. The last arrival is then at minute
 * 105, which leaves room for the longest visit.
 */
const duracao = ({ paradas }: Pick<RotaDeVisita, 'paradas'>): number => (paradas.length * 50 + 5) * MINUTO

function fazerRota(cena: Cena, dia: Dia, hora: string, fim: Fim): ExecucaoVisita {
  const { execId, rota, sorteio } = cena
  const inicio = naHora(dia, hora)
  const { paradas } = rota
  // How many stops are visited in full. The one at this index is left half done and those after it
  // stay empty: of three stops, 'aguardando' does two and half of the third, 'recusada' one and
  // half of the second.
  const inteiras = fim === 'concluida' ? paradas.length : fim === 'recusada' ? 1 : paradas.length - 1
  // Visits and stops are paired by index, so montarVisitasDaRota has to keep the order of the
  // stops.
  const visitas = montarVisitasDaRota(rota).map((vazia, i) =>
    i > inteiras ? vazia : visitar(cena, vazia, paradas[i]!, inicio + (5 + i * 50) * MINUTO, i < inteiras),
  )
  // The trail goes as far as the half-done stop. When all were completed, the slice simply takes
  // the whole list.
  const trilha = trilhaDe(paradas.slice(0, inteiras + 1), inicio)
  // The execution as it was while still running; the endings below are made by laying their own
  // fields over this one.
  const feita: ExecucaoVisita = {
    id: execId,
    rotaId: rota.id,
    rotaNome: rota.nome,
    supervisorId: rota.supervisorId,
    supervisorNome: rota.supervisorNome,
    data: dia,
    iniciadaEm: iso(inicio),
    finalizadaEm: null,
    visitas,
    permanenciaMinMin: rota.permanenciaMinMin,
    trilha,
    ultimaPosicao: trilha.at(-1) ?? null,
    modoDeslocamento: sorteio.um(['carro', 'moto', 'pe']),
    veiculo: null,
    retiradaId: null,
    veiculoProprio: false,
    painelInicio: null,
    painelFim: null,
    status: 'em_andamento',
    clientesIds: rota.clientesIds,
    postosIds: rota.postosIds,
  }
  // The end of a completed route, and the moment of the request in the ones that were not
  // completed.
  const acabou = iso(inicio + duracao(rota))
  if (fim === 'concluida') return { ...feita, status: 'concluida', finalizadaEm: acabou }
  const comum = { pedidoEm: acabou, porNome: rota.supervisorNome, motivo: null, justificativa: '' }
  // Here the request comes from the server and not from a person: no account, no reason and no
  // justification.
  if (fim === 'sem-completar')
    return { ...feita, ...comNovoPedido(feita, { ...comum, porUid: '', origem: 'servidor' }) }
  const pedido = pedirEncerramento(feita, {
    motivo: 'Posto fechado ou sem acesso',
    justificativa: 'Cheguei e o posto estava sem ninguém para me receber.',
    porUid: `conta-${rota.supervisorId}`,
    porNome: rota.supervisorNome,
    agoraISO: acabou,
  })
  // A refused request stops the generation with its own message, instead of leaving a sample in an
  // impossible state.
  if (!pedido.ok) throw new Error(pedido.erro)
  const pedida = { ...feita, ...pedido.patch }
  if (fim === 'aguardando') return pedida
  // Only 'recusada' and 'justificada' get this far. Both are decided 40 minutes after the request;
  // a refusal puts the route back in progress with no end time, but keeps the request and the
  // reason.
  const recusada = fim === 'recusada'
  return {
    ...pedida,
    status: recusada ? 'em_andamento' : 'encerrada_justificada',
    finalizadaEm: recusada ? null : acabou,
    encerramento: {
      ...pedida.encerramento,
      decisao: recusada ? 'recusada' : 'aprovada',
      decididoEm: iso(Date.parse(acabou) + 40 * MINUTO),
      decididoPorUid: QUEM_ENTRA.operacoes.uid,
      decididoPorNome: QUEM_ENTRA.operacoes.nome,
      motivoRecusa: recusada ? 'O portão abre às 18h: volte ao posto que faltou.' : null,
    },
  }
}

/** Ontem há uma de cada situação por resolver; antes, uma em dez foi encerrada com justificativa. */
function fimDe({ nome }: Plano, atras: number, sorteio: Sorteio): Fim | null {
  if (nome === 'Ronda da noite') return atras <= 12 ? 'concluida' : null
  // One, two and three days ago give 'recusada', 'aguardando' and 'sem-completar', in that order.
  // atras must be at least 1 here; gerar settles today without calling this.
  if (nome === 'Zona Norte' && atras <= 3) return (['recusada', 'aguardando', 'sem-completar'] as const)[atras - 1]!
  return sorteio.chance(0.1) ? 'justificada' : 'concluida'
}

/** A rota em que se usou um carro da frota leva o vínculo: os km dela aparecem no uso. */
function comOCarro(execucao: ExecucaoVisita, retiradas: readonly Vistoria[]): ExecucaoVisita {
  // The dates are compared as ISO text: a start at 2026-03-04T16:00:00.000Z accepts a pick-up at
  // 10:50 of that same date, but not one from the 3rd or one made at 17:00.
  const daquele = retiradas.find(
    ({ em }) => em <= execucao.iniciadaEm && em.slice(0, 10) === execucao.iniciadaEm.slice(0, 10),
  )
  // With no pick-up that day the execution keeps the means of transport that was drawn.
  if (!daquele) return execucao
  const { id: retiradaId, veiculoId, placa, modelo, km, em } = daquele
  return {
    ...execucao,
    modoDeslocamento: 'carro',
    veiculo: { veiculoId, placa, modelo, retiradaId, kmSaida: km, ligadoEm: em },
    retiradaId,
  }
}

function gerar(hoje: Dia, acervo: Acervo, ambiente: string): DocumentoDeExemplo[] {
  const clientes = mapaPorId(acervo<Cliente>('clientes'))
  // Um de cada cliente: os postos do mesmo condomínio dividem a cerca.
  const porCliente = agruparPor(
    acervo<Posto>('postos').filter(({ geo }) => geo),
    ({ clienteId }) => clienteId,
  )
  // Posts without a fence were left out above. The order is that in which the clients first
  // appear, and the positions in PLANOS count on it.
  const comCerca = [...porCliente.values()].flatMap(([primeiro]) => primeiro ?? [])
  const supervisores = acervo<Funcionario>('funcionarios').filter(({ cargo }) => cargo === 'Supervisor')
  const { funcionarioId, uid } = QUEM_ENTRA.supervisor
  // Whoever enters as supervisor goes first, to match supervisor 0 in the plans; the sort is
  // stable, so the colleagues keep their order. The plans go up to 3, so four supervisors are
  // needed.
  supervisores.sort((a, b) => Number(b.id === funcionarioId) - Number(a.id === funcionarioId))
  const retiradas = acervo<Vistoria>('vistorias').filter(
    ({ tipo, motoristaUid }) => tipo === 'Retirada' && motoristaUid === uid,
  )
  const pronto = MODELOS_PRONTOS.find(({ id }) => id === 'supervisao-posto')!
  const form = { ...formularioDoModelo({ ...pronto, modeloProntoId: pronto.id }), paraVisita: true }
  const modelo: ModeloChecklist = {
    id: 'checklist-supervisao',
    ...registroDoModelo(form, { funcionarioNome: null, clienteNome: null, postoNome: null }),
    criadoPorUid: QUEM_ENTRA.operacoes.uid,
    criadoPorNome: QUEM_ENTRA.operacoes.nome,
    criadoEm: iso(naHora(somarDias(hoje, -DIAS), '08:00')),
  }
  const documentos: DocumentoDeExemplo[] = [documento('checklists', modelo)]

  // The ids of routes and executions come from the plan's position, so reordering PLANOS changes
  // them.
  for (const [i, plano] of PLANOS.entries()) {
    const { id: supervisorId, nome: supervisorNome } = supervisores[plano.supervisor]!
    const paradas = plano.postos.map((qual, ordem): ParadaDaRota => {
      const { id: postoId, nome: postoNome, clienteId, geo } = comCerca[qual % comCerca.length]!
      const { lat, lng, raioM } = geo!
      return {
        postoId,
        postoNome,
        clienteId,
        clienteNome: clientes.get(clienteId)?.nome ?? null,
        lat,
        lng,
        raioM,
        ordem: ordem + 1,
      }
    })
    // A weekly route starts at the beginning of the history, a single one today. Clients are
    // listed once even with several stops; posts follow the stops one for one.
    const rota: RotaDeVisita = {
      id: `rota-${i + 1}`,
      nome: plano.nome,
      supervisorId,
      supervisorNome,
      data: plano.dias.length ? somarDias(hoje, -DIAS) : hoje,
      diasSemana: plano.dias,
      horaInicio: plano.hora,
      permanenciaMinMin: plano.minimo ?? null,
      paradas,
      obrigacoes: OBRIGACOES,
      status: 'Ativa',
      enviarRelatorioAoConcluir: !!plano.enviar,
      checklistId: plano.semChecklist ? null : modelo.id,
      checklistNome: plano.semChecklist ? null : modelo.nome,
      clientesIds: [...new Set(paradas.map(({ clienteId }) => clienteId!))],
      postosIds: paradas.map(({ postoId }) => postoId),
    }
    documentos.push(documento('rotas_visitas', rota))
    // A de hoje de quem entra como supervisor espera por ele; a dos colegas já se fez, se deu tempo.
    const jaFezADeHoje = supervisorId !== funcionarioId && naHora(hoje, plano.hora) + duracao(rota) <= Date.now()
    for (let atras = DIAS; atras >= (jaFezADeHoje ? 0 : 1); atras--) {
      const dia = somarDias(hoje, -atras)
      const execId = `visita-${i + 1}-${dia}`
      const sorteio = criarSorteio(execId)
      // The ending is drawn only on days the route runs. Today's, when it is made at all, is
      // always complete.
      const fim = rotaNoDia(rota, dia) && (atras ? fimDe(plano, atras, sorteio) : 'concluida')
      // Nas semanas mais antigas bastam umas poucas.
      if (!fim || (atras > 20 && diaDaSemana(dia) !== plano.dias[0])) continue
      // A da noite passa da meia-noite.
      if (aindaVaiSer(naHora(dia, plano.hora) + duracao(rota))) continue
      const cena: Cena = {
        ambiente,
        execId,
        rota,
        modelo,
        postos: mapaPorId(comCerca),
        clientes,
        sorteio,
        fotos: [],
        documentos,
      }
      const execucao = fazerRota(cena, dia, plano.hora, fim)
      const minha = supervisorId === funcionarioId && fim === 'concluida'
      // The photo list is complete only now that fazerRota has run. The car link is tried just on
      // finished routes of the one who enters, since retiradas holds only that account's pick-ups.
      documentos.push({
        ...documento('visitas_execucoes', minha ? comOCarro(execucao, retiradas) : execucao),
        arquivo: cena.fotos,
      })
    }
  }
  return documentos
}

/**
 * gerar reads clients, employees, posts and vehicle inspections from the acervo, so the parts that
 * supply them come first.
 */
export const parte: ParteDaDemonstracao = { depoisDe: ['cadastro', 'escalas', 'escalas/postos', 'frota'], gerar }

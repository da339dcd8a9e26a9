/*
 * Turns what was recorded of a visit to a post into what a report shows, then sums up many routes
 * by post and by supervisor, and last reads how the sending to the client stands. The steps and
 * the timeline are built from the same VisitaAoPosto, with checklistFeito, visitaCompleta and the
 * other rules of visitaEstado deciding what counts as done. Nothing here reads the clock or stores
 * anything: the current moment and today's date come in as arguments, and the totals live in maps
 * local to the call.
 */
import { comoLista, comoMapa } from '@nuvem/comum/valores'
import { type Dia, diasEntre } from '@/data/calendario/dias'
import { paraMs } from '@/data/calendario/fuso'
import { somaDe } from '@/data/empresa/somaDe'
import { compararTexto, pluralizar } from '@/data/texto/basico'
import {
  assinaturaFeita,
  checklistFeito,
  duracaoEmTexto,
  type ExecucaoVisita,
  ehInstanteValido,
  foiRelampago,
  fotosDoItem,
  horaDaVisita,
  type IdaEVinda,
  minutosAteConcluir,
  momentoDaConclusao,
  obrigacoesPorFazer,
  saidaPercebida,
  tempoSabido,
  type VisitaAoPosto,
  visitaCompleta,
} from '../../visitar/visitaEstado'
import type { EnvioDoRelatorioDaVisita } from '../tipos'

export interface PassoDaVisita {
  id: 'checklist' | 'fotos' | 'ocorrencia' | 'resumo' | 'assinatura'
  titulo: string
  feito: boolean
  detalhe: string
}

export interface EventoDaVisita {
  /** Um instante ISO. */
  em: string
  texto: string
  tom: 'neutro' | 'atencao' | 'ok'
  detalhe?: string
}

const pontosDeAtencao = (quantos: number): string => `${pluralizar(quantos, 'ponto', 'pontos')} de atenção`

/** Um percentual que se possa ler; nulo quando o checklist não dá nota. */
const pctDe = ({ checklist }: VisitaAoPosto): number | null =>
  checklist?.execId && Number.isFinite(checklist.pct) ? checklist.pct! : null

/**
 * A nota of 0 still reads "0%", because the test is against null; 86.5 reads "87%". Without a
 * finite percentage the checklist is merely "feito".
 */
const notaEmTexto = (visita: VisitaAoPosto): string => {
  const pct = pctDe(visita)
  return pct === null ? 'feito' : `${Math.round(pct)}%`
}

/**
 * An answer outranks the count. With two observacoes and no answer it reads "2 registradas —
 * confirme"; once the answer is "sim" it becomes "sim · 2".
 */
function detalheDaOcorrencia({ ocorrencia, observacoes = [] }: VisitaAoPosto): string {
  const quantas = observacoes.length
  if (ocorrencia?.resposta === 'sim') return `sim · ${quantas}`
  if (ocorrencia) return 'não houve'
  return quantas ? `${pluralizar(quantas, 'registrada', 'registradas')} — confirme` : 'responda sim ou não'
}

/**
 * Checklist and photos enter the list when the post asks for them, so a visit has three to five
 * steps. Ocorrência, resumo and assinatura close the list in this order.
 */
export function passosDaVisitaNoPosto(visita: VisitaAoPosto): PassoDaVisita[] {
  const { checklist, obrigacoes = [], ocorrencia, resumo, assinaturaResponsavel } = visita
  const passos: PassoDaVisita[] = []
  if (checklist?.modeloId) {
    // A checklist without this count is shown as having no problems.
    const problemas = checklist.naoConformes ?? 0
    passos.push({
      id: 'checklist',
      titulo: 'Checklist',
      feito: checklistFeito(visita),
      detalhe: checklist.execId
        ? `${notaEmTexto(visita)} · ${problemas > 0 ? pontosDeAtencao(problemas) : 'tudo em ordem'}`
        : checklist.nome,
    })
  }
  if (obrigacoes.length) {
    // With five obligations and two still to do, the detail reads "3 de 5" and the step stays
    // open.
    const faltam = obrigacoesPorFazer(visita).length
    passos.push({
      id: 'fotos',
      titulo: 'Fotos obrigatórias',
      feito: !faltam,
      detalhe: `${obrigacoes.length - faltam} de ${obrigacoes.length}`,
    })
  }
  // A resumo made of spaces alone counts as not written.
  const escrito = !!resumo?.trim()
  // The detail below reads the name without checking it, so this may be true only when there is a
  // signature.
  const assinada = assinaturaFeita(visita)
  return [
    ...passos,
    { id: 'ocorrencia', titulo: 'Teve ocorrência?', feito: !!ocorrencia, detalhe: detalheDaOcorrencia(visita) },
    { id: 'resumo', titulo: 'Resumo', feito: escrito, detalhe: escrito ? 'escrito' : 'o que foi feito no posto' },
    {
      id: 'assinatura',
      titulo: 'Assinatura do responsável',
      feito: assinada,
      detalhe: assinada ? assinaturaResponsavel!.nome : 'quem recebeu a visita',
    },
  ]
}

/**
 * Os passos como os lê quem recebe o relatório. Uma visita fica completa sem a pergunta da ocorrência: a que ninguém respondeu não é um
 * passo que faltou, e a ocorrência que se registrou já a responde.
 */
export function passosNoRelatorio(visita: VisitaAoPosto): PassoDaVisita[] {
  // An incomplete visit keeps the unanswered question in view, since it can still be answered.
  if (visita.ocorrencia || !visitaCompleta(visita)) return passosDaVisitaNoPosto(visita)
  // Works on a copy, so the visit itself stays unanswered: two observacoes give "sim · 2" in the
  // report and change nothing in the record.
  return visita.observacoes?.length
    ? passosDaVisitaNoPosto({ ...visita, ocorrencia: { resposta: 'sim', em: '' } })
    : passosDaVisitaNoPosto(visita).filter(({ id }) => id !== 'ocorrencia')
}

/**
 * In characters. Longer text is cut at this length in the timeline, with no mark that it goes on.
 */
const MAIOR_OCORRENCIA = 140

/**
 * Gives a list so that flatMap can take no event, one for a passing by, or two for a real leaving
 * and returning.
 */
const daIdaEVinda = ({ passagem, saiuEm, voltouEm }: IdaEVinda): EventoDaVisita[] => {
  // Outro telefone da mesma pessoa, que não sabia que ela já tinha chegado.
  if (saiuEm === voltouEm) return []
  if (passagem)
    return [
      {
        em: saiuEm,
        texto: 'Passagem pelo local, sem iniciar a visita',
        tom: 'neutro',
        detalhe: 'o supervisor passou perto e seguiu; nada foi registrado',
      },
    ]
  return [
    { em: saiuEm, texto: 'Saiu do local com a visita em andamento', tom: 'atencao' },
    { em: voltouEm, texto: 'Voltou ao local e retomou a visita', tom: 'neutro' },
  ]
}

/** A distância só se diz com o erro do GPS ao lado. */
const provaDaChegada = ({ chegadaGeo }: VisitaAoPosto): string => {
  // Both numbers must be finite, or the text falls back to the fence. A distance of 12.4 with a
  // precision of 8.6 reads "a 12 m do ponto do posto (GPS ±9 m)".
  const { distM, precisaoM } = chegadaGeo ?? {}
  return Number.isFinite(distM) && Number.isFinite(precisaoM)
    ? `a ${Math.round(distM!)} m do ponto do posto (GPS ±${Math.round(precisaoM!)} m)`
    : 'dentro da cerca de GPS do posto'
}

/**
 * Call it only when saidaEm is set. The event is dated by saidaEm in both cases; what changes is
 * whether the detail states an exit or an interval in which it happened.
 */
function daSaida(visita: VisitaAoPosto): EventoDaVisita {
  const em = visita.saidaEm!
  const percebida = saidaPercebida(visita)
  if (!percebida)
    return { em, texto: 'Saída do local', tom: 'neutro', detalhe: 'registrada pelo GPS ao deixar a cerca do posto' }
  const { ultimoNoLocal, percebidaEm } = percebida
  return {
    em,
    texto: 'Saída do local percebida pelo aparelho',
    tom: 'atencao',
    detalhe: `o celular ficou sem mandar posição de ${horaDaVisita(ultimoNoLocal)} a ${horaDaVisita(percebidaEm)} — a saída aconteceu nesse intervalo`,
  }
}

/** O que houve no posto, do mais antigo ao mais novo. */
export function linhaDoTempoDaVisita(visita: VisitaAoPosto): EventoDaVisita[] {
  const { chegadaEm, checklist, ocorrencia, assinaturaResponsavel: assinatura } = visita
  // The cast to never silences the type checker, so the shape of each entry is not verified here.
  const eventos: EventoDaVisita[] = comoLista(visita.idasEVindas)
    .map(comoMapa)
    .flatMap(ida => daIdaEVinda(ida as never))
  // Takes events whose step may have no instant yet. The filter on the last line decides which of
  // them stay, so callers need not check.
  const juntar = (em: string | null | undefined, evento: Omit<EventoDaVisita, 'em'>) =>
    eventos.push({ em: em ?? '', ...evento })

  juntar(chegadaEm, {
    texto: 'Início da visita no local',
    tom: 'neutro',
    detalhe: `confirmado no aplicativo, ${provaDaChegada(visita)}`,
  })
  for (const obrigacao of visita.obrigacoes ?? []) {
    // With no photos the event carries just the name and drops the detail, which would otherwise
    // claim a photo taken on site.
    const fotos = fotosDoItem(obrigacao).length
    juntar(obrigacao.feitaEm, {
      texto: fotos ? `${obrigacao.nome} — ${pluralizar(fotos, 'foto', 'fotos')}` : obrigacao.nome,
      tom: 'ok',
      ...(fotos > 0 && { detalhe: 'foto tirada no local, com data e hora' }),
    })
  }
  if (checklist?.execId) {
    const problemas = checklist.naoConformes ?? 0
    juntar(checklist.em, {
      texto: `Checklist "${checklist.nome}": ${notaEmTexto(visita)}${problemas > 0 ? ` · ${pontosDeAtencao(problemas)}` : ''}`,
      tom: problemas > 0 ? 'atencao' : 'ok',
    })
  }
  for (const { em, texto } of visita.observacoes ?? [])
    juntar(em, { texto: `Ocorrência: ${texto.slice(0, MAIOR_OCORRENCIA)}`, tom: 'atencao' })
  // Only a "nao" gets its own event; a "sim" is told by the observacoes above.
  if (ocorrencia?.resposta === 'nao')
    juntar(ocorrencia.em, { texto: 'Sem ocorrência no posto (resposta do supervisor)', tom: 'ok' })
  if (assinatura)
    juntar(assinatura.em, {
      texto: `Assinatura do responsável no local: ${assinatura.nome}${assinatura.cargo ? ` (${assinatura.cargo})` : ''}`,
      tom: 'ok',
      detalhe: 'assinado no celular do supervisor',
    })
  // Compared with null so that a visit concluded in 0 minutes keeps its detail.
  const minutos = minutosAteConcluir(visita)
  juntar(momentoDaConclusao(visita), {
    texto: 'Visita concluída — todos os passos feitos',
    tom: 'ok',
    ...(minutos !== null && { detalhe: `${duracaoEmTexto(minutos)} desde o início` }),
  })
  if (visita.saidaEm) eventos.push(daSaida(visita))
  // The filter must come before the sort, which takes for granted that paraMs gives a number.
  // Events of the same instant keep the order in which they were added.
  return eventos.filter(({ em }) => ehInstanteValido(em)).sort((a, b) => paraMs(a.em)! - paraMs(b.em)!)
}

export function rotuloDaVisitaNoPosto(visita: VisitaAoPosto | null | undefined): string {
  if (!visita?.chegadaEm) return 'não visitado'
  // The conclusion is tested before the exit: a visit that was completed and then left reads
  // "concluída", not "saiu sem completar".
  const conclusao = momentoDaConclusao(visita)
  if (conclusao) return `concluída às ${horaDaVisita(conclusao)}`
  return visita.saidaEm ? 'saiu sem completar' : 'em andamento'
}

// Muitas rotas de uma vez

const media = (valores: readonly number[]): number | null =>
  valores.length ? Math.round(somaDe(valores, valor => valor) / valores.length) : null

export interface ResumoDoPosto {
  postoId: string
  postoNome: string
  clienteId: string | null
  /** O dia da última visita completa. */
  ultimaCompleta: Dia | null
  /**
   * Visits with a valid arrival, complete or not.
   */
  visitas: number
  completas: number
  /**
   * Averaged over the visits that have a nota, not over all of them; null when none has.
   */
  notaMedia: number | null
  ocorrencias: number
  minutosMedios: number | null
}

type DoResumo = Pick<ExecucaoVisita, 'visitas' | 'data'>

/** Primeiro os que mais precisam de uma visita. */
export function resumoPorPosto(
  postos: readonly { id: string; nome: string; clienteId?: string | null }[],
  execucoes: readonly DoResumo[],
): ResumoDoPosto[] {
  // Starts from the posts and not from the visits, so a post nobody went to still appears, with
  // zeros. If an id is repeated, the later entry replaces the earlier.
  const contas = new Map(
    postos.map(({ id, nome, clienteId }) => [
      id,
      {
        postoId: id,
        postoNome: nome,
        clienteId: clienteId || null,
        ultimaCompleta: null as Dia | null,
        visitas: 0,
        completas: 0,
        ocorrencias: 0,
        notas: [] as number[],
        minutos: [] as number[],
      },
    ]),
  )
  for (const { data, visitas } of execucoes)
    for (const visita of visitas) {
      const conta = contas.get(visita.postoId)
      // Leaves out posts that were not asked for and stops on a route that were never reached.
      if (!conta || !ehInstanteValido(visita.chegadaEm)) continue
      conta.visitas++
      conta.ocorrencias += visita.observacoes?.length ?? 0
      if (visitaCompleta(visita)) {
        conta.completas++
        // Keeps the latest day whatever the order of the routes. Days are compared as text, so
        // their text order must be their date order.
        if (!conta.ultimaCompleta || data > conta.ultimaCompleta) conta.ultimaCompleta = data
      }
      // Notas and times of incomplete visits enter the averages too.
      const pct = pctDe(visita)
      const tempo = tempoSabido(visita)
      if (pct !== null) conta.notas.push(pct)
      if (tempo) conta.minutos.push(tempo.minutos)
    }
  // The raw lists are swapped for their averages: notas 80 and 91 become 86. A post without a
  // complete visit sorts as empty text and comes first, then the oldest dates; ties go by name.
  return [...contas.values()]
    .map(({ notas, minutos, ...conta }) => ({ ...conta, notaMedia: media(notas), minutosMedios: media(minutos) }))
    .sort(
      (a, b) =>
        (a.ultimaCompleta ?? '').localeCompare(b.ultimaCompleta ?? '') || compararTexto(a.postoNome, b.postoNome),
    )
}

export interface ResumoDoSupervisor {
  supervisorId: string
  nome: string
  /** Visitados ou não. */
  postos: number
  completos: number
  notaMedia: number | null
  /** As visitas mais curtas do que o mínimo combinado. */
  relampagos: number
  minutosMedios: number | null
}

/** Primeiro quem completa mais do que lhe pedem. */
export function resumoPorSupervisor(
  execucoes: readonly Pick<ExecucaoVisita, 'visitas' | 'permanenciaMinMin' | 'supervisorId' | 'supervisorNome'>[],
): ResumoDoSupervisor[] {
  const contas = new Map<
    string,
    Pick<ResumoDoSupervisor, 'nome' | 'postos' | 'completos' | 'relampagos'> & { notas: number[]; minutos: number[] }
  >()
  for (const { supervisorId, supervisorNome, permanenciaMinMin, visitas } of execucoes) {
    // The name comes from the first route seen for this supervisor; later ones only add to the
    // counts.
    const conta = contas.get(supervisorId) ?? {
      nome: supervisorNome,
      postos: 0,
      completos: 0,
      relampagos: 0,
      notas: [],
      minutos: [],
    }
    contas.set(supervisorId, conta)
    for (const visita of visitas) {
      // Counts the stop even without an arrival, unlike resumoPorPosto, so stops not reached lower
      // the share completed.
      conta.postos++
      if (visitaCompleta(visita)) conta.completos++
      const pct = pctDe(visita)
      const tempo = tempoSabido(visita)
      if (pct !== null) conta.notas.push(pct)
      if (tempo) conta.minutos.push(tempo.minutos)
      // Measured against the minimum of its own route, which may differ from one route to the
      // next.
      if (foiRelampago(visita, permanenciaMinMin)) conta.relampagos++
    }
  }
  // Eight of ten (0.8) comes before fifteen of twenty (0.75). With no posts the divisor becomes 1,
  // since 0/0 would give NaN and upset the sort.
  const parte = ({ completos, postos }: ResumoDoSupervisor) => completos / (postos || 1)
  return [...contas]
    .map(([supervisorId, { notas, minutos, ...conta }]) => ({
      supervisorId,
      ...conta,
      notaMedia: media(notas),
      minutosMedios: media(minutos),
    }))
    .sort((a, b) => parte(b) - parte(a) || compararTexto(a.nome, b.nome))
}

/** "há 3 dias", a partir do dia de hoje. */
export function haQuantosDias(dia: Dia, hoje: Dia): string {
  const dias = diasEntre(dia, hoje)
  if (dias === null) return ''
  // A difference of zero or below reads "hoje".
  return dias > 0 ? `há ${pluralizar(dias, 'dia', 'dias')}` : 'hoje'
}

// O envio ao cliente

export interface SituacaoDoEnvio {
  situacao: 'nenhum' | 'enviado' | 'falhou' | 'enviando'
  /**
   * Filled in only when the situacao is "falhou".
   */
  erro: string
}

/**
 * How long a reservation by the automatic sending is taken as still under way.
 */
const ESPERA_DO_AUTOMATICO_MS = 10 * 60_000

export function situacaoDoEnvio(
  envio: Partial<EnvioDoRelatorioDaVisita> | null | undefined,
  agora: number,
): SituacaoDoEnvio {
  // A recorded result outranks the reservation, which is looked at only when ultimo says neither
  // true nor false.
  const { ultimo, auto } = envio ?? {}
  if (ultimo?.ok === true) return { situacao: 'enviado', erro: '' }
  if (ultimo?.ok === false) return { situacao: 'falhou', erro: ultimo.erro || 'o e-mail não saiu' }
  const reservadoEm = paraMs(auto?.reservadoEm)
  if (reservadoEm === null) return { situacao: 'nenhum', erro: '' }
  // Reserved at 09:00, it is "enviando" until just before 09:10; from 09:10 on it counts as failed
  // and the person is pointed to the button.
  return agora - reservadoEm < ESPERA_DO_AUTOMATICO_MS
    ? { situacao: 'enviando', erro: '' }
    : { situacao: 'falhou', erro: 'o envio automático não terminou — mande pelo botão' }
}

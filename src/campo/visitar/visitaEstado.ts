import { ehMapa } from '@nuvem/comum/valores'
import { type Dia, diaDaSemana, ehDiaIso } from '@/data/calendario/dias'
import { horaDoInstante, paraMs } from '@/data/calendario/fuso'
import { somaDe } from '@/data/empresa/somaDe'
import { formatarMinutosDoRastro } from '@/data/mapa/rastro'
import { emLista, pluralizar } from '@/data/texto/basico'
import type {
  ExecucaoVisita,
  FaltaDaVisita,
  IdaEVinda,
  ObrigacaoDaVisita,
  ObservacaoDaVisita,
  ParadaDaRota,
  PedidoDeEncerramento,
  ProvaDeLugar,
  RotaDeVisita,
  SituacaoDaExecucaoVisita,
  VisitaAoPosto,
} from './tipos'

export type * from './tipos'

export const LIMITE_DO_PDF_DA_VISITA = 15 * 1024 * 1024
const JUSTIFICATIVA_MINIMA_DA_ROTA = 12
/** Mais do que isto sem uma posição, e não se sabe onde o aparelho esteve. */
const FALHA_DE_SINAL_MS = 3 * 60_000

const MS_POR_MINUTO = 60_000
export const MAXIMO_DE_IDAS_E_VINDAS = 20

export const ROTULO_DA_SITUACAO_DA_VISITA: Readonly<Record<SituacaoDaExecucaoVisita, string>> = {
  em_andamento: 'Em andamento',
  aguardando_aprovacao: 'Aguardando aprovação',
  concluida: 'Concluída',
  encerrada_justificada: 'Encerrada com justificativa',
  recusada: 'Encerramento recusado',
  concluida_sem_completar: 'Concluída sem completar',
}

export const ehInstanteValido = (valor: unknown): valor is string => typeof valor === 'string' && paraMs(valor) !== null

export const horaDaVisita = (instante: unknown): string => horaDoInstante(instante) || '—'

/** "45 min", "1h05". */
export const duracaoEmTexto = formatarMinutosDoRastro

const temTexto = (valor: unknown): valor is string => typeof valor === 'string' && valor.trim() !== ''

/** Uma lista guardada pode faltar ou ter buracos: quem lê estes registros não cai por isso. */
export const osDe = <T>(lista: readonly T[] | null | undefined): T[] =>
  (Array.isArray(lista) ? lista.filter(ehMapa) : []) as T[]

const emOrdem = (paradas: readonly ParadaDaRota[] | null | undefined): ParadaDaRota[] =>
  osDe(paradas).sort((a, b) => a.ordem - b.ordem)

// A rota

type DiasDaRota = Pick<RotaDeVisita, 'data' | 'diasSemana'>

/** Com dias da semana, ela se repete a partir do dia em que foi marcada. */
export function rotaNoDia({ data, diasSemana }: DiasDaRota, dia: Dia): boolean {
  if (!Array.isArray(diasSemana) || !diasSemana.length) return data === dia
  return diasSemana.includes(diaDaSemana(dia)) && (!ehDiaIso(data) || dia >= data)
}

type PedidosDaRota = Pick<RotaDeVisita, 'paradas' | 'obrigacoes' | 'checklistId' | 'checklistNome'>

export function montarVisitasDaRota(rota: PedidosDaRota): VisitaAoPosto[] {
  const checklist = temTexto(rota.checklistId) && {
    modeloId: rota.checklistId.trim(),
    nome: rota.checklistNome?.trim() || 'Checklist da visita',
    execId: null,
  }
  return emOrdem(rota.paradas).map(({ postoId }) => ({
    postoId,
    chegadaEm: null,
    saidaEm: null,
    obrigacoes: (rota.obrigacoes ?? []).map(nome => ({ nome, feitaEm: null, fotoUrl: null, fotos: [] })),
    ...(checklist && { checklist: { ...checklist } }),
  }))
}

// O que falta num posto

type Talvez<T> = T | null | undefined

export const obrigacoesPorFazer = (visita: Talvez<VisitaAoPosto>): ObrigacaoDaVisita[] =>
  osDe(visita?.obrigacoes).filter(({ feitaEm }) => !ehInstanteValido(feitaEm))

export const checklistFeito = ({ checklist }: VisitaAoPosto): boolean => !checklist?.modeloId || !!checklist.execId

export const assinaturaFeita = ({ assinaturaResponsavel: assinatura }: VisitaAoPosto): boolean =>
  !!assinatura?.dataUrl && !!assinatura.nome

export function faltasDaVisita(visita: Talvez<VisitaAoPosto>): FaltaDaVisita[] {
  const naoVisitado: FaltaDaVisita = { tipo: 'chegada', rotulo: 'não visitado' }
  if (!visita) return [naoVisitado]
  const faltas: FaltaDaVisita[] = obrigacoesPorFazer(visita).map(({ nome }) => ({
    tipo: 'obrigacao',
    rotulo: nome || 'obrigação',
  }))
  if (!ehInstanteValido(visita.chegadaEm)) faltas.unshift(naoVisitado)
  if (!checklistFeito(visita))
    faltas.push({ tipo: 'checklist', rotulo: `checklist "${visita.checklist?.nome || 'da visita'}"` })
  if (!temTexto(visita.resumo)) faltas.push({ tipo: 'resumo', rotulo: 'resumo da visita' })
  if (!assinaturaFeita(visita)) faltas.push({ tipo: 'assinatura', rotulo: 'assinatura do responsável' })
  return faltas
}

/** "checklist, 2 fotos obrigatórias e resumo". */
export function textoDasFaltas(faltas: readonly FaltaDaVisita[]): string {
  const quantas = (tipo: FaltaDaVisita['tipo']) => faltas.filter(falta => falta.tipo === tipo).length
  if (quantas('chegada')) return 'posto não visitado'
  const fotos = quantas('obrigacao')
  return emLista(
    [
      quantas('checklist') > 0 && 'checklist',
      fotos > 0 && pluralizar(fotos, 'foto obrigatória', 'fotos obrigatórias'),
      quantas('resumo') > 0 && 'resumo',
      quantas('assinatura') > 0 && 'assinatura do responsável',
    ].filter(parte => parte !== false),
  )
}

export const visitaCompleta = (visita: Talvez<VisitaAoPosto>): boolean => !faltasDaVisita(visita).length

export const visitaIncompleta = (visita: Talvez<VisitaAoPosto>): boolean =>
  !!visita?.chegadaEm && !visitaCompleta(visita)

export const visitaEmCurso = (visita: Talvez<VisitaAoPosto>): boolean => !!visita?.chegadaEm && !visita.saidaEm

/** Sem posto nenhum, não há o que provar a um cliente. */
export function execucaoCompleta(execucao: Pick<ExecucaoVisita, 'visitas'>): boolean {
  const visitas = osDe(execucao.visitas)
  return visitas.length > 0 && visitas.every(visitaCompleta)
}

export const fotosDoItem = ({
  fotos,
  fotoUrl,
}: Pick<ObrigacaoDaVisita | ObservacaoDaVisita, 'fotos' | 'fotoUrl'>): string[] =>
  [...(Array.isArray(fotos) ? fotos : []), fotoUrl].filter(temTexto)

export const fotosFaltando = (visita: Talvez<VisitaAoPosto>): number => obrigacoesPorFazer(visita).length

/** Quem chama passa a execução inteira, se já acabou; durante o dia, só as visitas começadas. */
export function resumoDasPendencias({ visitas }: Pick<ExecucaoVisita, 'visitas'>) {
  const faltas = osDe(visitas).map(faltasDaVisita)
  const com = (tipo: FaltaDaVisita['tipo']) => faltas.filter(dela => dela.some(falta => falta.tipo === tipo)).length
  return {
    postosIncompletos: faltas.filter(dela => dela.length).length,
    naoVisitados: com('chegada'),
    obrigacoesPendentes: somaDe(faltas, dela => dela.filter(({ tipo }) => tipo === 'obrigacao').length),
    semResumo: com('resumo'),
    semAssinatura: com('assinatura'),
  }
}

/** Ao cliente só vai o relatório de uma visita inteira. */
export function podeEnviarRelatorio(visita: Talvez<VisitaAoPosto>): { pode: boolean; motivo: string } {
  const faltas = faltasDaVisita(visita)
  return { pode: !faltas.length, motivo: faltas.length ? `A visita não está completa: ${textoDasFaltas(faltas)}.` : '' }
}

// No posto

const emMetrosInteiros = ({ distM, precisaoM }: ProvaDeLugar): ProvaDeLugar => ({
  distM: Math.round(distM),
  precisaoM: Math.round(precisaoM),
})

const algoRegistrado = (visita: VisitaAoPosto): boolean =>
  osDe(visita.obrigacoes).some(({ feitaEm }) => ehInstanteValido(feitaEm)) ||
  !!visita.checklist?.execId ||
  osDe(visita.observacoes).length > 0 ||
  !!visita.ocorrencia ||
  temTexto(visita.resumo) ||
  assinaturaFeita(visita)

/** Quem só tinha passado por lá começa de novo; quem deixou algo feito continua, e o tempo fora se desconta. */
function retomarVisita(visita: VisitaAoPosto, agora: string, geo: ProvaDeLugar): VisitaAoPosto | null {
  const { chegadaEm, saidaEm } = visita
  if (!ehInstanteValido(chegadaEm) || !ehInstanteValido(saidaEm) || visitaCompleta(visita)) return null
  const passagem = !algoRegistrado(visita)
  const ida: IdaEVinda = {
    chegouEm: chegadaEm,
    saiuEm: saidaEm,
    voltouEm: agora,
    passagem,
    ...(saidaPercebida(visita) && { percebida: true }),
  }
  return {
    ...visita,
    saidaEm: null,
    idasEVindas: [...osDe(visita.idasEVindas), ida].slice(-MAXIMO_DE_IDAS_E_VINDAS),
    ...(passagem && { chegadaEm: agora, chegadaGeo: emMetrosInteiros(geo), semSinalMin: 0 }),
  }
}

/** Nulo quando ela já está em andamento, ou completa. */
export function iniciarOuRetomarVisita(visita: VisitaAoPosto, agora: string, geo: ProvaDeLugar): VisitaAoPosto | null {
  if (visitaEmCurso(visita)) return null
  if (visita.chegadaEm) return retomarVisita(visita, agora, geo)
  return { ...visita, chegadaEm: agora, chegadaGeo: emMetrosInteiros(geo), saidaEm: null }
}

/** Para onde ir agora: o posto que ele escolheu, ou o primeiro da ordem a que ainda não foi. */
export function proximaParada(
  paradas: readonly ParadaDaRota[],
  visitas: readonly VisitaAoPosto[],
  escolha?: { postoId: string } | null,
) {
  const visitaDe = new Map(osDe(visitas).map(visita => [visita.postoId, visita]))
  const pendentes = emOrdem(paradas).filter(({ postoId }) => {
    const visita = visitaDe.get(postoId)
    return !visitaCompleta(visita) && !visitaEmCurso(visita)
  })
  const naOrdem = pendentes.find(({ postoId }) => !visitaDe.get(postoId)?.chegadaEm) ?? null
  const escolhido = escolha ? pendentes.find(({ postoId }) => postoId === escolha.postoId) : undefined
  return { pendentes, naOrdem, proxima: escolhido ?? naOrdem, escolhida: !!escolhido }
}

// Quanto tempo

const minutosDe = (ms: number): number => Math.round(ms / MS_POR_MINUTO)

/** Quando se registrou o último passo que faltava; nulo enquanto falta algum. */
export function momentoDaConclusao(visita: Talvez<VisitaAoPosto>): string | null {
  if (!visita || !visitaCompleta(visita)) return null
  const passos = [
    visita.chegadaEm,
    ...osDe(visita.obrigacoes).map(({ feitaEm }) => feitaEm),
    visita.checklist?.modeloId && visita.checklist.em,
    visita.resumoEm,
    visita.assinaturaResponsavel?.em,
  ].filter(ehInstanteValido)
  return passos.reduce<string | null>((ultimo, em) => (ultimo && paraMs(ultimo)! >= paraMs(em)! ? ultimo : em), null)
}

export function minutosAteConcluir(visita: Talvez<VisitaAoPosto>): number | null {
  const chegada = paraMs(visita?.chegadaEm)
  const conclusao = paraMs(momentoDaConclusao(visita))
  return chegada === null || conclusao === null ? null : minutosDe(conclusao - chegada)
}

/** O tempo no posto, sem o que ele passou fora; de quem não saiu, até concluir. */
export function tempoNoLocal(visita: Talvez<VisitaAoPosto>): { minutos: number; ate: 'saida' | 'conclusao' } | null {
  const chegada = paraMs(visita?.chegadaEm)
  if (!visita || chegada === null) return null
  const saida = paraMs(visita.saidaEm)
  const ate = saida !== null && saida >= chegada ? 'saida' : 'conclusao'
  const fim = ate === 'saida' ? saida : paraMs(momentoDaConclusao(visita))
  if (fim === null) return null
  const fora = somaDe(osDe(visita.idasEVindas), ({ passagem, saiuEm, voltouEm }) => {
    const saiu = paraMs(saiuEm)
    const voltou = paraMs(voltouEm)
    if (passagem || saiu === null || voltou === null) return 0
    return Math.max(0, Math.min(voltou, fim) - Math.max(saiu, chegada))
  })
  return { minutos: Math.max(1, minutosDe(fim - chegada - fora)), ate }
}

/** A saída que só se soube quando o aparelho voltou a dar posição: a verdadeira está entre os dois instantes. */
export function saidaPercebida(
  visita: Talvez<VisitaAoPosto>,
): { ultimoNoLocal: string; percebidaEm: string; minutosSemSinal: number } | null {
  const { ultimoSinalNoLocalEm: ultimoNoLocal, saidaEm: percebidaEm } = visita ?? {}
  if (!ehInstanteValido(ultimoNoLocal) || !ehInstanteValido(percebidaEm)) return null
  const semSinal = paraMs(percebidaEm)! - paraMs(ultimoNoLocal)!
  return semSinal > FALHA_DE_SINAL_MS
    ? { ultimoNoLocal, percebidaEm, minutosSemSinal: Math.floor(semSinal / MS_POR_MINUTO) }
    : null
}

/** O tempo no posto que se pode dizer a alguém: nulo quando uma saída só se soube depois, e ele pode ter saído muito antes. */
export const tempoSabido = (visita: Talvez<VisitaAoPosto>): ReturnType<typeof tempoNoLocal> =>
  saidaPercebida(visita) || osDe(visita?.idasEVindas).some(({ passagem, percebida }) => percebida && !passagem)
    ? null
    : tempoNoLocal(visita)

/** "45 min"; "até 1h30", de quem pode ter ficado menos. */
export function tempoEmTexto(visita: Talvez<VisitaAoPosto>): string {
  const tempo = tempoNoLocal(visita)
  return tempo ? `${tempoSabido(visita) ? '' : 'até '}${duracaoEmTexto(tempo.minutos)}` : ''
}

/** Menos do que o mínimo combinado, ainda que tenha ficado o mais que podia. */
export const foiRelampago = (visita: Talvez<VisitaAoPosto>, minimo: Talvez<number>): boolean =>
  (tempoNoLocal(visita)?.minutos ?? Infinity) < (minimo ?? 0)

// O fim da rota

export function situacaoDaExecucaoVisita(
  execucao: Pick<ExecucaoVisita, 'status' | 'visitas' | 'encerramento'>,
): SituacaoDaExecucaoVisita {
  const { status, encerramento } = execucao
  if (status === 'em_andamento' && encerramento?.decisao === 'recusada') return 'recusada'
  if (status === 'concluida' && !execucaoCompleta(execucao)) return 'concluida_sem_completar'
  return status
}

export const situacaoEncerrada = (situacao: SituacaoDaExecucaoVisita): boolean =>
  situacao === 'concluida' || situacao === 'encerrada_justificada' || situacao === 'concluida_sem_completar'

/**
 * Se quem a faz ainda tem o que acabar nela. Sem sinal, pode ter ido ao posto que a base lhe tirou: ela fechou-se, e a visita fica por
 * acabar.
 */
export const aindaSeFaz = ({ status, visitas }: Pick<ExecucaoVisita, 'status' | 'visitas'>): boolean =>
  status === 'em_andamento' ||
  (status === 'concluida' && osDe(visitas).some(visita => visitaEmCurso(visita) && !visitaCompleta(visita)))

export const JA_NAO_CONTINUA = 'Esta rota já não pode continuar: aprove o encerramento.'

/** Recusado o encerramento, a rota reabria-se para ninguém: já não há quem a acabe. */
export const jaNaoContinua = (pedido: Pick<PedidoDeEncerramento, 'origem' | 'justificativa'>): boolean =>
  pedido.origem === 'servidor' && !!pedido.justificativa

/** O pedido novo no lugar do que havia, que vai para a história. */
export const comNovoPedido = (
  execucao: Pick<ExecucaoVisita, 'encerramento' | 'encerramentosAnteriores'>,
  pedido: Pick<PedidoDeEncerramento, 'pedidoEm' | 'porUid' | 'porNome' | 'motivo' | 'justificativa' | 'origem'>,
) => ({
  status: 'aguardando_aprovacao' as const,
  finalizadaEm: pedido.pedidoEm,
  encerramento: {
    decisao: 'pendente' as const,
    ...pedido,
    decididoEm: null,
    decididoPorUid: null,
    decididoPorNome: null,
    motivoRecusa: null,
  },
  encerramentosAnteriores: [
    ...osDe(execucao.encerramentosAnteriores),
    ...(execucao.encerramento ? [execucao.encerramento] : []),
  ],
})

interface DadosDoPedido {
  motivo: string | null
  justificativa: string
  porUid: string
  porNome: string
  agoraISO: string
}

export function pedirEncerramento(
  execucao: Pick<ExecucaoVisita, 'status' | 'visitas' | 'encerramento' | 'encerramentosAnteriores'>,
  { motivo, justificativa, porUid, porNome, agoraISO }: DadosDoPedido,
): { ok: false; erro: string } | { ok: true; patch: ReturnType<typeof comNovoPedido> } {
  const recusar = (erro: string) => ({ ok: false as const, erro })
  if (execucao.status !== 'em_andamento') return recusar('Esta rota não está em andamento.')
  if (execucaoCompleta(execucao)) return recusar('A rota está completa — encerre como concluída.')
  if (justificativa.trim().length < JUSTIFICATIVA_MINIMA_DA_ROTA)
    return recusar(
      `Escreva a justificativa (pelo menos ${JUSTIFICATIVA_MINIMA_DA_ROTA} letras): a base precisa saber o que aconteceu.`,
    )
  if (!ehInstanteValido(agoraISO)) return recusar('Relógio do aparelho ilegível.')
  const pedido = {
    pedidoEm: agoraISO,
    porUid,
    porNome,
    motivo: motivo?.trim() || null,
    justificativa: justificativa.trim(),
    origem: 'app' as const,
  }
  return { ok: true, patch: comNovoPedido(execucao, pedido) }
}

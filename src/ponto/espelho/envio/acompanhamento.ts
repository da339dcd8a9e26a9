/*
 * Turns the signature envelopes of one month into rows, totals and CSV lines that tell who has
 * answered their timesheet. Each envelope becomes one row, joined with the person's current post
 * and with the days whose records changed since sending. Totals are then summed from those same
 * rows, overall and by post or client, so the figures agree with the list. The current moment
 * comes in as a parameter, and nothing here reads a clock or calls a server. The sending preview
 * shares the rules on who owns an envelope and which situations count as sent.
 */
import { estaNaLixeira } from '@/assinaturas/envelope/guarda'
import { assinaPelaEmpresa, participantes, ROTULOS_DA_SITUACAO, situacaoAtual } from '@/assinaturas/envelope/situacao'
import type { Envelope, RespostaDoSignatario, Signatario, SituacaoDoEnvelope } from '@/assinaturas/tipos'
import type { Dia, Mes } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr, mesBr } from '@/data/calendario/textos'
import type { LinhaDeCsv } from '@/data/csv/csv'
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto } from '@/data/texto/basico'
import type { Tom } from '@/data/ui/avisos/Selo'
import type { PostoDaPessoa } from '@/escalas/jornada/lotacao'
import { semLotacao } from '@/escalas/jornada/semPosto'
import { mudaramDepoisDe } from '../retratoDoMes'

/**
 * grupo folds the six states into three: still pending, signed (with or without reservations), and
 * disagreed or refused. rotulo and tom stay distinct inside a group.
 */
export const ESTADOS_DO_COLABORADOR = {
  'aguardando-empresa': { rotulo: 'Aguarda a empresa', grupo: 'pendente', tom: 'neutro' },
  pendente: { rotulo: 'Pendente', grupo: 'pendente', tom: 'info' },
  concordou: { rotulo: 'Concordou', grupo: 'assinado', tom: 'ok' },
  ressalvas: { rotulo: 'Com ressalvas', grupo: 'assinado', tom: 'atencao' },
  'nao-concordou': { rotulo: 'Não concordou', grupo: 'nao-concordou', tom: 'grave' },
  recusou: { rotulo: 'Recusou', grupo: 'nao-concordou', tom: 'grave' },
} as const

export const ESTADOS_DA_EMPRESA = {
  assinou: { noCsv: 'Empresa assinou', rotulo: 'Assinou', tom: 'ok' },
  pendente: { noCsv: 'Empresa ainda não assinou', rotulo: 'Ainda não', tom: 'neutro' },
  recusou: { noCsv: 'Empresa recusou', rotulo: 'Recusou', tom: 'grave' },
  sem: { noCsv: 'Sem assinatura da empresa', rotulo: '—', tom: 'neutro' },
} as const

type EstadoDoColaborador = keyof typeof ESTADOS_DO_COLABORADOR

export interface LinhaDoAcompanhamento extends PostoDaPessoa {
  envelopeId: string
  funcionarioId: string
  nome: string
  situacao: SituacaoDoEnvelope
  empresa: keyof typeof ESTADOS_DA_EMPRESA
  colaborador: EstadoDoColaborador
  respondeuEm?: string
  motivo?: string
  /** Um lembrete chegaria a alguém. */
  lembravel: boolean
  /** Os dias em que o ponto já não é o que o documento diz. */
  mudaram: Dia[]
}

/**
 * Situations in which an envelope still stands as the person's timesheet. Changed days are worked
 * out only for these, they win in assinaturaDeCadaPessoa, and the sending preview looks for them
 * before letting another go out. A refused one is outside the set, so it blocks nothing.
 */
export const VALE_COMO_ENVIADO: ReadonlySet<SituacaoDoEnvelope> = new Set(['em_curso', 'selando', 'concluido'])

/**
 * Partial because a signer may hold a reply that isn't listed here; estadoDoColaborador then falls
 * back to 'pendente'.
 */
const DA_RESPOSTA: Partial<Record<RespostaDoSignatario, EstadoDoColaborador>> = {
  concordo: 'concordou',
  'concordo-com-ressalvas': 'ressalvas',
  'nao-concordo': 'nao-concordou',
  recusou: 'recusou',
}

/**
 * Orders by creation time, compared as text, with the oldest first. Code that wants the latest
 * envelope takes the last one.
 */
export const doMaisAntigo = (a: Envelope, b: Envelope): number => compararTexto(a.criadoEm, b.criadoEm)

export const ehEspelhoDe = ({ origem }: Envelope, competencia: Mes): boolean =>
  origem?.tipo === 'espelho-ponto' && origem.competencia === competencia

const colaboradorDe = ({ signatarios }: Envelope) => signatarios?.find(({ papel }) => papel === 'assinar')

/**
 * The employee id recorded in the envelope's origin wins; the one on the signer with the role
 * 'assinar' is used when the origin has none. With neither, the result is an empty text, so
 * callers always get a usable map key.
 */
export const donoDoEspelho = (envelope: Envelope): string =>
  (envelope.origem?.tipo === 'espelho-ponto' && envelope.origem.funcionarioId) ||
  colaboradorDe(envelope)?.funcionarioId ||
  ''

/**
 * 'sem' means the envelope has no company signer at all, while 'pendente' means there is one whose
 * reply is neither a signature nor a refusal.
 */
function estadoDaEmpresa(empresa: Signatario | undefined): LinhaDoAcompanhamento['empresa'] {
  if (!empresa) return 'sem'
  return empresa.resposta === 'assinou' || empresa.resposta === 'recusou' ? empresa.resposta : 'pendente'
}

/**
 * A reply from the collaborator decides the state by itself. Without one, signing order matters:
 * in a sequential envelope with the company at 1 and the collaborator at 2, the state is
 * 'aguardando-empresa' until the company's reply is 'assinou', then 'pendente'. With the
 * collaborator at 1 it is 'pendente' from the start.
 */
function estadoDoColaborador({ ordem }: Envelope, ele?: Signatario, empresa?: Signatario): EstadoDoColaborador {
  if (ele?.resposta) return DA_RESPOSTA[ele.resposta] ?? 'pendente'
  const esperaAVez = ordem === 'sequencial' && ele && empresa && empresa.ordem < ele.ordem
  return esperaAVez && empresa.resposta !== 'assinou' ? 'aguardando-empresa' : 'pendente'
}

type Pessoas = ReadonlyMap<string, PostoDaPessoa & { nome: string; retrato?: string }>

/**
 * The comparison starts from the picture stored in the origin and dates it by the envelope's
 * creation. An envelope of another origin has no such picture and yields no days.
 */
export const mudaramDepoisDoEnvio = ({ origem, criadoEm }: Envelope, agora: string | undefined, hoje: Dia): Dia[] =>
  origem?.tipo === 'espelho-ponto' ? mudaramDepoisDe({ ...origem, em: criadoEm }, agora, hoje) : []

function linhaDoEnvelope(envelope: Envelope, pessoas: Pessoas, agora: string): LinhaDoAcompanhamento {
  const ele = colaboradorDe(envelope)
  const empresa = envelope.signatarios?.find(assinaPelaEmpresa)
  const funcionarioId = donoDoEspelho(envelope)
  const pessoa = pessoas.get(funcionarioId)
  const { postoId, postoNome, clienteId, clienteNome } = pessoa ?? semLotacao()
  // A stored 'em_curso' can be out of date once the deadline passes, so it is recomputed against
  // agora. A deadline of 2026-04-09 seen on 2026-04-10 gives 'expirado', which also makes the row
  // not remindable.
  const situacao =
    envelope.situacao === 'em_curso' && envelope.prazoEm ? situacaoAtual(envelope, agora) : envelope.situacao
  const colaborador = estadoDoColaborador(envelope, ele, empresa)
  // Someone still has to answer and must get the link by e-mail or WhatsApp. A signer on another
  // channel, such as 'painel', doesn't make the envelope remindable.
  const alcancavel = participantes(envelope).some(
    ({ resposta, canalDoLink }) => !resposta && (canalDoLink === 'email' || canalDoLink === 'whatsapp'),
  )
  return {
    funcionarioId,
    postoId,
    postoNome,
    clienteId,
    clienteNome,
    situacao,
    colaborador,
    envelopeId: envelope.id,
    nome: pessoa?.nome || ele?.nome || 'Colaborador',
    empresa: estadoDaEmpresa(empresa),
    respondeuEm: ele?.respondeuEm,
    motivo: ele?.motivo,
    lembravel: situacao === 'em_curso' && colaborador === 'pendente' && alcancavel,
    mudaram: VALE_COMO_ENVIADO.has(situacao) ? mudaramDepoisDoEnvio(envelope, pessoa?.retrato, diaNoFuso(agora)) : [],
  }
}

/**
 * The two waiting states have no entry, and that absence is what sends them to the fallback in
 * totaisDe.
 */
const TOTAL_DA_RESPOSTA: Partial<Record<EstadoDoColaborador, 'concordou' | 'ressalvas' | 'naoConcordou' | 'recusou'>> =
  {
    concordou: 'concordou',
    ressalvas: 'ressalvas',
    'nao-concordou': 'naoConcordou',
    recusou: 'recusou',
  }

/**
 * Each row adds to exactly one of the six reply counters, so together they sum to enviados.
 * Without a final reply, the row counts as 'pendente' while the envelope is 'em_curso' and as
 * 'encerradosSemResposta' otherwise. empresaAssinou is counted apart and overlaps them.
 */
function totaisDe(linhas: readonly LinhaDoAcompanhamento[]) {
  const respostas = { concordou: 0, ressalvas: 0, naoConcordou: 0, pendente: 0, recusou: 0, encerradosSemResposta: 0 }
  for (const { colaborador, situacao } of linhas)
    respostas[TOTAL_DA_RESPOSTA[colaborador] ?? (situacao === 'em_curso' ? 'pendente' : 'encerradosSemResposta')]++
  return {
    enviados: linhas.length,
    empresaAssinou: linhas.filter(({ empresa }) => empresa === 'assinou').length,
    ...respostas,
  }
}

/**
 * The template key picks postoId and postoNome, or clienteId and clienteNome. Rows without a place
 * are gathered under '—', and each group takes its name from its first row.
 */
const totaisPor = (linhas: readonly LinhaDoAcompanhamento[], lugar: 'posto' | 'cliente') =>
  [...agruparPor(linhas, linha => linha[`${lugar}Id`] || '—')]
    .map(([id, dele]) => ({ id, nome: dele[0]![`${lugar}Nome`], ...totaisDe(dele) }))
    .sort((a, b) => compararTexto(a.nome, b.nome))

export function acompanhamentoDosEspelhos(
  envelopes: readonly Envelope[],
  competencia: Mes,
  pessoas: Pessoas,
  agora: string,
) {
  // Two sorts on purpose of order: the second is stable, so rows with the same name stay from
  // oldest to newest, which assinaturaDeCadaPessoa depends on. filter returns a new array, so
  // sorting leaves the caller's envelopes untouched.
  const linhas = envelopes
    .filter(envelope => ehEspelhoDe(envelope, competencia) && !estaNaLixeira(envelope))
    .sort(doMaisAntigo)
    .map(envelope => linhaDoEnvelope(envelope, pessoas, agora))
    .sort((a, b) => compararTexto(a.nome, b.nome))
  return {
    linhas,
    totais: totaisDe(linhas),
    porPosto: totaisPor(linhas, 'posto'),
    porCliente: totaisPor(linhas, 'cliente'),
  }
}

export type AcompanhamentoDosEspelhos = ReturnType<typeof acompanhamentoDosEspelhos>

/** De quem recebeu outro, vale o último que está de pé. */
export function assinaturaDeCadaPessoa(linhas: readonly LinhaDoAcompanhamento[]): Map<string, LinhaDoAcompanhamento> {
  const dePe = linhas.filter(({ situacao }) => VALE_COMO_ENVIADO.has(situacao))
  // A Map keeps the last value given for a key. Standing rows are appended again at the end, so
  // they beat a later cancelled one: [new, cancelled] becomes [new, cancelled, new] and the new
  // one stays. Someone with no standing row keeps their latest row.
  return new Map([...linhas, ...dePe].map(linha => [linha.funcionarioId, linha]))
}

export const grupoDaAssinatura = ({
  colaborador,
  situacao,
}: LinhaDoAcompanhamento): { grupo: string; rotulo: string; tom: Tom } =>
  colaborador === 'pendente' && situacao === 'expirado'
    ? { grupo: 'pendente', rotulo: 'Prazo vencido', tom: 'atencao' }
    : ESTADOS_DO_COLABORADOR[colaborador]

export const linhasCsvDoAcompanhamento = (linhas: readonly LinhaDoAcompanhamento[], competencia: Mes): LinhaDeCsv[] =>
  linhas.map(linha => ({
    Competência: mesBr(competencia),
    Colaborador: linha.nome,
    Posto: linha.postoNome,
    Cliente: linha.clienteNome,
    'Situação do documento': ROTULOS_DA_SITUACAO[linha.situacao] ?? linha.situacao,
    Empresa: ESTADOS_DA_EMPRESA[linha.empresa].noCsv,
    'Resposta do colaborador': ESTADOS_DO_COLABORADOR[linha.colaborador].rotulo,
    'Respondeu em': diaBr(linha.respondeuEm),
    'Ressalva / motivo': linha.motivo ?? '',
    Documento: linha.envelopeId,
  }))

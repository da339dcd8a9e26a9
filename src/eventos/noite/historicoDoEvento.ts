/*
 * Turns what is known about an event's team into history entries, and later turns those entries
 * and other stored facts into one readable timeline. On the writing side, two versions of the team
 * list are compared and each difference becomes an entry stamped with author and time. On the
 * reading side, linhaDoTempoDoEvento makes steps from the saved entries, the volunteers, the team
 * members, the closures and the audit records, then sorts them newest first. Keys of action and
 * person taken from the saved entries are shared with the helpers, so a fact already told there is
 * not told again from the member's own fields.
 */
import { semIndefinidos } from '@/data/gravacao/dados'
import type { Mudanca, RegistroDeAuditoria } from '@/data/trilha/mudanca'
import type { AcaoDaEquipe, ConfirmacaoDoEscalado, EntradaDoHistoricoDaEquipe, Escalado, Evento } from '../tipos'

export interface AutorDoHistorico {
  por: string
  porId: string | null
  onde: 'computador' | 'aplicativo'
}

type DadosDaAcao = Omit<EntradaDoHistoricoDaEquipe, 'acao' | 'em' | keyof AutorDoHistorico>

/**
 * The author is spread last and acao and em come after dados, so a key of the same name that
 * slipped into dados at run time cannot replace them.
 */
export const novaEntradaDoHistorico = (
  autor: AutorDoHistorico,
  em: string,
  acao: AcaoDaEquipe,
  dados: DadosDaAcao,
): EntradaDoHistoricoDaEquipe => ({ ...semIndefinidos(dados), acao, em, ...autor })

type NaLista = Pick<Escalado, 'prestadorId' | 'nome' | 'funcao' | 'incluidoForaDaHora'>

/** O que a gravação de uma equipe conta: quem entrou, quem saiu e quem mudou de função. */
export function entradasDeHistoricoDaEquipe(
  antes: readonly NaLista[] | null | undefined,
  depois: readonly NaLista[] | null | undefined,
  autor: AutorDoHistorico,
  em: string,
): EntradaDoHistoricoDaEquipe[] {
  // People are matched by prestadorId, so a changed name alone produces no entry. A null list
  // counts as empty: with no earlier team, everybody in the new one is an inclusion.
  const eram = new Map((antes ?? []).map(p => [p.prestadorId, p]))
  const sao = new Set((depois ?? []).map(p => p.prestadorId))
  const entrada = (acao: AcaoDaEquipe, dados: DadosDaAcao) => novaEntradaDoHistorico(autor, em, acao, dados)
  return [
    ...(depois ?? []).flatMap(({ prestadorId, nome, funcao, incluidoForaDaHora }) => {
      const era = eram.get(prestadorId)
      if (!era) {
        // A reason made only of spaces becomes undefined, so the sentence built later has no empty
        // "fora da hora" ending.
        const foraDaHora = incluidoForaDaHora?.motivo?.trim() || undefined
        return [entrada('incluir', { prestadorId, entrou: nome, funcao: funcao || undefined, foraDaHora })]
      }
      // A missing function and an empty one count as equal; otherwise going from undefined to ''
      // would be logged as a change of function.
      if ((era.funcao ?? '') === (funcao ?? '')) return []
      return [entrada('trocarFuncao', { prestadorId, pessoa: nome, de: era.funcao || '—', para: funcao || '—' })]
    }),
    ...(antes ?? [])
      .filter(p => !sao.has(p.prestadorId))
      .map(({ prestadorId, nome, funcao }) => entrada('remover', { prestadorId, saiu: nome, funcao })),
  ]
}

/**
 * Each text continues "registrou que Fulano ...", so it must stay a verb phrase without a subject.
 */
const RESPOSTAS: Readonly<Record<ConfirmacaoDoEscalado, string>> = {
  confirmado: 'confirmou presença',
  recusado: 'recusou o convite',
  convidado: 'foi convidado e ainda não respondeu',
  pendente: 'ainda não foi convidado',
}

const alguem = (nome: string | null | undefined) => nome || 'uma pessoa'

/**
 * Takes a partial entry because stored ones may lack fields, hence the fallback words. The
 * sentence starts at the verb, since the author travels apart in quem: entrou 'B' with funcao
 * 'Vigilante' gives "incluiu B (Vigilante) na equipe".
 */
function frasePrincipal(e: Partial<EntradaDoHistoricoDaEquipe>): string {
  const comFuncao = (nome: string | undefined) => `${alguem(nome)}${e.funcao ? ` (${e.funcao})` : ''}`
  const pessoa = e.pessoa || e.nome
  switch (e.acao) {
    case 'remover':
      return `tirou ${comFuncao(e.saiu)} da equipe`
    case 'incluir':
      return `incluiu ${comFuncao(e.entrou)} na equipe`
    case 'substituir':
      return `trocou ${alguem(e.saiu)} por ${e.entrou || 'outra'}`
    case 'aceitarDisponivel':
      return `aceitou ${comFuncao(e.entrou)} da lista de disponíveis — entrou na equipe já confirmado`
    case 'descartarDisponivel':
      return `descartou a disponibilidade de ${comFuncao(pessoa)}`
    case 'responder': {
      // hasOwn keeps a stored value such as "toString" from matching a member inherited from
      // Object. An answer outside the table is quoted as it was saved.
      const resposta = e.resposta && Object.hasOwn(RESPOSTAS, e.resposta) ? RESPOSTAS[e.resposta] : null
      return `registrou que ${comFuncao(pessoa)} ${resposta ?? `respondeu "${e.resposta}"`}`
    }
    case 'marcarConvidados':
      // A count that is zero or absent falls back to the sentence about the whole team.
      return e.quantos && e.quantos > 0
        ? `marcou ${e.quantos} pessoa(s) como convidada(s)`
        : 'marcou a equipe como convidada'
    case 'trocarFuncao':
      return `trocou a função de ${alguem(pessoa)}: ${e.de || '—'} → ${e.para || '—'}`
    case 'anularCheckin':
      return `anulou o check-in de ${alguem(pessoa)}`
    // Stored data may hold an action this switch does not know; it still gets a sentence instead
    // of undefined.
    default:
      return `mexeu na equipe (${e.acao || 'ação sem nome'})`
  }
}

function fraseDaAcaoDaEquipe(entrada: Partial<EntradaDoHistoricoDaEquipe>): {
  frase: string
  pessoas: string[]
} {
  const { saiu, entrou, pessoa, nome, motivo, foraDaHora } = entrada
  return {
    frase: `${frasePrincipal(entrada)}${motivo ? `: ${motivo}` : ''}${foraDaHora ? ` — fora da hora: ${foraDaHora}` : ''}`,
    pessoas: [saiu, entrou, pessoa || nome].filter(n => !!n) as string[],
  }
}

/** O que a trilha do sistema guardou de uma gravação do evento ou dos valores dele. */
export type RegistroDoEvento = Pick<
  RegistroDeAuditoria,
  'acao' | 'colecao' | 'quando' | 'quemNome' | 'mudancas' | 'noAplicativo'
>

const DA_EQUIPE: ReadonlySet<string> = new Set(['Equipe', 'Disponível', 'Equipe escalada'])

/**
 * Creation and deletion are decided first, whatever fields changed. Otherwise one team field is
 * enough to call it a team change: 'Equipe · Ana (Copa)' is cut at ' · ' to 'Equipe', which is in
 * the set.
 */
function resumoDoRegistroDoEvento({ acao, colecao, mudancas }: RegistroDoEvento): string {
  const oque = colecao === 'eventos_valores' ? 'os valores do evento' : 'o evento'
  if (acao === 'criacao') return `criou ${oque}`
  if (acao === 'exclusao') return `excluiu ${oque}`
  return mudancas.some(m => DA_EQUIPE.has(m.campo.split(' · ')[0]!)) ? 'mexeu na equipe do evento' : `alterou ${oque}`
}

export interface PassoDaLinhaDoTempo {
  /** Vazio quando ninguém guardou a hora. */
  em: string
  quem: string | null
  onde: 'computador' | 'aplicativo' | 'link' | 'central'
  texto: string
  pessoas: string[]
  /** Mexeu na equipe, mesmo sem dizer em quem. */
  daEquipe?: true
  detalhes?: string[]
}

/** Uma lista que uma versão antiga guardou como texto de máquina. */
const ILEGIVEL = /^\s*[[{]|\[object /

/**
 * One unreadable side is enough to drop both values, while the field name is kept.
 */
const detalheDaMudanca = ({ campo, antes, depois }: Mudanca): string =>
  ILEGIVEL.test(antes) || ILEGIVEL.test(depois)
    ? `${campo}: (registro antigo — a lista não foi guardada de forma legível)`
    : `${campo}: ${antes} → ${depois}`

/**
 * Takes the name between the first '·' and the next ' (': 'Equipe · Ana (Copa)' gives ['Ana']. A
 * field without the dot names nobody.
 */
const pessoaDaMudanca = ({ campo }: Mudanca): string[] => {
  const nome = campo.includes('·')
    ? campo
        .slice(campo.indexOf('·') + 1)
        .split(' (')[0]!
        .trim()
    : ''
  return nome ? [nome] : []
}

type AcoesJaContadas = (prestadorId: string, ...acoes: AcaoDaEquipe[]) => boolean

function passosDosDisponiveis(evento: Partial<Evento>, jaContou: AcoesJaContadas): PassoDaLinhaDoTempo[] {
  return (evento.disponiveis ?? []).flatMap(d => {
    const pessoas = [d.nome]
    const ofereceu: PassoDaLinhaDoTempo = {
      em: d.em ?? '',
      quem: d.nome,
      onde: 'link',
      texto: `disse que pode trabalhar${d.funcao ? ` como ${d.funcao}` : ''}`,
      pessoas,
    }
    // The offer is always shown, but the discard is left out when the history already has it for
    // this person.
    if (!d.descartado || jaContou(d.prestadorId, 'descartarDisponivel')) return [ofereceu]
    const descartou: PassoDaLinhaDoTempo = {
      em: d.descartadoEm ?? '',
      quem: d.descartadoPor || null,
      onde: d.descartadoNoComputador || !d.descartadoPor ? 'computador' : 'aplicativo',
      texto: `descartou a disponibilidade de ${alguem(d.nome)}`,
      pessoas,
    }
    return [ofereceu, descartou]
  })
}

/**
 * The first case that matches tells how the person came in, so the order matters: someone with
 * escaladoPor who also confirmed by link is shown as placed by that author. The result is empty
 * when there is neither an invitation nor a confirmation to tell.
 */
function entradaNaEquipe(e: Escalado, respondeu: boolean): PassoDaLinhaDoTempo[] {
  const pessoas = [e.nome]
  const nome = alguem(e.nome)
  const confirmado = e.confirmacao === 'confirmado'
  if (e.escaladoPor)
    return [
      {
        em: e.escaladoEm || e.convidadoEm || '',
        quem: e.escaladoPor,
        onde: e.escaladoNoApp ? 'aplicativo' : 'computador',
        texto: `escalou ${nome}${e.escaladoNoApp ? ' da lista de disponíveis' : ''}`,
        pessoas,
      },
    ]
  if (e.viaLink && confirmado)
    return [
      {
        em: e.respondidoEm ?? '',
        quem: e.nome,
        onde: 'link',
        texto: `confirmou pelo link${e.funcao ? ` (${e.funcao})` : ''}`,
        pessoas,
      },
    ]
  // Invitation and answer at the same instant are told as one step. Requiring convidadoEm keeps
  // two missing times from counting as equal.
  if (confirmado && e.convidadoEm && e.convidadoEm === e.respondidoEm)
    return [
      {
        em: e.convidadoEm,
        quem: null,
        onde: 'computador',
        texto: `${nome} entrou na equipe já confirmado (pela central)`,
        pessoas,
      },
    ]
  const passos: PassoDaLinhaDoTempo[] = []
  if (e.convidadoEm) passos.push({ em: e.convidadoEm, quem: null, onde: 'central', texto: `convidou ${nome}`, pessoas })
  if (confirmado && !respondeu)
    passos.push({ em: e.respondidoEm ?? '', quem: e.nome, onde: 'link', texto: 'confirmou', pessoas })
  return passos
}

function passosDosEscalados(evento: Partial<Evento>, jaContou: AcoesJaContadas): PassoDaLinhaDoTempo[] {
  return (evento.escalados ?? []).flatMap(e => {
    const passos: PassoDaLinhaDoTempo[] = []
    const nome = alguem(e.nome)
    const respondeu = jaContou(e.prestadorId, 'responder')
    const jaEntrou = jaContou(e.prestadorId, 'incluir', 'aceitarDisponivel', 'substituir')
    if (!jaEntrou) passos.push(...entradaNaEquipe(e, respondeu))
    // Checked even when the history has the person's entry, because an inclusion says nothing of a
    // later refusal. Only a recorded 'responder' replaces it.
    if (e.confirmacao === 'recusado' && e.respondidoEm && !respondeu)
      passos.push({
        em: e.respondidoEm,
        quem: e.nome,
        onde: 'link',
        texto: `recusou o convite${e.motivoRecusa ? `: ${e.motivoRecusa}` : ''}`,
        pessoas: [e.nome],
      })
    // What follows also describes how the person came in, which the recorded entry has already
    // told.
    if (jaEntrou) return passos
    if (e.incluidoForaDaHora) {
      const { em, por, motivo } = e.incluidoForaDaHora
      const texto = `incluiu ${nome} fora da hora${motivo ? `: ${motivo}` : ''}`
      passos.push({ em, quem: por, onde: 'aplicativo', texto, pessoas: [e.nome] })
    }
    if (e.substituiuNome)
      passos.push({
        em: e.autorizacao?.em ?? '',
        quem: e.autorizacao?.nome ?? null,
        onde: 'aplicativo',
        texto: `${nome} entrou no lugar de ${e.substituiuNome} (troca na porta)`,
        pessoas: [e.nome, e.substituiuNome],
      })
    return passos
  })
}

function passosDoFim(evento: Partial<Evento>): PassoDaLinhaDoTempo[] {
  const { encerradoEm, canceladoEm, historicoEncerramentos = [] } = evento
  type Texto = string | null | undefined
  const passo = (fez: string, em: Texto, quem: Texto, motivo: Texto): PassoDaLinhaDoTempo => ({
    em: em ?? '',
    quem: quem || null,
    onde: 'central',
    texto: `${fez} o evento${motivo ? `: ${motivo}` : ''}`,
    pessoas: [],
  })
  // Each undone closure gives its end, a later cancellation if there was one, and the reopening;
  // an empty encerradoPor means the event was cancelled without being closed. The closure still in
  // force comes from the event's own fields.
  return [
    ...historicoEncerramentos.flatMap(a => [
      passo(a.encerradoPor ? 'encerrou' : 'cancelou', a.encerradoEm, a.encerradoPorNome, a.encerradoMotivo),
      ...(a.cancelado ? [passo('cancelou', a.cancelado.em, a.cancelado.porNome, a.cancelado.motivo)] : []),
      passo('reabriu', a.reabertoEm, a.reabertoPorNome, a.reabertoMotivo),
    ]),
    ...(encerradoEm ? [passo('encerrou', encerradoEm, evento.encerradoPorNome, evento.encerradoMotivo)] : []),
    ...(canceladoEm ? [passo('cancelou', canceladoEm, evento.canceladoPorNome, evento.canceladoMotivo)] : []),
  ]
}

/** Tudo o que aconteceu com a noite, do mais novo ao mais antigo; o que não tem hora vem no fim. */
export function linhaDoTempoDoEvento(
  evento: Partial<Evento>,
  registros: readonly RegistroDoEvento[] = [],
): PassoDaLinhaDoTempo[] {
  const historico = (evento.campoHistorico ?? []).filter(e => typeof e === 'object' && e !== null)
  // Keys look like 'incluir|b'. The helpers ask for the same 'action|id' form, so both sides must
  // change together.
  const contadas = new Set(historico.map(e => `${e.acao}|${e.prestadorId}`))
  const jaContou: AcoesJaContadas = (id, ...acoes) => acoes.some(acao => contadas.has(`${acao}|${id}`))
  const passos: PassoDaLinhaDoTempo[] = [
    ...historico.map((e): PassoDaLinhaDoTempo => {
      const { frase, pessoas } = fraseDaAcaoDaEquipe(e)
      const onde = e.onde === 'computador' ? 'computador' : 'aplicativo'
      // daEquipe marks the step as the team's even when pessoas is empty, as with
      // 'marcarConvidados'.
      return { em: e.em ?? '', quem: e.por || null, onde, texto: frase, pessoas, daEquipe: true }
    }),
    ...passosDosDisponiveis(evento, jaContou),
    ...passosDosEscalados(evento, jaContou),
    ...passosDoFim(evento),
    ...registros.map(
      (r): PassoDaLinhaDoTempo => ({
        em: r.quando ?? '',
        quem: r.quemNome || null,
        onde: r.noAplicativo ? 'aplicativo' : 'computador',
        texto: resumoDoRegistroDoEvento(r),
        pessoas: r.mudancas.flatMap(pessoaDaMudanca),
        detalhes: r.mudancas.map(detalheDaMudanca),
      }),
    ),
  ]
  // Times are compared as text, which follows the clock only while they share one format, such as
  // ISO in UTC. If just one is blank, the subtraction puts it last: timed against blank is 0 - 1 =
  // -1. Ties keep the order in which the steps were gathered, because the sort is stable.
  return passos.sort((a, b) =>
    a.em && b.em ? (a.em < b.em ? 1 : a.em > b.em ? -1 : 0) : Number(!a.em) - Number(!b.em),
  )
}

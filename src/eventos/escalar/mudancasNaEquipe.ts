/*
 * Works out what one change does to a night's team, without touching storage. `mudarEquipe` takes
 * the event, the requested change and a context, and hands them to the function for that action.
 * That function either refuses with a sentence to show, or returns a new event with the history
 * entries that describe the change. The event passed in isn't altered; where there is nothing to
 * change, that same object comes back with no entries, and callers rely on this to know there is
 * nothing to save.
 */
import type { Prestador } from '@/cadastro/prestador'
import { equipeNasVagas } from '../noite/contasDaNoite'
import { type AutorDoHistorico, novaEntradaDoHistorico } from '../noite/historicoDoEvento'
import { fichaImpedida } from '../prestadores/fichaImpedida'
import type { EntradaDoHistoricoDaEquipe, Escalado, Evento, InclusaoForaDaHora } from '../tipos'
import type { TrocaNaPorta } from '../tiposDaNoite'
import { cabeDeVolta, cabeNaVaga, diariaDaVaga, semReservasLargadas, vagaDaFuncao } from './lugarNaEquipe'
import { comATroca } from './trocaNaPorta'

export type RespostaRegistrada = 'confirmado' | 'recusado' | 'convidado'

export type MudancaNaEquipe =
  | { acao: 'responder'; prestadorId: string; resposta: RespostaRegistrada; motivo?: string }
  | { acao: 'marcarConvidados' }
  | { acao: 'trocarFuncao'; prestadorId: string; funcao: string }
  /** O motivo só se pede depois de a noite começar. */
  | { acao: 'aceitarDisponivel'; prestadorId: string; motivo?: string }
  | { acao: 'descartarDisponivel'; prestadorId: string }

/** A porta deixou entrar quem não estava na equipe. */
export interface MudancaDaPorta {
  /**
   * Also used when nobody is replaced: an entry into an open place has no `substituidoId`, and
   * goes into the history as 'incluir'.
   */
  acao: 'substituir'
  troca: TrocaNaPorta
}

interface Contexto {
  autor: AutorDoHistorico
  agora: string
  /** De quem a mudança fala; falta quando ela não fala de ninguém. */
  pessoa?: Prestador | null
  foraDaHora?: InclusaoForaDaHora
}

export type EquipeMudada =
  { ok: true; evento: Evento; entradas: EntradaDoHistoricoDaEquipe[] } | { ok: false; motivo: string }

const NAO_ESTA = 'Esta pessoa não está mais na equipe.'
/**
 * Must return the event it was given, not a copy: `mudarEquipeDaNoite` skips the write when the
 * reference is unchanged.
 */
const semMudanca = (evento: Evento): EquipeMudada => ({ ok: true, evento, entradas: [] })

const trocar = (evento: Evento, prestadorId: string, muda: (e: Escalado) => Escalado): Escalado[] =>
  evento.escalados.map(e => (e.prestadorId === prestadorId ? muda(e) : e))

function responder(
  evento: Evento,
  { prestadorId, resposta, motivo }: MudancaDe<'responder'>,
  { autor, agora }: Contexto,
) {
  const escalado = evento.escalados.find(e => e.prestadorId === prestadorId)
  if (!escalado) return { ok: false as const, motivo: NAO_ESTA }
  // Going back to 'confirmado' or 'convidado' takes up a place again, so it has to fit; a refusal
  // is accepted even when `volta.pode` is false.
  const volta = cabeDeVolta(evento, escalado)
  if (resposta !== 'recusado' && !volta.pode) return { ok: false as const, motivo: volta.motivo }
  // A reason is kept only with a refusal, and trimmed. Blank text, or a reason sent with
  // 'confirmado', becomes null, which also wipes the reason of an earlier refusal.
  const porque = (resposta === 'recusado' && motivo?.trim()) || null
  const { nome: pessoa, funcao } = escalado
  return {
    ok: true as const,
    evento: {
      ...evento,
      escalados: trocar(evento, prestadorId, e => ({
        ...e,
        confirmacao: resposta,
        respondidoEm: resposta === 'convidado' ? null : agora,
        convidadoEm: e.convidadoEm || (resposta === 'convidado' ? agora : null),
        motivoRecusa: porque,
        viaLink: false,
      })),
    },
    entradas: [
      novaEntradaDoHistorico(autor, agora, 'responder', {
        prestadorId,
        pessoa,
        funcao,
        resposta,
        motivo: porque ?? undefined,
      }),
    ],
  }
}

function marcarConvidados(evento: Evento, { autor, agora }: Contexto): EquipeMudada {
  const jaRespondeu = (e: Escalado) => e.confirmacao === 'confirmado' || e.confirmacao === 'recusado'
  // Counts only those about to change. With two confirmed, one already 'convidado' and three who
  // are neither, `quantos` is 3; at zero the event comes back untouched and no entry is made.
  const quantos = evento.escalados.filter(e => !jaRespondeu(e) && e.confirmacao !== 'convidado').length
  if (!quantos) return semMudanca(evento)
  // An existing `convidadoEm` wins over `agora`, so marking again doesn't move the date of the
  // first invitation.
  const escalados = evento.escalados.map(e =>
    jaRespondeu(e) ? e : { ...e, confirmacao: 'convidado' as const, convidadoEm: e.convidadoEm || agora },
  )
  const entrada = novaEntradaDoHistorico(autor, agora, 'marcarConvidados', { quantos })
  return { ok: true, evento: { ...evento, escalados }, entradas: [entrada] }
}

function trocarFuncao(
  evento: Evento,
  { prestadorId, funcao }: MudancaDe<'trocarFuncao'>,
  { autor, agora, pessoa }: Contexto,
): EquipeMudada {
  const escalado = evento.escalados.find(e => e.prestadorId === prestadorId)
  if (!escalado) return { ok: false, motivo: NAO_ESTA }
  if (escalado.funcao === funcao) return semMudanca(evento)
  // The person's own entry is left out, or they would be counted against the vacancies while
  // moving between them.
  const outros = evento.escalados.filter(e => e.prestadorId !== prestadorId)
  const cabe = cabeNaVaga(evento.vagas, outros, funcao)
  if (!cabe.pode) return { ok: false, motivo: cabe.motivo }
  const diariaCentavos = diariaDaVaga(vagaDaFuncao(evento.vagas, funcao), pessoa)
  // `evento.escalados` still holds the old function, because `semReservasLargadas` below needs the
  // team both before and after the move.
  const escalados = trocar(evento, prestadorId, e => ({ ...e, funcao, diariaCentavos }))
  return {
    ok: true,
    evento: { ...evento, escalados, vagas: semReservasLargadas(evento.vagas, evento.escalados, escalados) },
    entradas: [
      novaEntradaDoHistorico(autor, agora, 'trocarFuncao', {
        prestadorId,
        pessoa: escalado.nome,
        de: escalado.funcao || '—',
        para: funcao,
      }),
    ],
  }
}

function aceitarDisponivel(
  evento: Evento,
  { prestadorId }: MudancaDe<'aceitarDisponivel'>,
  { autor, agora, pessoa, foraDaHora }: Contexto,
): EquipeMudada {
  // An entry marked `descartado` is still found here, so someone set aside can be accepted later.
  const disponivel = evento.disponiveis?.find(d => d.prestadorId === prestadorId)
  if (!disponivel) return { ok: false, motivo: 'Esta pessoa não está mais na fila.' }
  const { nome, funcao } = disponivel
  const impedida = fichaImpedida(pessoa, nome)
  if (impedida) return { ok: false, motivo: impedida.frase }
  // An old entry of the same person, such as a refusal, is dropped: `novo` takes its place and the
  // team holds the person once.
  const outros = evento.escalados.filter(e => e.prestadorId !== prestadorId)
  const cabe = cabeNaVaga(evento.vagas, outros, funcao)
  if (!cabe.pode) return { ok: false, motivo: cabe.motivo }
  const novo: Escalado = {
    prestadorId,
    nome,
    funcao,
    diariaCentavos: diariaDaVaga(vagaDaFuncao(evento.vagas, funcao), pessoa),
    confirmacao: 'confirmado',
    convidadoEm: agora,
    respondidoEm: agora,
    escaladoPor: autor.por,
    escaladoEm: agora,
    ...(autor.onde === 'aplicativo' && { escaladoNoApp: true }),
    ...(foraDaHora && { incluidoForaDaHora: foraDaHora }),
  }
  return {
    ok: true,
    evento: {
      ...evento,
      escalados: [...outros, novo],
      disponiveis: evento.disponiveis!.filter(d => d.prestadorId !== prestadorId),
    },
    entradas: [
      novaEntradaDoHistorico(autor, agora, 'aceitarDisponivel', {
        prestadorId,
        entrou: nome,
        funcao,
        foraDaHora: foraDaHora?.motivo,
      }),
    ],
  }
}

function descartarDisponivel(
  evento: Evento,
  { prestadorId }: MudancaDe<'descartarDisponivel'>,
  { autor, agora }: Contexto,
): EquipeMudada {
  const disponivel = evento.disponiveis?.find(d => d.prestadorId === prestadorId)
  if (!disponivel || disponivel.descartado) return semMudanca(evento)
  // Marked rather than removed, so the queue keeps who set the person aside and when. A second
  // discard stops at the test above and doesn't overwrite that.
  const descartado = {
    ...disponivel,
    descartado: true,
    descartadoPor: autor.por,
    descartadoEm: agora,
    ...(autor.onde === 'computador' && { descartadoNoComputador: true }),
  }
  const { nome: pessoa, funcao } = disponivel
  return {
    ok: true,
    evento: {
      ...evento,
      disponiveis: evento.disponiveis!.map(d => (d.prestadorId === prestadorId ? descartado : d)),
    },
    entradas: [novaEntradaDoHistorico(autor, agora, 'descartarDisponivel', { prestadorId, pessoa, funcao })],
  }
}

function substituir(evento: Evento, { troca }: MudancaDaPorta, { autor, pessoa }: Contexto): EquipeMudada {
  const { prestadorId, prestadorNome, funcao, substituidoId, substituidoNome, em } = troca
  const trocado = evento.escalados.find(e => e.prestadorId === substituidoId)
  // Entretanto a central pode tê-la posto na equipe, por outro valor.
  const combinada = equipeNasVagas(evento).find(e => e.prestadorId === prestadorId && e.funcao === funcao)
  // The first amount that isn't zero wins. With 0 agreed, 15000 for the vacancy and 12000 for the
  // replaced person, the result is 15000; with all three missing it is 0.
  const diaria =
    combinada?.diariaCentavos ||
    diariaDaVaga(vagaDaFuncao(evento.vagas, funcao), pessoa) ||
    (trocado?.diariaCentavos ?? 0)
  const escalados = comATroca(evento.escalados, troca, diaria)
  // `comATroca` returns the same array when this exchange is already in the team, so repeating it
  // adds neither a second person nor a second entry.
  if (escalados === evento.escalados) return semMudanca(evento)
  // `em` dates the entry, not `agora`, because `trocaDecidida` recognises a handled exchange by
  // that moment and `prestadorId`. With another date it would still look pending.
  const entrada = substituidoId
    ? novaEntradaDoHistorico(autor, em, 'substituir', {
        prestadorId,
        saiu: substituidoNome ?? undefined,
        entrou: prestadorNome,
      })
    : novaEntradaDoHistorico(autor, em, 'incluir', { prestadorId, entrou: prestadorNome, funcao })
  return { ok: true, evento: { ...evento, escalados: [...escalados] }, entradas: [entrada] }
}

type MudancaDe<A extends MudancaNaEquipe['acao']> = Extract<MudancaNaEquipe, { acao: A }>

/** O que cada gesto faz à equipe guardada: o computador e o aplicativo chamam a mesma conta. */
export function mudarEquipe(
  evento: Evento,
  mudanca: MudancaNaEquipe | MudancaDaPorta,
  contexto: Contexto,
): EquipeMudada {
  // No default branch: with strict null checks, an action added to the union without a case here
  // fails to compile, as the function could end without a result.
  switch (mudanca.acao) {
    case 'responder':
      return responder(evento, mudanca, contexto)
    case 'marcarConvidados':
      return marcarConvidados(evento, contexto)
    case 'trocarFuncao':
      return trocarFuncao(evento, mudanca, contexto)
    case 'aceitarDisponivel':
      return aceitarDisponivel(evento, mudanca, contexto)
    case 'descartarDisponivel':
      return descartarDisponivel(evento, mudanca, contexto)
    case 'substituir':
      return substituir(evento, mudanca, contexto)
  }
}

/*
 * Decides what a person can be asked about one evento and turns the answer into a change of
 * `escalados` or `disponiveis`. responderAoConvite runs situacaoNoConvite again on the lists it
 * receives, so an answer sent from an old page is judged by those lists and not by what the page
 * showed. It does not consult conviteAberto, which the caller has to check separately. The lists
 * are copied, not altered, and saving the returned `mudanca` is up to the caller.
 */
import { cabeDeVolta } from '../escalar/lugarNaEquipe'
import { equipeQueConta } from '../noite/contasDaNoite'
import { fimPrevistoDoEvento } from '../noite/horasDaNoite'
import { fichaImpedida } from '../prestadores/fichaImpedida'
import type { Disponivel, Escalado, Evento } from '../tipos'

export type RespostaAoConvite =
  { resposta: 'confirmado' } | { resposta: 'recusado'; motivo: string } | { resposta: 'disponivel'; funcao: string }

interface Pessoa {
  id: string
  nome: string
  funcoes: readonly string[]
  status?: string
}

const CADASTRO_NAO_LIBERADO = 'O seu cadastro não está liberado para este evento. Fale com a coordenação.'

export type SituacaoNoConvite =
  | { situacao: 'escalado'; funcao: string; confirmacao: Escalado['confirmacao'] | null }
  | { situacao: 'fora' }
  | { situacao: 'pode-se-oferecer'; funcoes: string[] }
  | { situacao: 'na-fila'; funcao: string }

type Noite = Pick<Evento, 'modoConvite' | 'escalados' | 'disponiveis' | 'vagas'>

/** O que a pessoa é nesta noite: é disso que sai o que a página lhe pergunta. */
export function situacaoNoConvite(
  { modoConvite, escalados, disponiveis, vagas }: Noite,
  pessoa: Pessoa,
): SituacaoNoConvite {
  // Quem foi trocado na porta já não está na equipe.
  const escalado = equipeQueConta({ escalados }).find(e => e.prestadorId === pessoa.id)
  // The order of these checks matters: someone in the team is 'escalado' whatever the modoConvite,
  // even if the same id is still in `disponiveis`.
  if (escalado) return { situacao: 'escalado', funcao: escalado.funcao, confirmacao: escalado.confirmacao ?? null }
  if (modoConvite !== 'disponibilidade') return { situacao: 'fora' }
  const naFila = disponiveis?.find(d => d.prestadorId === pessoa.id)
  if (naFila) return { situacao: 'na-fila', funcao: naFila.funcao }
  // Repeated and blank functions collapse: vagas for 'A', 'A' and '' give ['A'].
  const pedidas = [...new Set(vagas.map(v => v.funcao).filter(Boolean))]
  // This can be empty while the situation is still 'pode-se-oferecer': with ['A'] wanted and a
  // person who only does 'B', there is nothing to offer and responderAoConvite refuses.
  const dela = pedidas.filter(funcao => pessoa.funcoes.includes(funcao))
  // Uma noite ainda sem vagas desenhadas recebe ofertas em qualquer função da pessoa.
  return { situacao: 'pode-se-oferecer', funcoes: pedidas.length ? dela : [...pessoa.funcoes] }
}

/**
 * Without a planned end, infinity takes its place and time alone does not close the invitation.
 * The comparison is strict, so the exact end instant still counts as open; `agora` is in
 * milliseconds.
 */
export const conviteAberto = (
  evento: Pick<Evento, 'data' | 'horaChegada' | 'horaInicio' | 'horaFim' | 'status' | 'encerradoEm'>,
  agora = Date.now(),
): boolean =>
  evento.status !== 'Cancelado' &&
  evento.status !== 'Encerrado' &&
  !evento.encerradoEm &&
  !((fimPrevistoDoEvento(evento) ?? Number.POSITIVE_INFINITY) < agora)

export function responderAoConvite(
  evento: Noite,
  pessoa: Pessoa,
  pedida: RespostaAoConvite,
  agora: string,
): { mudanca: Partial<Pick<Evento, 'escalados' | 'disponiveis'>> } | { problema: string } {
  // A refusal skips this check, so a person whose ficha is barred can still say no.
  if (pedida.resposta !== 'recusado' && fichaImpedida(pessoa)) return { problema: CADASTRO_NAO_LIBERADO }
  const atual = situacaoNoConvite(evento, pessoa)
  if (pedida.resposta === 'disponivel') {
    // A repeated offer succeeds with an empty change, so a second tap neither queues the person
    // twice nor replaces the first `funcao` and `em`.
    if (atual.situacao === 'na-fila') return { mudanca: {} }
    if (atual.situacao !== 'pode-se-oferecer') return { problema: 'Você já está na equipe deste evento.' }
    if (!atual.funcoes.includes(pedida.funcao)) return { problema: 'Este evento não tem vaga na sua função.' }
    const novo: Disponivel = { prestadorId: pessoa.id, nome: pessoa.nome, funcao: pedida.funcao, em: agora }
    return { mudanca: { disponiveis: [...(evento.disponiveis ?? []), novo] } }
  }
  if (atual.situacao !== 'escalado') return { problema: 'Você não está mais na equipe deste evento.' }
  const eu = evento.escalados.find(e => e.prestadorId === pessoa.id)!
  if (pedida.resposta === 'confirmado' && !cabeDeVolta(evento, eu).pode)
    return { problema: 'Outra pessoa já ficou com a sua vaga. Se ainda pode trabalhar, fale com a coordenação.' }
  // A blank reason becomes null. 'confirmado' writes null as well, which clears the reason left by
  // an earlier refusal.
  const motivoRecusa = pedida.resposta === 'recusado' ? pedida.motivo.trim() || null : null
  return {
    mudanca: {
      escalados: evento.escalados.map(e =>
        e.prestadorId === pessoa.id
          ? { ...e, confirmacao: pedida.resposta, respondidoEm: agora, motivoRecusa, viaLink: true }
          : e,
      ),
    },
  }
}

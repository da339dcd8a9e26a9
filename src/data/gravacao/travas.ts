/*
 * Holds the catalogue of locks and records who released one, for which target and why. A release
 * is a document keyed by lock name and by the `colecao/id` text from `alvoDaTrava`, so writer and
 * reader must build that text the same way. The reason's length is checked by a separate call,
 * made before `liberarTrava` writes. Readers subscribe by target alone, then `ultimaLiberacao`
 * narrows the list to one lock.
 */
import { gravarDocumento, horaDoServidor, onde } from '@nuvem/cliente/banco'
import type { Instante } from '@nuvem/comum/valores'
import { lerAtorAtual } from '@/sessao/atual'
import { useCollection } from '../leituras/ganchos'
import { novoDocumento, semColecao } from '../leituras/referencias'

interface Trava {
  titulo: string
  liberavel: boolean
  oQueALiberacaoFaz?: string
  porqueNaoLibera?: string
}

/** O que o sistema segura até alguém com esse direito assumir, com o nome e o motivo. */
export const TRAVAS: Readonly<Record<string, Trava>> = {
  'rescisao.estabilidade-convencional': {
    titulo: 'Garantia de emprego da convenção coletiva',
    liberavel: true,
    oQueALiberacaoFaz:
      'deixa registrar a saída mesmo com a garantia em vigor. A indenização do período, quando devida, continua sendo da empresa.',
  },
  'beneficio.vr-sem-valor': {
    titulo: 'Vale-refeição sem valor',
    liberavel: false,
    porqueNaoLibera: 'Não há o que liberar: falta um valor, e ele se preenche pelos passos acima.',
  },
  'beneficio.va-sem-valor': {
    titulo: 'Vale-alimentação sem valor',
    liberavel: false,
    porqueNaoLibera: 'Não há o que liberar: falta um valor, e ele se preenche pelos passos acima.',
  },
}

/** Coleção `liberacoes_de_trava`: entra uma vez e não muda mais. */
export interface LiberacaoDeTrava {
  id: string
  trava: string
  alvo: string
  motivo: string
  porUid: string
  porNome: string | null
  em: Instante
}

const COLECAO = 'liberacoes_de_trava'
const MENOR_MOTIVO = 10

/** O registro que a trava guarda, como um texto só. */
export const alvoDaTrava = (colecao: string, id: string): string => `${colecao}/${id}`

/**
 * Returns null when the reason will do, otherwise the sentence to show. Outer spaces don't count:
 * "  ok  " measures 2 and is refused, while exactly 10 characters pass.
 */
export const validarMotivoDaLiberacao = (motivo: string): string | null =>
  motivo.trim().length < MENOR_MOTIVO
    ? `Escreva o motivo da liberação (pelo menos ${MENOR_MOTIVO} letras) — fica no histórico, com o seu nome.`
    : null

interface PedidoDeLiberacao {
  trava: string
  alvo: string
  motivo: string
  porNome?: string | null
}

/**
 * The uid comes from the session, not from the request, and without one it throws before anything
 * is written. An empty `porNome` is stored as null.
 */
export async function liberarTrava({ trava, alvo, motivo, porNome }: PedidoDeLiberacao): Promise<string> {
  const porUid = lerAtorAtual()?.uid
  if (!porUid) throw new Error('Entre no sistema para liberar.')
  const ref = novoDocumento(COLECAO)
  await gravarDocumento(ref, {
    trava,
    alvo,
    motivo: motivo.trim().slice(0, 500),
    porUid,
    porNome: porNome?.slice(0, 120) || null,
    em: horaDoServidor(),
  })
  return ref.id
}

/** As liberações de um alvo, ao vivo; alvo vazio não lê nada. */
function useLiberacoes(alvo: string): { data: LiberacaoDeTrava[]; carregando: boolean } {
  // The hook runs even for an empty target, because React needs the same hooks on every render.
  const { data, carregando } = useCollection<LiberacaoDeTrava>(alvo ? COLECAO : semColecao, onde('alvo', '==', alvo))
  return { data, carregando }
}

export { useLiberacoes as liberacoesDoAlvo }

/**
 * Goes by position, without comparing `em`: it yields the newest only if the list comes oldest
 * first.
 */
export const ultimaLiberacao = (
  liberacoes: readonly LiberacaoDeTrava[],
  trava: string,
  alvo: string,
): LiberacaoDeTrava | undefined => liberacoes.findLast(l => l.trava === trava && l.alvo === alvo)

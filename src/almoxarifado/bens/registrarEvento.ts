import { agoraEmMs, paraMs } from '@/data/calendario/fuso'
import { criarComId } from '@/data/gravacao/itens'
import { novoDocumento } from '@/data/leituras/referencias'
import type { Ativo } from '../tipos'
import { type AutorDoEvento, type DadosDoEvento, montarEventoDoAtivo } from './montarEvento'

const EVENTOS = 'ativos_eventos'

/** Quanto o relógio deste aparelho anda atrasado, pelo que já se viu. */
let atrasoMs = 0

/**
 * O instante do que se registra agora: depois de tudo o que já se sabe do bem. Num aparelho cinco minutos atrasado, a
 * devolução ficaria antes da entrega, e o bem continuaria com quem o devolveu.
 */
export function agoraNaVidaDoBem({ movidoEm, vistoEm, baixadoEm }: Ativo): string {
  const ultimo = Math.max(...[movidoEm, vistoEm, baixadoEm].map(instante => paraMs(instante) ?? 0))
  atrasoMs = Math.max(atrasoMs, ultimo + 1 - agoraEmMs())
  return new Date(agoraEmMs() + atrasoMs).toISOString()
}

/** Para quem está na rua: o id já existe, e `gravacao` pode esperar pela rede. */
export function eventoDoAtivoComId(
  ativo: Ativo,
  dados: DadosDoEvento,
  autor: AutorDoEvento | null | undefined,
  quando = agoraNaVidaDoBem(ativo),
  aoGuardar?: (id: string) => void,
): { id: string; gravacao: Promise<void> } {
  const { id } = novoDocumento(EVENTOS)
  return { id, gravacao: criarComId(EVENTOS, id, montarEventoDoAtivo(ativo, dados, autor, quando), aoGuardar) }
}

/** Grava e espera pelo servidor; devolve o id do evento. O que ele traz consigo grava-se em `aoGuardar`. */
export async function registrarEventoDoAtivo(
  ativo: Ativo,
  dados: DadosDoEvento,
  autor: AutorDoEvento | null | undefined,
  aoGuardar?: (id: string) => void,
  quando?: string,
): Promise<string> {
  const { id, gravacao } = eventoDoAtivoComId(ativo, dados, autor, quando, aoGuardar)
  await gravacao
  return id
}

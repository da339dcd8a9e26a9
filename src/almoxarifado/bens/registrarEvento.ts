import { agoraEmISO } from '@/data/calendario/fuso'
import { criarComId } from '@/data/gravacao/itens'
import { novoDocumento } from '@/data/leituras/referencias'
import type { Ativo } from '../tipos'
import { type AutorDoEvento, type DadosDoEvento, montarEventoDoAtivo } from './montarEvento'

const EVENTOS = 'ativos_eventos'

/** Para quem está na rua: o id já existe, e `gravacao` pode esperar pela rede. */
export function eventoDoAtivoComId(
  ativo: Ativo,
  dados: DadosDoEvento,
  autor: AutorDoEvento | null | undefined,
  quando = agoraEmISO(),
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
): Promise<string> {
  const { id, gravacao } = eventoDoAtivoComId(ativo, dados, autor, agoraEmISO(), aoGuardar)
  await gravacao
  return id
}

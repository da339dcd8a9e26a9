import { agoraEmISO } from '@/data/calendario/fuso'
import { addItem, criarComId, updateItem } from '@/data/gravacao/itens'
import { motivoDoErro } from '@/sessao/erros/frases'
import {
  type CamadaDeTextos,
  camadaDeTextos,
  ID_DOS_TEXTOS_DA_EMPRESA,
  juntarCamadas,
  type ModeloDeTextos,
} from '../propostas/camadas'
import type { TextosPorBloco } from '../propostas/tipos'

export const COLECAO_DOS_TEXTOS = 'propostas_textos'
const COLECAO_DO_HISTORICO = 'propostas_textos_historico'
export const NOME_DOS_TEXTOS_DA_EMPRESA = 'Textos da empresa'

/** Coleção `propostas_textos_historico`: os textos da empresa a cada vez que se salvaram. */
export interface VersaoDosTextos {
  id: string
  alvo: string
  textos: TextosPorBloco
  ocultos: string[] | null
  porUid: string
  porNome: string
  porEmail: string
  em: string
}

export interface AutorDosTextos {
  uid: string
  nome: string
  email: string
}

/** O que está guardado, para se saber se alguém o mudou enquanto se editava. */
export const marcaDaVersao = (
  guardado: Pick<ModeloDeTextos, 'textos' | 'ocultos' | 'nome' | 'descricao'> | undefined,
): string => (guardado ? JSON.stringify([juntarCamadas(guardado), guardado.nome, guardado.descricao ?? '']) : '')

/** Os textos já estão valendo; só a versão deles é que não entrou no histórico. */
export class HistoricoNaoGravado extends Error {}

export async function salvarTextosDaEmpresa(
  camada: CamadaDeTextos,
  existe: boolean,
  { uid, nome, email }: AutorDosTextos,
): Promise<void> {
  const em = agoraEmISO()
  const { textos, ocultos } = camadaDeTextos(camada)
  const registro = {
    tipo: 'empresa',
    nome: NOME_DOS_TEXTOS_DA_EMPRESA,
    textos,
    ocultos,
    atualizadoPor: nome,
    atualizadoEm: em,
  }
  const versao: Omit<VersaoDosTextos, 'id'> = {
    alvo: ID_DOS_TEXTOS_DA_EMPRESA,
    textos,
    ocultos,
    porUid: uid,
    porNome: nome,
    porEmail: email,
    em,
  }
  // Na fila ao mesmo tempo: sem rede, a versão que esperasse pelos textos se perderia ao fechar a página.
  const [gravados, contados] = await Promise.allSettled([
    existe
      ? updateItem(COLECAO_DOS_TEXTOS, ID_DOS_TEXTOS_DA_EMPRESA, registro)
      : criarComId(COLECAO_DOS_TEXTOS, ID_DOS_TEXTOS_DA_EMPRESA, registro),
    addItem(COLECAO_DO_HISTORICO, versao),
  ])
  if (gravados.status === 'rejected') throw gravados.reason
  if (contados.status === 'fulfilled') return
  const { reason: cause } = contados
  const frase = `Textos salvos, mas o histórico não registrou esta versão: ${motivoDoErro(cause)}`
  throw new HistoricoNaoGravado(frase, { cause })
}

export interface ModeloDeTextosAberto {
  /** Nulo enquanto não foi salvo. */
  id: string | null
  nome: string
  descricao: string
  camada: CamadaDeTextos
}

/** O que impede de salvar o modelo, ou nulo. */
export function problemaNoNome(
  { id, nome }: Pick<ModeloDeTextosAberto, 'id' | 'nome'>,
  modelos: readonly Pick<ModeloDeTextos, 'id' | 'nome'>[],
): string | null {
  const escrito = nome.trim()
  if (!escrito) return 'Dê um nome ao modelo — é por ele que o vendedor escolhe.'
  const igual = modelos.some(outro => outro.id !== id && outro.nome.trim().toLowerCase() === escrito.toLowerCase())
  return igual ? `Já existe um modelo chamado "${escrito}".` : null
}

/** `existe` diz se ele ainda está guardado: o que um colega apagou enquanto se editava volta, com o que se escreveu. */
export async function salvarModeloDeTextos(
  { id, nome, descricao, camada }: ModeloDeTextosAberto,
  existe: boolean,
  daEmpresa: ModeloDeTextos | undefined,
  autor: Pick<AutorDosTextos, 'nome'>,
): Promise<ModeloDeTextos> {
  const registro = {
    tipo: 'modelo' as const,
    nome: nome.trim(),
    descricao: descricao.trim(),
    ...camadaDeTextos(camada, daEmpresa),
    atualizadoPor: autor.nome,
    atualizadoEm: agoraEmISO(),
  }
  if (!id) return { id: await addItem(COLECAO_DOS_TEXTOS, registro), ...registro }
  if (existe) await updateItem(COLECAO_DOS_TEXTOS, id, registro)
  else await criarComId(COLECAO_DOS_TEXTOS, id, registro)
  return { id, ...registro }
}

import { onde } from '@nuvem/cliente/banco'
import { paraMs } from '@/data/calendario/fuso'
import { lerDocumentoAtual } from '@/data/gravacao/leituraAnterior'
import { estadoDasLeituras, seTiverAcesso } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { podeLerColecao } from '@/data/leituras/portao'
import { semColecao } from '@/data/leituras/referencias'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { comARespostaNoPapel } from '@/data/papel/blocos'
import { COLECAO_PAPEIS_RESPONDIDOS } from '@/data/papel/papeisRespondidos'
import { useAuth } from '@/sessao/contexto'
import {
  COLECAO_DOCUMENTOS_PUBLICADOS,
  type DocumentoPublicado,
  devolverLogoDaEmpresa,
  respondeAoMesmo,
} from './publicado'
import { fraseDaResposta, type RespostaAUmPapel } from './respostas'

/** Um papel que a pessoa respondeu: o que está no portal, ou um que deu lugar a outro. */
export interface CopiaRespondida {
  /** A coleção em que está inteiro. */
  colecao: string
  id: string
  /** O do papel no portal, que as versões dele têm em comum. */
  documentoId: string
  tipo: string
  referencia?: string
  ciencia: RespostaAUmPapel
}

const daMaisNova = (copias: readonly CopiaRespondida[]): CopiaRespondida[] =>
  copias.toSorted((a, b) => (paraMs(b.ciencia.em) ?? 0) - (paraMs(a.ciencia.em) ?? 0))

function useDaPessoa<C extends 'papeis_respondidos_resumos' | 'respostas_dos_publicados'>(
  colecao: C,
  funcionarioId: string,
) {
  const { ator } = useAuth()
  const podeLer = !!ator && podeLerColecao(colecao, ator) === 'assina'
  return useCollection(podeLer ? colecao : semColecao, onde('funcionarioId', '==', funcionarioId))
}

const osQueDeramLugar = (
  guardados: ReturnType<typeof useDaPessoa<'papeis_respondidos_resumos'>>['data'],
): CopiaRespondida[] =>
  guardados.flatMap(({ ciencia, ...papel }) =>
    ciencia ? { ...papel, colecao: COLECAO_PAPEIS_RESPONDIDOS, ciencia } : [],
  )

/** Os papéis respondidos que deram lugar a outros, com os que ainda estão no portal, da resposta mais nova para a mais antiga. */
export function useCopiasRespondidas(
  funcionarioId: string,
  noPortal: readonly CopiaRespondida[] = [],
): CopiaRespondida[] {
  const guardados = useDaPessoa('papeis_respondidos_resumos', funcionarioId).data
  return daMaisNova([...noPortal, ...osQueDeramLugar(guardados)])
}

/** `lidos` espera por eles: antes de chegarem, um papel já respondido sairia com a linha da assinatura vazia. */
export function useDocumentosRespondidos(funcionarioId: string): {
  copias: CopiaRespondida[]
  lidos: () => Promise<CopiaRespondida[]>
} {
  const publicados = useDaPessoa('respostas_dos_publicados', funcionarioId)
  const guardados = useDaPessoa('papeis_respondidos_resumos', funcionarioId)
  const noPortal = publicados.data.flatMap(({ id, ciencia, ...papel }) =>
    ciencia ? { ...papel, id, documentoId: id, colecao: COLECAO_DOCUMENTOS_PUBLICADOS, ciencia } : [],
  )
  const copias = daMaisNova([...noPortal, ...osQueDeramLugar(guardados.data)])
  const leitura = estadoDasLeituras(seTiverAcesso(publicados), seTiverAcesso(guardados))
  return { copias, lidos: useDepoisDeLer(leitura, () => copias) }
}

type Guardado = Pick<DocumentoPublicado, 'html' | 'hash'>

const lerPapel = async ({ colecao, id }: CopiaRespondida) =>
  (await lerDocumentoAtual(colecao, id)) as unknown as Guardado | null

function comResposta({ html, hash }: Guardado, { tipo, ciencia }: CopiaRespondida, logo: string | null | undefined) {
  const linhas = [
    `${fraseDaResposta(tipo, ciencia)}, no Portal do Colaborador`,
    ciencia.ressalva ?? '',
    `Código ${(ciencia.hash || hash).slice(0, 12)}`,
  ]
  return comARespostaNoPapel(devolverLogoDaEmpresa(html, logo), linhas)
}

/** O papel como a pessoa o leu, com a resposta no lugar em que assinaria. */
export async function papelRespondido(copia: CopiaRespondida, logo: string | null | undefined): Promise<string> {
  const guardado = await lerPapel(copia)
  if (!guardado) throw new Error('Este papel já não está guardado.')
  return comResposta(guardado, copia, logo)
}

/** O que a pessoa respondeu, se ainda diz o mesmo que o papel de agora; senão, o de agora. */
export async function oRespondidoOuODeAgora(
  deAgora: string,
  copias: readonly CopiaRespondida[],
  logo: string | null | undefined,
): Promise<string> {
  for (const copia of copias) {
    const guardado = await lerPapel(copia)
    if (guardado && respondeAoMesmo(copia.tipo, guardado.html, deAgora)) return comResposta(guardado, copia, logo)
  }
  return deAgora
}

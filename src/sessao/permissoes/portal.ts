import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import type { Ator } from './ator'
import { type ColecaoConhecida, SEM_VINCULO } from './dados'

const doColaborador = ({ funcionarioId }: Ator): Filtro => ['funcionarioId', '==', funcionarioId ?? SEM_VINCULO]

/** O que o colaborador lê no portal: só o que é dele. */
const LINHAS: Partial<Record<ColecaoConhecida, (quem: Ator, porId?: boolean) => Filtro | null>> = {
  contracheques: doColaborador,
  contracheques_adesao: ({ uid }) => [CAMPO_ID, '==', uid],
  documentos_publicados: doColaborador,
  respostas_dos_publicados: doColaborador,
  papeis_respondidos: doColaborador,
  papeis_respondidos_resumos: doColaborador,
  // Os papéis de uma empresa anterior citam o id dela, e abrem com a sua marca; listar as empresas, ninguém lista.
  portal_marcas: ({ portal }, porId) => (porId ? null : [CAMPO_ID, '==', portal?.empresaId ?? SEM_VINCULO]),
  portal_pessoas: ({ funcionarioId }) => [CAMPO_ID, '==', funcionarioId ?? SEM_VINCULO],
}

/** Nulo para quem não é do portal e para o que o portal não mostra. */
export const linhaNoPortal = (colecao: ColecaoConhecida, quem: Ator, porId?: boolean): Filtro[] | null => {
  const linha = quem.tipo === 'portal' && LINHAS[colecao]
  if (!linha) return null
  const filtro = linha(quem, porId)
  return filtro ? [filtro] : []
}

/** Com o acesso desligado, o colaborador ainda lê o registro que o diz, para saber por que nada mais abre. */
export const podeLerNoPortal = (colecao: string, { tipo, portal }: Ator): boolean =>
  tipo !== 'portal' || !!portal || colecao === 'portal_pessoas'

/** Se é a própria pessoa que age, pelo portal ou por uma entrada do escritório ligada à ficha dela. */
export const ehDaPropriaPessoa = ({ perfil, portal }: Ator, funcionarioId: unknown): boolean =>
  !!funcionarioId && (perfil?.funcionarioId === funcionarioId || portal?.funcionarioId === funcionarioId)

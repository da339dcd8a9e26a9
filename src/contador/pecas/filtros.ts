import { nomeDaOpcao, type Opcoes } from '@/data/ui/listas/opcoes'
import type { ChaveDaTela } from '../catalogo'

export type Filtros = Record<string, string | undefined>

export interface DefinicaoDeFiltro {
  chave: string
  rotulo: string
  opcoes: Opcoes
  /** O nome da opção vazia. Nulo: o filtro sempre tem um valor. */
  todas?: string | null
}

const ROTULOS = {
  busca: 'Busca',
  aba: 'Aba',
  situacao: 'Situação',
  vez: 'De quem é a vez',
  competencia: 'Competência',
  lote: 'Publicação',
}
type ChaveDoFiltro = keyof typeof ROTULOS

/** Além da busca, que toda lista tem. */
const FILTROS_DAS_TELAS: Partial<Record<ChaveDaTela, ChaveDoFiltro[]>> = {
  solicitacoes: ['situacao', 'vez'],
  publicacoes: ['aba', 'lote', 'situacao'],
  empresas: ['lote'],
  tributos: ['lote'],
  retencoes: ['lote'],
  servicos: ['lote'],
  folha: ['lote'],
  contratos: ['lote'],
  contas: ['situacao', 'lote'],
  agenda: ['situacao', 'competencia'],
  fechamento: ['competencia'],
  exportacoes: ['competencia'],
  consultas: ['aba', 'competencia'],
  ajuda: ['aba'],
}

/** O que o endereço diz a esta lista, e o aviso do que ele trouxe e ela não conhece. */
export function lerFiltros(tela: ChaveDaTela, endereco: URLSearchParams): { filtros: Filtros; aviso: string | null } {
  const daTela: string[] = ['busca', ...(FILTROS_DAS_TELAS[tela] ?? [])]
  const pedidos = [...endereco].filter(([chave, valor]) => valor && Object.hasOwn(ROTULOS, chave))
  const estranhos = pedidos
    .filter(([chave]) => !daTela.includes(chave))
    .map(([chave, valor]) => `O filtro "${ROTULOS[chave as ChaveDoFiltro]}: ${valor}"`)
  return {
    filtros: Object.fromEntries(pedidos.filter(([chave]) => daTela.includes(chave))),
    aviso: estranhos.length
      ? `${estranhos.join(' e ')} do link não existe nesta lista — mostrando sem ${estranhos.length > 1 ? 'eles' : 'ele'}.`
      : null,
  }
}

const MAXIMO_DE_FILTROS = 20

export const filtrosEmUso = (filtros: Filtros): Record<string, string> =>
  Object.fromEntries(
    Object.entries(filtros)
      .flatMap(([chave, valor]) => (valor && chave !== 'empresa' ? [[chave, valor]] : []))
      .slice(0, MAXIMO_DE_FILTROS),
  )

/** Os filtros que se podem tirar, como a pessoa os lê. */
export function filtrosAtivos(definicoes: readonly DefinicaoDeFiltro[], filtros: Filtros) {
  const busca: DefinicaoDeFiltro = { chave: 'busca', rotulo: ROTULOS.busca, opcoes: [] }
  return [busca, ...definicoes].flatMap(({ chave, rotulo, opcoes, todas }) => {
    const valor = filtros[chave]
    const nome = (valor && nomeDaOpcao(opcoes, valor)) ?? valor
    return valor && todas !== null ? { chave, texto: `${rotulo}: ${nome}` } : []
  })
}

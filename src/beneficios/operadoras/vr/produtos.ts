/*
 * Decides which VR product an order uses and whether it may go out. The settings name a product
 * for each vale, with a default when blank; produtoVRDoPedido checks it against the contract and
 * the kind of card, and avisoDoPatEDoProduto against the company's PAT status. The first can block
 * the order, the second only warns.
 */
import type { TipoDeVale } from '../../tipos'
import type { DadosDaOperadora } from '../tipos'
import { normalizarCodigo } from '../valores'

interface ProdutoDaVR {
  nome: string
  /** O vale de que é o cartão; o de cultura não serve a nenhum. */
  vale: TipoDeVale | null
  /** O outro produto em que a mesma empresa poderia comprar. */
  irmao: string | null
  noPortal: string
}

/**
 * Builds the key and the portal text from one code, so the two cannot drift apart.
 */
const produto = (
  codigo: string,
  nome: string,
  vale: TipoDeVale | null,
  irmao: string | null,
): [string, ProdutoDaVR] => [
  codigo,
  { nome, vale, irmao, noPortal: `No portal, ao subir o arquivo, escolha o produto ${nome} (${codigo}).` },
]

export const PRODUTOS_DA_VR: ReadonlyMap<string, ProdutoDaVR> = new Map([
  produto('VBR', 'Refeição', 'VR', 'AXR'),
  produto('VBA', 'Alimentação', 'VA', 'AXA'),
  produto('AXR', 'Auxílio Refeição', 'VR', 'VBR'),
  produto('AXA', 'Auxílio Alimentação', 'VA', 'VBA'),
  produto('VBC', 'VR Cultura', null, null),
])

export const PRODUTO_PADRAO: Readonly<Record<TipoDeVale, string>> = { VR: 'VBR', VA: 'VBA' }
export const CAMPO_DO_PRODUTO = { VR: 'vrProduto', VA: 'vaProduto' } as const

/**
 * A code outside PRODUTOS_DA_VR is returned as it stands; produtoVRDoPedido is what stops it.
 */
export const produtoDoVale = (vale: TipoDeVale, dados: DadosDaOperadora): string =>
  normalizarCodigo(dados[CAMPO_DO_PRODUTO[vale]]) || PRODUTO_PADRAO[vale]

export const descricaoDoProduto = (codigo: string): string =>
  `${PRODUTOS_DA_VR.get(codigo)?.nome ?? 'produto desconhecido'} (${codigo})`

/**
 * With an empty list, produtoVRDoPedido skips the contract check instead of refusing every
 * product.
 */
export const produtosContratados = ({ vrProdutosContratados: codigos }: DadosDaOperadora): string[] =>
  Array.isArray(codigos) ? codigos.map(normalizarCodigo).filter(Boolean) : []

/**
 * Anything but a single VR or VA means both.
 */
export const valesPedidosNaVR = ({ vrBeneficios }: DadosDaOperadora): TipoDeVale[] =>
  vrBeneficios === 'VR' || vrBeneficios === 'VA' ? [vrBeneficios] : ['VR', 'VA']

export function produtoVRDoPedido(
  vale: TipoDeVale,
  dados: DadosDaOperadora,
): { produto: string; aviso: string | null; bloqueia: boolean } {
  const produto = produtoDoVale(vale, dados)
  const descricao = descricaoDoProduto(produto)
  const contratados = produtosContratados(dados)
  // Null for the culture card and undefined for an unknown code; neither equals a vale, so both
  // end in a block.
  const doCartao = PRODUTOS_DA_VR.get(produto)?.vale
  const bloqueio = (aviso: string) => ({ produto, aviso, bloqueia: true })
  if (contratados.length && !contratados.includes(produto))
    return bloqueio(
      `o pedido de ${vale === 'VA' ? 'VALE-ALIMENTAÇÃO' : 'VALE-REFEIÇÃO'} sairia com ${descricao}, e este produto não está entre os produtos do contrato desta empresa com a VR (${contratados.join(', ')}) — marque-o em Parâmetros DP → Benefícios → VR → Essencial, ou escolha o produto do ${vale} entre os do contrato.`,
    )
  if (doCartao === vale) return { produto, aviso: null, bloqueia: false }
  if (vale === 'VA')
    return bloqueio(
      `o pedido é de VALE-ALIMENTAÇÃO e o produto escolhido para o VA é ${descricao} — o crédito cairia no cartão errado. Troque em Parâmetros DP → Dados das operadoras → "Produto do vale-alimentação (VA)".`,
    )
  // The two vales are not treated alike: VR on a VBA card goes through with a notice, while VA on
  // a VBR card was already blocked above.
  if (doCartao !== 'VA')
    return bloqueio(
      `o pedido é de VALE-REFEIÇÃO e o produto escolhido é ${descricao} — o crédito cairia no cartão errado. Troque em Parâmetros DP → Dados das operadoras → "Produto contratado".`,
    )
  const aviso = `o VR desta empresa sai como ${descricao}: a convenção pode permitir ticket alimentação no lugar do refeição (asseio do Rio, cl. 21ª) — confira se é isso que o contrato com a operadora diz.`
  return { produto, aviso, bloqueia: false }
}

/** `noPat` indefinido: ninguém disse ainda se a empresa é inscrita. */
export function avisoDoPatEDoProduto(dados: DadosDaOperadora, noPat: boolean | undefined): string | null {
  if (typeof noPat !== 'boolean') return null
  // The set keeps a product chosen for both vales from being listed twice.
  const produtos = new Set(valesPedidosNaVR(dados).map(vale => produtoDoVale(vale, dados)))
  // Inside PAT the Auxílio products are the odd ones, outside it the Refeição and Alimentação
  // ones. With noPat true, VBR and AXA give only AXA.
  const estranhos = [...produtos].filter(codigo => (noPat ? ['AXA', 'AXR'] : ['VBA', 'VBR']).includes(codigo))
  if (!estranhos.length) return null
  return `esta empresa está marcada como ${noPat ? 'inscrita no' : 'fora do'} PAT e o pedido da VR sai com produto ${noPat ? 'Auxílio' : 'Alimentação/Refeição'} (${estranhos.join(', ')}) — confira com o contador qual produto a empresa usa.`
}

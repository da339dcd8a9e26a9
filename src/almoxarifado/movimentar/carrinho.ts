import { type Dia, somarDias } from '@/data/calendario/dias'
import { tamanhoDaPessoa } from '../itens/tamanhoDaPessoa'
import { lerCodigoDoAlmox } from '../saldos/codigos'
import { emMilesimos, quantidadeDigitada, quantosPorExtenso } from '../saldos/quantidades'
import { chaveDaLinha, saldoNoLocalETamanho, saldosPorTamanho } from '../saldos/saldo'
import { DIAS_DO_EMPRESTIMO } from '../saldos/vocabulario'
import type {
  CondicaoDaDevolucao,
  DestinoDoAlmoxarifado,
  ItemDoAlmoxarifado,
  SaldoDoAlmoxarifado,
  TamanhosDaPessoa,
  TipoDeMovimentoDoAlmoxarifado,
} from '../tiposDoMaterial'

/** Um item enquanto se preenche um documento. */
export interface LinhaDoCarrinho {
  chave: string
  itemId: string
  tamanho: string | null
  /** Como se digitou, com vírgula. */
  quantidade: string
  devolverAte?: Dia
  estado?: CondicaoDaDevolucao
  /** Só de ajustes: achou-se a mais ou a menos. */
  sinal?: 1 | -1
  custoCentavos?: number | null
  lote?: string
  validadeLote?: Dia
}

let linhasFeitas = 0
const novaChaveDaLinha = (): string => `l${Date.now().toString(36)}${++linhasFeitas}`

export const emTexto = (quantidade: number): string => String(emMilesimos(quantidade)).replace('.', ',')

/** O que uma linha pede, sem sinal; 0 para o que não se lê. */
export const quantidadeNoCarrinho = ({ quantidade }: Pick<LinhaDoCarrinho, 'quantidade'>): number =>
  Math.abs(quantidadeDigitada(quantidade) ?? 0)

/** Os da grade e os que saíram dela, mas ainda têm saldo. */
export const tamanhosDoItem = (item: ItemDoAlmoxarifado, saldo: SaldoDoAlmoxarifado | undefined): string[] =>
  saldosPorTamanho(item, saldo).flatMap(deTal =>
    deTal.tamanho && (deTal.saldo !== 0 || item.grade?.includes(deTal.tamanho)) ? deTal.tamanho : [],
  )

export interface ContextoDoCarrinho {
  tipo: TipoDeMovimentoDoAlmoxarifado
  destino: DestinoDoAlmoxarifado | null
  hoje: Dia
  saldos: ReadonlyMap<string, SaldoDoAlmoxarifado>
  /** Pelo id do colaborador. */
  tamanhosPorPessoa: ReadonlyMap<string, TamanhosDaPessoa>
}

const diaDaVolta = ({ natureza, devolucaoDias }: ItemDoAlmoxarifado, { tipo, destino, hoje }: ContextoDoCarrinho) =>
  tipo === 'saida' && destino?.tipo === 'pessoa' && natureza === 'emprestimo'
    ? somarDias(hoje, devolucaoDias && devolucaoDias > 0 ? devolucaoDias : DIAS_DO_EMPRESTIMO)
    : undefined

const tamanhoDoDestino = (item: ItemDoAlmoxarifado, { destino, tamanhosPorPessoa }: ContextoDoCarrinho) =>
  destino?.tipo === 'pessoa' ? tamanhoDaPessoa(item, tamanhosPorPessoa.get(destino.funcionarioId)) : null

export function linhaNova(
  item: ItemDoAlmoxarifado,
  tamanho: string | null,
  quantidade: number,
  contexto: ContextoDoCarrinho,
): LinhaDoCarrinho {
  const devolverAte = diaDaVolta(item, contexto)
  return {
    chave: novaChaveDaLinha(),
    itemId: item.id,
    tamanho,
    quantidade: emTexto(quantidade),
    ...(devolverAte && { devolverAte }),
    ...(contexto.tipo === 'devolucao' && { estado: 'bom' }),
    ...(contexto.tipo === 'ajuste' && { sinal: 1 }),
  }
}

export interface Inclusao {
  linhas: LinhaDoCarrinho[]
  /** A que entrou, ou a que já estava e ganhou uma unidade. */
  linha: LinhaDoCarrinho
}

/** O mesmo item e tamanho, de novo, soma uma unidade. */
export function incluirNoCarrinho(
  linhas: readonly LinhaDoCarrinho[],
  item: ItemDoAlmoxarifado,
  pedido: string | null,
  contexto: ContextoDoCarrinho,
): Inclusao {
  const tamanhos = tamanhosDoItem(item, contexto.saldos.get(item.id))
  const tamanho = pedido && tamanhos.includes(pedido) ? pedido : tamanhoDoDestino(item, contexto)
  const chave = chaveDaLinha({ itemId: item.id, tamanho })
  const lugar = linhas.findIndex(linha => chaveDaLinha(linha) === chave)
  const igual = linhas[lugar]
  if (!igual) {
    const linha = linhaNova(item, tamanho, 1, contexto)
    return { linhas: [...linhas, linha], linha }
  }
  const linha = { ...igual, quantidade: emTexto(quantidadeNoCarrinho(igual) + 1) }
  return { linhas: linhas.with(lugar, linha), linha }
}

/** Os botões de mais e de menos: nunca abaixo de um, nem acima do que se pode entregar. */
export const comPasso = (linha: LinhaDoCarrinho, passo: number, teto = Number.POSITIVE_INFINITY): LinhaDoCarrinho => ({
  ...linha,
  quantidade: emTexto(Math.min(teto, Math.max(1, quantidadeNoCarrinho(linha) + passo))),
})

/** Outra pessoa tem outro tamanho, e o que se lhe empresta tem de voltar. */
export const paraOutroDestino = (
  linhas: readonly LinhaDoCarrinho[],
  itensPorId: ReadonlyMap<string, ItemDoAlmoxarifado>,
  contexto: ContextoDoCarrinho,
): LinhaDoCarrinho[] =>
  linhas.map(linha => {
    const item = itensPorId.get(linha.itemId)
    if (!item || contexto.tipo !== 'saida' || contexto.destino?.tipo !== 'pessoa') return linha
    const devolverAte = linha.devolverAte || diaDaVolta(item, contexto)
    return {
      ...linha,
      tamanho: linha.tamanho ?? tamanhoDoDestino(item, contexto),
      ...(devolverAte && { devolverAte }),
    }
  })

/** O que o carrinho pede de cada item e tamanho, para comparar com o que há. */
export function pedidoPorItem(linhas: readonly LinhaDoCarrinho[]): Map<string, number> {
  const pedido = new Map<string, number>()
  for (const linha of linhas) {
    const chave = chaveDaLinha(linha)
    pedido.set(chave, emMilesimos((pedido.get(chave) ?? 0) + quantidadeNoCarrinho(linha)))
  }
  return pedido
}

/** O que se reservou para a requisição que se atende está à disposição dela. */
export function disponivelNoLocal(
  linha: Pick<LinhaDoCarrinho, 'itemId' | 'tamanho'>,
  saldo: SaldoDoAlmoxarifado | undefined,
  localId: string,
  reservaDaRequisicao?: ReadonlyMap<string, number>,
): number {
  const { saldo: quanto, reservado } = saldoNoLocalETamanho(saldo, localId, linha.tamanho)
  return emMilesimos(quanto - reservado + (reservaDaRequisicao?.get(chaveDaLinha(linha)) ?? 0))
}

export function resumoDoCarrinho(linhas: readonly LinhaDoCarrinho[]): string {
  const unidades = emMilesimos(linhas.reduce((soma, linha) => soma + quantidadeNoCarrinho(linha), 0))
  return `${quantosPorExtenso(linhas.length, 'item', 'itens')} · ${quantosPorExtenso(unidades, 'unidade', 'unidades')}`
}

type LeituraNoCarrinho = { item: ItemDoAlmoxarifado; tamanho: string | null } | { recusa: string }

const LETRAS_A_VISTA = 40

/** O item de um código lido, ou por que ele não entra. */
export function lerParaOCarrinho(
  texto: string,
  itens: readonly ItemDoAlmoxarifado[],
  tipo: TipoDeMovimentoDoAlmoxarifado,
): LeituraNoCarrinho {
  const lido = lerCodigoDoAlmox(texto, itens)
  if (!lido)
    return {
      recusa: `“${texto.trim().slice(0, LETRAS_A_VISTA)}” não é a etiqueta nem o código de barras de um item do almoxarifado.`,
    }
  if (lido.tipo === 'documento')
    return { recusa: 'Este QR é de um comprovante, não de um item. Leia a etiqueta do item.' }
  const item = itens.find(({ id }) => id === lido.itemId)
  if (!item) return { recusa: 'O item desta etiqueta não está no cadastro (pode ter sido apagado).' }
  if (item.ativo === false && tipo !== 'devolucao' && tipo !== 'ajuste')
    return { recusa: `${item.nome} está desativado no cadastro.` }
  return { item, tamanho: lido.tamanho }
}

/*
 * Turns the lines of one order into the list of people arquivosDoMes expects, has the file
 * generated, and compares its total with the sum of the lines. Lines worth nothing on the card are
 * dropped before generation. A difference in totals is only reported in `bate`; the caller decides
 * what to do with it.
 */
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { CabecalhoDoPedido, LinhaDoPedido, LinhasDoPedido } from '../../pedidos/tipos'
import { acertoAplicado, diasNoCartao, valorNoCartao } from '../../pedidos/valorDaLinha'
import { layoutDoPedido } from '../operadoras'
import { arquivosDoMes } from './arquivosDoMes'
import type { AjustesDosArquivos, PessoaDoArquivo } from './tipos'

export const totalNosCartoes = (linhas: readonly LinhaDoPedido[]): number =>
  linhas.reduce((soma, linha) => soma + valorNoCartao(linha), 0)

/** No transporte vai a pessoa inteira, de todos os cartões dela: é o arquivo que a divide de novo. */
function cargaDa(linha: LinhaDoPedido) {
  // Without `vtPessoa` the line's own days and value are used. With it, the whole person's charge
  // is passed on and only the days come from the line.
  const { vtPessoa, ajuste, valorDiaCentavos } = linha
  const dias = diasNoCartao(linha)
  if (!vtPessoa) return { valorDiaCentavos, dias, carregarCentavos: valorNoCartao(linha) }
  // The total is recomputed only when the days were changed: 2000 a day adjusted to 20 days gives
  // 40000 for all cards together. Otherwise the total in `vtPessoa` stands, which need not be day
  // value times days.
  const mudou = ajuste || acertoAplicado(linha).dias
  return { ...vtPessoa, dias, ...(mudou && { carregarCentavos: vtPessoa.valorDiaCentavos * dias }) }
}

const pessoasDoArquivo = (
  { empresaId }: Pick<CabecalhoDoPedido, 'empresaId'>,
  linhas: readonly LinhaDoPedido[],
): PessoaDoArquivo[] =>
  linhas
    .filter(linha => valorNoCartao(linha) > 0)
    .map(linha => ({
      func: { ...linha.ficha, empresaId },
      postoId: linha.postoId,
      postoNome: linha.postoNome,
      ...cargaDa(linha),
    }))

export function conferirArquivoDoPedido(
  pedido: CabecalhoDoPedido,
  { linhas, tabela, integracoes }: LinhasDoPedido,
  { layoutId, ...ajustes }: AjustesDosArquivos & { layoutId?: string; agora: Date },
  baseLegal: BaseParaCalculo,
) {
  const { beneficio, competencia, operadora, modoDeCompra, totais } = pedido
  const { arquivos, bloqueios, fora } = arquivosDoMes(
    {
      ...ajustes,
      beneficio,
      competencia,
      tabela,
      integracoes,
      layoutId: layoutId ?? layoutDoPedido(pedido),
      sistema: beneficio === 'VT' ? operadora : null,
      pessoas: pessoasDoArquivo(pedido, linhas),
    },
    baseLegal,
  )
  // Everybody carries the order's company and transport is limited to its operator, so one group
  // is expected and its first file is taken.
  const [gerado] = arquivos
  // O modo de compra que vale é o do congelamento, e não o que a empresa escolheu depois.
  const arquivo = gerado ? { ...gerado, modoDeCompra, taxa: totais.taxaCentavos ? gerado.taxa : null } : null
  const totalPedidoCentavos = totalNosCartoes(linhas)
  // Without a file the left side is undefined, so `bate` is false even when the lines add up to
  // zero.
  return { arquivo, bloqueios, fora, totalPedidoCentavos, bate: arquivo?.totalArquivoCentavos === totalPedidoCentavos }
}

/*
 * Tries out the operator's file while an order is still being checked, and returns a lock with the
 * reasons when the file would not match. An empty list means there is nothing to hold the order
 * for.
 */
import type { BaseDoPedido } from '../../pedidos/baseDoPedido'
import type { CabecalhoDoPedido, LinhasDoPedido, TravaDoPedido } from '../../pedidos/tipos'
import { arquivoDoTradutor } from './arquivoDoTradutor'
import { ajustesDosArquivos } from './arquivosDoMes'
import { tradutoresDoPedido } from './tradutores'

const MOTIVOS_A_VISTA = 5

/** Descoberto depois da aprovação, um CPF errado obrigaria a reabrir o pedido. */
export function travaDoArquivo(
  pedido: CabecalhoDoPedido,
  linhas: LinhasDoPedido | null,
  { config, empresas, baseLegal }: Pick<BaseDoPedido, 'config' | 'empresas' | 'baseLegal'>,
): TravaDoPedido[] {
  // Orders without lines, in another state or with a zero total are not tested.
  if (!linhas || pedido.estado !== 'conferencia' || !pedido.totais.totalCentavos) return []
  const ajustes = { ...ajustesDosArquivos(config, empresas), agora: new Date() }
  // Without an id, arquivoDoTradutor is left to choose the route; with one, it tries that
  // alternative. The attempts share the same settings and instant.
  const por = (tradutorId?: string) => arquivoDoTradutor(pedido, linhas, { ...ajustes, tradutorId }, baseLegal)
  const principal = por()
  // A missing result does not lock the order, and neither does a file that matches.
  if (!principal || principal.bate) return []
  // De um cartão que o sistema não conhece, não se sabe o formato: basta que algum saia.
  if (
    pedido.operadora === 'outra' &&
    tradutoresDoPedido(pedido)
      .slice(1)
      .some(({ id }) => por(id)?.bate)
  )
    return []

  const { bloqueios, destino, fora } = principal
  // People left out with a zero amount are not mentioned, since they take no money from the file.
  const motivos = [
    ...bloqueios,
    ...fora.flatMap(({ nome, motivo, valorCentavos }) => (valorCentavos ? `${nome}: ${motivo}.` : [])),
  ]
  // Seven reasons show five and then " E mais 2."
  const resto = motivos.length > MOTIVOS_A_VISTA ? ` E mais ${motivos.length - MOTIVOS_A_VISTA}.` : ''
  const saida = destino ? 'preencha os dados da operadora' : 'corrija o cadastro e refaça a conferência'
  const texto = `O arquivo da operadora não sairia: ${motivos.slice(0, MOTIVOS_A_VISTA).join(' ')}${resto} Para resolver: ${saida}.`
  // The destino key is added only when there is one, so the lock has no empty link.
  return [{ chave: 'arquivo', texto, ...(destino && { destino }) }]
}

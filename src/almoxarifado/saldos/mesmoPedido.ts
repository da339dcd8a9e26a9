import type { DocumentoDoAlmoxarifado, DocumentoParaGravar, LinhaParaGravar } from '../tiposDoMaterial'
import { emMilesimos } from './quantidades'
import { chaveDaLinha } from './saldo'
import { chaveDoDestino } from './textosDoDocumento'

const linhasEmTexto = (linhas: readonly LinhaParaGravar[]): string =>
  linhas
    .map(linha => {
      const { quantidade, estado = 'bom', custoUnitarioCentavos, lote, validadeLote } = linha
      return [chaveDaLinha(linha), emMilesimos(quantidade), estado, custoUnitarioCentavos, lote, validadeLote].join('|')
    })
    .join('\n')

type Pedido =
  | DocumentoDoAlmoxarifado
  | (Pick<DocumentoParaGravar, 'localId' | 'destino' | 'linhas'> &
      Partial<Pick<DocumentoParaGravar, 'tipo' | 'localDestinoId'>>)

/** Se o documento, ou a requisição, que já está gravado leva o mesmo material, ao mesmo custo, do mesmo lugar e para o mesmo destino. */
export const mesmoPedido = (pedido: Pedido, gravado: Pedido): boolean =>
  pedido.tipo === gravado.tipo &&
  pedido.localId === gravado.localId &&
  (pedido.localDestinoId ?? null) === (gravado.localDestinoId ?? null) &&
  chaveDoDestino(pedido.destino) === chaveDoDestino(gravado.destino) &&
  linhasEmTexto(pedido.linhas) === linhasEmTexto(gravado.linhas)

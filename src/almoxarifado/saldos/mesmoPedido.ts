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

/** Se o documento já gravado leva o mesmo material, ao mesmo custo, do mesmo lugar e para o mesmo destino. */
export const mesmoPedido = (pedido: DocumentoParaGravar, gravado: DocumentoDoAlmoxarifado): boolean =>
  pedido.tipo === gravado.tipo &&
  pedido.localId === gravado.localId &&
  (pedido.localDestinoId ?? null) === (gravado.localDestinoId ?? null) &&
  chaveDoDestino(pedido.destino) === chaveDoDestino(gravado.destino) &&
  linhasEmTexto(pedido.linhas) === linhasEmTexto(gravado.linhas)

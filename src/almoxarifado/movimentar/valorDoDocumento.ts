import { quantidadeDaLinha } from '../saldos/quantidades'
import type { DocumentoDoAlmoxarifado, LinhaDoDocumento, TipoDeMovimentoDoAlmoxarifado } from '../tiposDoMaterial'

/** Em centavos; nulo quando não se sabe o custo. */
export function valorDaLinha(tipo: TipoDeMovimentoDoAlmoxarifado, linha: LinhaDoDocumento): number | null {
  const custo = tipo === 'entrada' ? linha.custoUnitarioCentavos : linha.custoMedioCentavos
  return Number.isInteger(custo) ? Math.round(quantidadeDaLinha(linha) * custo!) : null
}

/** Do que tem custo conhecido. */
export const valorDoDocumento = ({ tipo, linhas }: Pick<DocumentoDoAlmoxarifado, 'tipo' | 'linhas'>): number =>
  linhas.reduce((soma, linha) => soma + (valorDaLinha(tipo, linha) ?? 0), 0)

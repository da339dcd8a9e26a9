import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import type { AcertoDaContagem, DocumentoDoAlmoxarifado, MovimentoDoAlmoxarifado } from '../tiposDoMaterial'
import { contagemQueAjustou } from './contagem'
import { emMilesimos } from './quantidades'

interface Compra {
  quantidade: number
  custo: number
}

/** O que já se deve, em saldo negativo, não pesa na média. */
export function custoComACompra(medio: number | null, saldo: number, { quantidade, custo }: Compra): number {
  const havia = medio === null ? 0 : Math.max(saldo, 0)
  return Math.round((havia * (medio ?? 0) + quantidade * custo) / (havia + quantidade))
}

type Movimento = Pick<
  MovimentoDoAlmoxarifado,
  | 'documentoId'
  | 'numero'
  | 'tipo'
  | 'delta'
  | 'estorno'
  | 'estornaDocumentoId'
  | 'refaz'
  | 'jaAcertado'
  | 'custoUnitarioCentavos'
>

type Numerado = Pick<MovimentoDoAlmoxarifado, 'numero'>

export const pelaOrdemEmQueEntraram = ({ numero: a }: Numerado, { numero: b }: Numerado): number =>
  a.length - b.length || (a < b ? -1 : Number(a > b))

const somarAcertos = (acertos: readonly AcertoDaContagem[] = []): number =>
  somaDe(acertos, ({ quantidade }) => quantidade)

/** O que se escreveu de novo entra no lugar do que se estornou: as compras entre um e outro já não pesam com o que ele tirou. */
function comONumeroDoRefeito(movimentos: readonly Movimento[]): Movimento[] {
  const porDocumento = new Map(movimentos.map(um => [um.documentoId, um]))
  const numeroDe = ({ numero, refaz }: Movimento): string => {
    const refeito = refaz && porDocumento.get(refaz.documentoId)
    return refeito ? numeroDe(refeito) : numero
  }
  return movimentos.map(um => ({ ...um, numero: numeroDe(um) }))
}

/**
 * O custo médio de um item se o documento que se estorna nunca tivesse havido. Da média de agora não se tira: uma parte do que
 * ele trouxe já saiu, e as compras seguintes pesaram sobre o preço errado.
 */
export function custoMedioSem(
  { estornaDocumentoId, linhas }: Pick<DocumentoDoAlmoxarifado, 'estornaDocumentoId' | 'linhas'>,
  itemId: string,
  movimentos: readonly Movimento[],
): number | null {
  const estornos = movimentos.filter(({ estorno }) => estorno)
  const nuncaHouve = new Set([estornaDocumentoId, ...estornos.map(estorno => estorno.estornaDocumentoId)])
  const contagensDesfeitas = new Set(Array.from(nuncaHouve, (documentoId = '') => contagemQueAjustou(documentoId)))
  const semEfeito = movimentos.filter(({ documentoId, estorno }) => estorno || nuncaHouve.has(documentoId))
  const acertos = [...semEfeito, ...linhas.filter(linha => linha.itemId === itemId)].flatMap(um => um.jaAcertado ?? [])
  // O que uma contagem tirou por conta do que nunca houve não faltava na prateleira.
  const porContagem = agruparPor(acertos, ({ contagemId }) => contagemId)
  let medio: number | null = null
  let saldo = 0
  for (const { documentoId, tipo, delta, estorno, ...movimento } of comONumeroDoRefeito(movimentos).sort(
    pelaOrdemEmQueEntraram,
  )) {
    if (estorno || nuncaHouve.has(documentoId)) continue
    const { custoUnitarioCentavos: custo, jaAcertado } = movimento
    const quantidade = delta + somarAcertos(jaAcertado)
    // O que chegou depois de contado conta inteiro, se a contagem se desfez: o saldo daqui já não traz o que ela lhe somou.
    const jaNoSaldo = somarAcertos(jaAcertado?.filter(acerto => !contagensDesfeitas.has(acerto.contagemId)))
    if (tipo === 'entrada' && typeof custo === 'number' && quantidade > 0)
      medio = custoComACompra(medio, saldo - jaNoSaldo, { quantidade, custo })
    const contagemId = contagemQueAjustou(documentoId)
    saldo = emMilesimos(saldo + quantidade - jaNoSaldo - somarAcertos(porContagem.get(contagemId)))
    porContagem.delete(contagemId)
  }
  return medio
}

import type {
  EstadoDaRequisicao,
  LinhaDaRequisicao,
  LinhaDoDocumento,
  RequisicaoDoAlmoxarifado,
} from '../tiposDoMaterial'
import { mudarSaldo, type SaldosNaMesa } from './lancarNoEstoque'
import { emMilesimos } from './quantidades'
import { chaveDaLinha } from './saldo'

export const ESTADOS_ABERTOS: readonly EstadoDaRequisicao[] = ['aguardando', 'aprovada', 'parcial']

export const requisicaoAberta = ({ estado }: Pick<RequisicaoDoAlmoxarifado, 'estado'>): boolean =>
  ESTADOS_ABERTOS.includes(estado)

/** O mesmo item e tamanho é uma linha só: por ela se conta o que já saiu. */
export function semRepetidas<L extends Pick<LinhaDaRequisicao, 'itemId' | 'tamanho' | 'quantidade'>>(
  linhas: readonly L[],
): L[] {
  const porChave = new Map<string, L>()
  for (const linha of linhas) {
    const chave = chaveDaLinha(linha)
    const quantidade = emMilesimos((porChave.get(chave)?.quantidade ?? 0) + linha.quantidade)
    porChave.set(chave, { ...linha, quantidade })
  }
  return [...porChave.values()]
}

/** Antes da decisão, o que se pediu; depois, o que se aprovou e ainda não saiu. */
export const faltaEntregar = ({
  quantidade,
  aprovada = quantidade,
  atendida = 0,
}: Pick<LinhaDaRequisicao, 'quantidade' | 'aprovada' | 'atendida'>): number => emMilesimos(aprovada - atendida)

/** Reserva, ou solta, o que falta entregar de cada linha aprovada. */
export function reservarOQueFalta(
  saldos: SaldosNaMesa,
  { localId }: Pick<RequisicaoDoAlmoxarifado, 'localId'>,
  linhas: readonly LinhaDaRequisicao[],
  sinal: 1 | -1,
): void {
  for (const linha of linhas) {
    const { itemId, tamanho } = linha
    const falta = faltaEntregar(linha)
    if (falta > 0) mudarSaldo(saldos, { localId, itemId, tamanho, reservado: sinal * falta })
  }
}

/** O que saiu para a requisição, ou voltou dela com o estorno, muda as linhas, o estado e a reserva. */
export function moverRequisicao(
  saldos: SaldosNaMesa,
  requisicao: Pick<RequisicaoDoAlmoxarifado, 'linhas' | 'estado' | 'localId'>,
  movidas: readonly Pick<LinhaDoDocumento, 'itemId' | 'tamanho' | 'quantidade' | 'daRequisicao'>[],
  sinal: 1 | -1,
): Pick<RequisicaoDoAlmoxarifado, 'linhas' | 'estado'> {
  const moveu = new Map<string, number>()
  for (const linha of movidas) {
    const chave = chaveDaLinha(linha)
    const { quantidade, daRequisicao = quantidade } = linha
    moveu.set(chave, emMilesimos((moveu.get(chave) ?? 0) + sinal * daRequisicao))
  }
  const linhas = requisicao.linhas.map(linha => {
    const quanto = moveu.get(chaveDaLinha(linha))
    return quanto ? { ...linha, atendida: emMilesimos((linha.atendida ?? 0) + quanto) } : linha
  })
  // A cancelada já soltou o que reservava, e não volta a esperar.
  if (requisicao.estado === 'cancelada') return { linhas, estado: 'cancelada' }
  reservarOQueFalta(saldos, requisicao, requisicao.linhas, -1)
  reservarOQueFalta(saldos, requisicao, linhas, 1)
  if (!linhas.some(linha => faltaEntregar(linha) > 0)) return { linhas, estado: 'atendida' }
  return { linhas, estado: linhas.some(({ atendida = 0 }) => atendida > 0) ? 'parcial' : 'aprovada' }
}

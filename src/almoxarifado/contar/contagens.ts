/*
 * Holds the rules for reading a stock count, as pure functions with no storage or network access.
 * They turn the state into a badge, tell counted lines from blank ones, and put a value in cents
 * on each difference. The summary is built on the per-line value, so a report that uses both shows
 * rows and totals that agree. A difference with no known cost stays null and is tallied apart,
 * never treated as zero.
 */
import type { Tom } from '@/data/ui/avisos/Selo'
import { emMilesimos } from '../saldos/quantidades'
import type { ContagemDoAlmoxarifado, LinhaDaContagem } from '../tiposDoMaterial'

type Estado = ContagemDoAlmoxarifado['estado']

export const rotulosDaContagem: Readonly<Record<Estado, string>> = {
  aberta: 'Em contagem',
  concluida: 'Concluída',
  cancelada: 'Cancelada',
}

const tonsDaContagem: Readonly<Record<Estado, Tom>> = { aberta: 'info', concluida: 'ok', cancelada: 'neutro' }

/**
 * Waiting for approval is a flag on a count that is still `aberta`, not a state of its own. Once
 * the count is concluded or cancelled, the flag no longer affects the badge.
 */
export const seloDaContagem = ({
  estado,
  aguardandoAprovacao,
}: Pick<ContagemDoAlmoxarifado, 'estado' | 'aguardandoAprovacao'>): { rotulo: string; tom: Tom } =>
  estado === 'aberta' && aguardandoAprovacao
    ? { rotulo: 'Em aprovação', tom: 'atencao' }
    : { rotulo: rotulosDaContagem[estado], tom: tonsDaContagem[estado] }

/** Contar zero é contar; deixar em branco, não. */
export const estaContada = ({ contado }: Pick<LinhaDaContagem, 'contado'>): boolean => typeof contado === 'number'

export const progressoDaContagem = (linhas: readonly LinhaDaContagem[]): { contadas: number; total: number } => ({
  contadas: linhas.filter(estaContada).length,
  total: linhas.length,
})

export interface ResumoDasDiferencas {
  contadas: number
  comDiferenca: number
  sobras: number
  faltas: number
  /** Nulo quando nenhuma diferença tem custo conhecido. */
  valorCentavos: number | null
  semCusto: number
}

type ComDelta = Pick<LinhaDaContagem, 'itemId' | 'delta'>
export type CustoDoItem = (itemId: string) => number | null

/**
 * Rounds to whole cents per line: a delta of 0.333 at 150 cents gives 49.95, stored as 50. A
 * missing delta counts as 0, but an unknown cost gives null whatever the delta.
 */
export const valorDaDiferenca = ({ itemId, delta = 0 }: ComDelta, custoDoItem: CustoDoItem): number | null => {
  const custo = custoDoItem(itemId)
  return custo === null ? null : Math.round(delta * custo)
}

export function resumoDasDiferencas(linhas: readonly ComDelta[], custoDoItem: CustoDoItem): ResumoDasDiferencas {
  // `Number.isFinite` also rejects undefined, which is what lets the `delta!` assertions below
  // hold.
  const diferentes = linhas.filter(({ delta }) => Number.isFinite(delta) && delta !== 0)
  const valores = diferentes.map(linha => valorDaDiferenca(linha, custoDoItem)).filter(valor => valor !== null)
  // `contadas` is just the length of the list received, so pass lines already filtered by
  // `estaContada` when that figure matters.
  return {
    contadas: linhas.length,
    comDiferenca: diferentes.length,
    sobras: diferentes.filter(({ delta }) => delta! > 0).length,
    faltas: diferentes.filter(({ delta }) => delta! < 0).length,
    valorCentavos: valores.length ? valores.reduce((soma, valor) => soma + valor, 0) : null,
    semCusto: diferentes.length - valores.length,
  }
}

/** Os botões de mais e de menos: nunca abaixo de zero, e a partir dele na linha que ninguém contou. */
export const comPasso = (contado: number | null | undefined, passo: 1 | -1): number =>
  emMilesimos(Math.max(0, (contado ?? 0) + passo))

interface RespostaDaConclusao {
  aguardandoAprovacao: boolean
  ajustes: readonly { numero: string }[]
  diferencas: number
}

export function fraseDaConclusao(
  numero: string,
  { aguardandoAprovacao, ajustes, diferencas }: RespostaDaConclusao,
): string {
  // Has to come first: a count sent for approval may have no adjustments yet, and the next check
  // would announce it as concluded without differences.
  if (aguardandoAprovacao)
    return `Contagem ${numero} enviada para aprovação. Ela não recebe mais números até alguém decidir.`
  if (!ajustes.length) return 'Contagem concluída — sem diferenças, nenhum ajuste foi preciso.'
  const quais = ajustes.map(ajuste => ajuste.numero).join(', ')
  return `Contagem concluída — ${ajustes.length > 1 ? 'ajustes' : 'ajuste'} ${quais} com ${diferencas} ${diferencas === 1 ? 'diferença' : 'diferenças'}.`
}

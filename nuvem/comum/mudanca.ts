import type { MudancaDeDocumento } from './acesso'
import { ANTERIORES, trechosMudados } from './anteriores'
import { camposSeTocam, iguais, valorNoCampo } from './consulta'
import type { DadosCrus } from './valores'

// As palavras com que se escreve uma regra de gravação. Ausente e nulo são o mesmo; só `soMudou` não aceita "mapa.campo".
// Um campo também muda quando passa a ter valido outra coisa num dia que passou.

const osDoisLados = ({ id, antes, depois }: MudancaDeDocumento, campo: string) =>
  [antes, depois].map((dados: DadosCrus | null) => valorNoCampo({ id, dados: dados ?? {} }, campo) ?? null)

export const ehCriacao = ({ antes, depois }: MudancaDeDocumento): boolean => antes === null && depois !== null

export const naoApaga = ({ depois }: MudancaDeDocumento): boolean => depois !== null

/** Os campos que, nalgum dia que passou, valem outra coisa depois da gravação. */
export const passadosMudados = ({ antes, depois }: MudancaDeDocumento): string[] => [
  ...new Set(trechosMudados(antes, depois).map(({ campo }) => campo)),
]

export function mudou(mudanca: MudancaDeDocumento, campo: string): boolean {
  const [antes, depois] = osDoisLados(mudanca, campo)
  return !iguais(antes, depois) || passadosMudados(mudanca).some(passado => camposSeTocam(passado, campo))
}

/** Num registro novo, quer dizer que não os traz. */
export const naoMudou = (mudanca: MudancaDeDocumento, campos: readonly string[]): boolean =>
  !campos.some(campo => mudou(mudanca, campo))

export function camposMudados(mudanca: MudancaDeDocumento): string[] {
  const { antes, depois } = mudanca
  const { [ANTERIORES]: _, ...campos } = { ...antes, ...depois }
  const deAgora = Object.keys(campos).filter(campo => !iguais(antes?.[campo] ?? null, depois?.[campo] ?? null))
  return [...new Set([...deAgora, ...passadosMudados(mudanca).map(campo => campo.split('.')[0]!)])]
}

/** O registro já existia, continua a existir, e nada mudou nele fora destes campos. */
export const soMudou = (mudanca: MudancaDeDocumento, campos: readonly string[]): boolean =>
  mudanca.antes !== null && naoApaga(mudanca) && camposMudados(mudanca).every(campo => campos.includes(campo))

/** O campo que já tem valor fica com ele. */
export const umaVezSo = (mudanca: MudancaDeDocumento, campos: readonly string[]): boolean =>
  campos.every(campo => osDoisLados(mudanca, campo)[0] === null || !mudou(mudanca, campo))

/** Entre pôr a hora num campo e conferir a regra, o servidor pode ter esperado pelo banco. */
const FOLGA_DA_HORA_MS = 60_000

/** O campo traz a hora desta gravação (`horaDoServidor()`), e não uma que o aparelho escolheu. */
export function temAHoraDeAgora(mudanca: MudancaDeDocumento, campo: string): boolean {
  const [, valor] = osDoisLados(mudanca, campo)
  const ms = (valor as { $i?: unknown } | null)?.$i
  return typeof ms === 'number' && Math.abs(Date.now() - ms) <= FOLGA_DA_HORA_MS
}

/** Tudo o que a lista tinha continua nela, igual e na mesma ordem. */
export function soCresce(mudanca: MudancaDeDocumento, campo: string): boolean {
  const [antes, depois] = osDoisLados(mudanca, campo).map(lista => lista ?? [])
  if (!Array.isArray(antes) || !Array.isArray(depois)) return iguais(antes, depois)
  let achados = 0
  for (const item of depois) if (achados < antes.length && iguais(item, antes[achados])) achados++
  return achados === antes.length
}

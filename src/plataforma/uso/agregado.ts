import { comoMapa } from '@nuvem/comum/valores'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { TOTAIS } from '@/data/medicao/lote'
import { comoTexto } from '@/data/texto/basico'
import { inteiroPositivo } from '@/data/texto/numeros'

type Contadores<C extends string> = Record<C, number>
type Mapa<C extends string> = Record<string, Contadores<C>>

export type TotaisDeUso = Contadores<(typeof TOTAIS)[number]>
export type UsoDaTela = Contadores<'leituras' | 'gravacoes' | 'bytes' | 'chamadas' | 'arquivos'>
export type UsoDaColecao = Contadores<'leituras' | 'bytes'>
export type UsoDaFuncao = Contadores<'chamadas' | 'ms'>

/** O que um cliente usou num período. Coleção `uso_dados_mes`, um por cliente e mês. */
export interface AgregadoDeUso {
  orgId: string
  totais: TotaisDeUso
  dias: Record<Dia, TotaisDeUso>
  telas: Record<string, UsoDaTela>
  colecoes: Record<string, UsoDaColecao>
  funcoes: Record<string, UsoDaFuncao>
  /** O último dia que já está somado aqui; os seguintes ainda estão nos lotes de `uso_dados`. */
  consolidadoAte: Dia | null
}

/** De cada contador, o nome que ele tem no registro que se lê. */
type Nomes<C extends string> = Record<C, string>

const mesmosNomes = <C extends string>(contadores: readonly C[]) =>
  Object.fromEntries(contadores.map((contador): [C, string] => [contador, contador])) as Nomes<C>

const DOS_TOTAIS = mesmosNomes(TOTAIS)
const NO_AGREGADO = {
  telas: mesmosNomes(['leituras', 'gravacoes', 'bytes', 'chamadas', 'arquivos']),
  colecoes: mesmosNomes(['leituras', 'bytes']),
  funcoes: mesmosNomes(['chamadas', 'ms']),
}
// O lote é gravado a cada poucos minutos por todo aparelho: por isso é curto.
const NO_LOTE: typeof NO_AGREGADO = {
  telas: { leituras: 'l', gravacoes: 'g', bytes: 'b', chamadas: 'c', arquivos: 'a' },
  colecoes: { leituras: 'l', bytes: 'b' },
  funcoes: { chamadas: 'n', ms: 'ms' },
}

function lerContadores<C extends string>(nomes: Nomes<C>, valor: unknown): Contadores<C> {
  const guardado = comoMapa(valor)
  const lidos = Object.entries<string>(nomes).map(([campo, nome]) => [campo, inteiroPositivo(guardado[nome])])
  return Object.fromEntries(lidos) as Contadores<C>
}

const lerMapa = <C extends string>(nomes: Nomes<C>, valor: unknown): Mapa<C> =>
  Object.fromEntries(Object.entries(comoMapa(valor)).map(([chave, uso]) => [chave, lerContadores(nomes, uso)]))

const lerDetalhes = (nomes: typeof NO_AGREGADO, guardado: Record<string, unknown>) => ({
  telas: lerMapa(nomes.telas, guardado.telas),
  colecoes: lerMapa(nomes.colecoes, guardado.colecoes),
  funcoes: lerMapa(nomes.funcoes, guardado.funcoes),
})

/** Lê um registro de `uso_dados_mes`; do que falta ou não se entende sai zero. */
export function lerAgregado(documento: unknown): AgregadoDeUso {
  const guardado = comoMapa(documento)
  const dias = Object.entries(lerMapa(DOS_TOTAIS, guardado.dias)).filter(([dia]) => ehDiaIso(dia))
  return {
    orgId: comoTexto(guardado.orgId),
    totais: lerContadores(DOS_TOTAIS, guardado.totais),
    dias: Object.fromEntries(dias),
    ...lerDetalhes(NO_AGREGADO, guardado),
    consolidadoAte: ehDiaIso(guardado.consolidadoAte) ? guardado.consolidadoAte : null,
  }
}

function lerLote(lote: unknown): AgregadoDeUso | null {
  const guardado = comoMapa(lote)
  const orgId = comoTexto(guardado.orgId)
  if (!orgId || !ehDiaIso(guardado.dia)) return null
  const totais = lerContadores(DOS_TOTAIS, guardado)
  return { orgId, totais, dias: { [guardado.dia]: totais }, ...lerDetalhes(NO_LOTE, guardado), consolidadoAte: null }
}

function somarContadores<C extends string>(total: Contadores<C>, parcela: Contadores<C>): void {
  for (const campo of Object.keys(parcela) as C[]) total[campo] += parcela[campo]
}

function somarMapa<C extends string>(total: Mapa<C>, parcela: Mapa<C>): void {
  for (const [chave, uso] of Object.entries(parcela)) {
    const jaSomado = Object.hasOwn(total, chave) ? total[chave] : undefined
    if (jaSomado) somarContadores(jaSomado, uso)
    else total[chave] = { ...uso }
  }
}

function somarEm(total: AgregadoDeUso, parcela: AgregadoDeUso): void {
  total.orgId ||= parcela.orgId
  total.consolidadoAte ??= parcela.consolidadoAte
  somarContadores(total.totais, parcela.totais)
  somarMapa(total.dias, parcela.dias)
  somarMapa(total.telas, parcela.telas)
  somarMapa(total.colecoes, parcela.colecoes)
  somarMapa(total.funcoes, parcela.funcoes)
}

export function juntarAgregados(...agregados: readonly AgregadoDeUso[]): AgregadoDeUso {
  const total = lerAgregado(null)
  for (const agregado of agregados) somarEm(total, agregado)
  return total
}

/** Soma por cliente os lotes de `uso_dados`; os que não dizem de quem são, ou de que dia, ficam de fora. */
export function agregarDias(lotes: readonly unknown[]): Record<string, AgregadoDeUso> {
  const porCliente = new Map<string, AgregadoDeUso>()
  for (const lote of lotes) {
    const lido = lerLote(lote)
    if (!lido) continue
    const total = porCliente.get(lido.orgId) ?? lerAgregado(null)
    porCliente.set(lido.orgId, total)
    somarEm(total, lido)
  }
  return Object.fromEntries(porCliente)
}

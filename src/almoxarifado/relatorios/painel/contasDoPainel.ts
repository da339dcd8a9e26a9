/*
 * Turns report lines, balances, holdings and documents into what the panel shows: movements over
 * time, outgoing goods by category and destination, where material is, late arrivals, ABC bands
 * and stock by category. The functions keep no state between calls and return new lists already in
 * drawing order. Where the caller chooses between quantity and value, medir makes the choice for
 * each line. serieDeMovimentos places lines by date, while saidasPorCategoria and maioresDestinos
 * count what they receive whatever its day.
 */
import { ficaComAlguem } from '@/cadastro/saida/bensEmPosse'
import { type Dia, diasEntre, type Periodo, segundaFeira, somarDias } from '@/data/calendario/dias'
import { diaBr, diaEMes, MESES_CURTOS } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { pluralizar } from '@/data/texto/basico'
import type { BarraDoPainel } from '@/data/ui/graficos/BarrasHorizontais'
import {
  ehSaidaOuPerda,
  type FiltroDoRelatorio,
  type LinhaDoRelatorioDoAlmox,
  linhasDeConsumo,
} from '../../dados/linhasDoRelatorio'
import type { PosseComPosto } from '../../dados/quemTemOQue'
import { curvaAbc, type LinhaDaCurvaAbc } from '../../saldos/consumo'
import { documentoVale } from '../../saldos/documentosQueValem'
import { emMilesimos } from '../../saldos/quantidades'
import { saldoDoItem } from '../../saldos/saldo'
import { categoriasDoAlmox, rotuloDaCategoria } from '../../saldos/vocabulario'
import type {
  CategoriaDoAlmox,
  DocumentoDoAlmoxarifado,
  ItemDoAlmoxarifado,
  SaldoDoAlmoxarifado,
} from '../../tiposDoMaterial'

export type Medida = 'quantidade' | 'valor'
export type Granularidade = 'dia' | 'semana' | 'mes'
type Linhas = readonly LinhaDoRelatorioDoAlmox[]
type Saldos = ReadonlyMap<string, SaldoDoAlmoxarifado>

/**
 * A line with no value counts as 0 centavos, though its quantity still counts under the other
 * measure.
 */
const medir = ({ quantidade, valorCentavos }: LinhaDoRelatorioDoAlmox, medida: Medida): number =>
  medida === 'valor' ? (valorCentavos ?? 0) : quantidade

/**
 * Ceiling for the day-by-day loop in serieDeMovimentos: a longer period gets groups for its first
 * 800 days, and lines past the last group are left out.
 */
const MAIOR_PERIODO_EM_DIAS = 800

/**
 * Both ends count, hence the + 1: 1 to 14 April is 14 days and goes by day, one day more goes by
 * week, and 1 April to 29 July, 120 days, is still weeks. When diasEntre gives no number the
 * period counts as one day.
 */
export function granularidadeDoPeriodo({ de, ate }: Periodo): Granularidade {
  const dias = (diasEntre(de, ate) ?? 0) + 1
  if (dias <= 14) return 'dia'
  return dias <= 120 ? 'semana' : 'mes'
}

/**
 * Days of the same group must give the same key. For 2026-04-15 the keys are the day itself, its
 * Monday 2026-04-13, and 2026-04.
 */
const CHAVE_DO_GRUPO: Readonly<Record<Granularidade, (dia: Dia) => string>> = {
  dia: dia => dia,
  semana: segundaFeira,
  mes: dia => dia.slice(0, 7),
}

/**
 * Expects a key made with the same granularity. The month key 2026-04 reads index 3 of
 * MESES_CURTOS and ends in /26 in the label, /2026 in the title.
 */
function rotulosDoGrupo(chave: string, granularidade: Granularidade): { rotulo: string; titulo: string } {
  if (granularidade === 'dia') return { rotulo: diaEMes(chave), titulo: diaBr(chave) }
  if (granularidade === 'semana') return { rotulo: diaEMes(chave), titulo: `Semana de ${diaBr(chave)}` }
  const [ano = '', mes = ''] = chave.split('-')
  const abreviado = MESES_CURTOS[Number(mes) - 1]
  return { rotulo: `${abreviado}/${ano.slice(2)}`, titulo: `${abreviado}/${ano}` }
}

export interface GrupoDaSerie {
  rotulo: string
  titulo: string
  /** O que entrou e o que saiu. */
  valores: [entradas: number, saidas: number]
}

export interface SerieDeMovimentos {
  grupos: GrupoDaSerie[]
  granularidade: Granularidade
  totais: [entradas: number, saidas: number]
}

/** Uma devolução, um ajuste ou uma transferência não é compra nem consumo. */
export function serieDeMovimentos(linhas: Linhas, periodo: Periodo, medida: Medida): SerieDeMovimentos {
  const granularidade = granularidadeDoPeriodo(periodo)
  const chaveDe = CHAVE_DO_GRUPO[granularidade]
  const grupos = new Map<string, GrupoDaSerie>()
  // Without a computable interval the limit is -1: the loop does not run, there are no groups and
  // every line is dropped.
  const ultimo = Math.min(diasEntre(periodo.de, periodo.ate) ?? -1, MAIOR_PERIODO_EM_DIAS - 1)
  // Groups come from the calendar, not from the lines, so a week without movement appears with
  // zeros. A Map keeps insertion order, which leaves them chronological without a sort.
  for (let i = 0; i <= ultimo; i++) {
    const chave = chaveDe(somarDias(periodo.de, i))
    if (!grupos.has(chave)) grupos.set(chave, { ...rotulosDoGrupo(chave, granularidade), valores: [0, 0] })
  }
  const totais: SerieDeMovimentos['totais'] = [0, 0]
  for (const linha of linhas) {
    // Index into valores and totais, or null for what the chart leaves out. A returned item is
    // null, so it does not lower the outgoing figure.
    const serie = linha.tipo === 'entrada' ? 0 : ehSaidaOuPerda(linha) ? 1 : null
    const grupo = grupos.get(chaveDe(linha.dia))
    // totais receives only lines that also reach a group, so both speak of the same movements.
    if (serie === null || !grupo) continue
    const quanto = medir(linha, medida)
    grupo.valores[serie] = emMilesimos(grupo.valores[serie] + quanto)
    totais[serie] = emMilesimos(totais[serie] + quanto)
  }
  return { grupos: [...grupos.values()], granularidade, totais }
}

/**
 * Zeros and negatives leave, and the filter makes the copy that sort then reorders.
 */
const doMaior = <L extends { valor: number }>(linhas: readonly L[]): L[] =>
  linhas.filter(({ valor }) => valor > 0).sort((a, b) => b.valor - a.valor)

const somar = (linhas: Linhas, medida: Medida): number =>
  emMilesimos(linhas.reduce((soma, linha) => soma + medir(linha, medida), 0))

export function saidasPorCategoria(
  linhas: Linhas,
  medida: Medida,
): { categoria: CategoriaDoAlmox; rotulo: string; valor: number }[] {
  const porCategoria = agruparPor(linhas.filter(ehSaidaOuPerda), ({ categoria }) => categoria)
  return doMaior(
    categoriasDoAlmox.map(({ valor: categoria, rotulo }) => ({
      categoria,
      rotulo,
      valor: somar(porCategoria.get(categoria) ?? [], medida),
    })),
  )
}

export interface MaiorDestino {
  id: string
  rotulo: string
  valor: number
  apoio: string
}

export function maioresDestinos(
  linhas: Linhas,
  chave: 'posto' | 'cliente',
  medida: Medida,
  limite = 10,
): MaiorDestino[] {
  const idDe = ({ postoId, clienteId }: LinhaDoRelatorioDoAlmox) => (chave === 'posto' ? postoId : clienteId)
  // Lines with no id for the chosen key are left out, so the ranking has no entry for goods
  // without a posto or client.
  const porDestino = agruparPor(
    linhas.filter(linha => ehSaidaOuPerda(linha) && idDe(linha)),
    idDe,
  )
  const destinos = Array.from(porDestino, ([id, dele]): MaiorDestino => {
    // A group exists because a line fell in it, so the first is there, and its name is used for
    // the whole group. Documents are counted by distinct id: two lines of one document give "1
    // doc."
    const { postoNome, clienteNome } = dele[0]!
    return {
      id,
      rotulo: (chave === 'posto' ? postoNome : clienteNome) || '—',
      valor: somar(dele, medida),
      apoio: `${new Set(dele.map(({ documentoId }) => documentoId)).size} doc.`,
    }
  })
  return doMaior(destinos).slice(0, limite)
}

export interface LinhaEmPartes {
  rotulo: string
  partes: number[]
}

const SOMA_DAS_PARTES = ({ partes }: LinhaEmPartes): number => partes.reduce((soma, parte) => soma + parte, 0)

/** De cada categoria, o que há na prateleira, com as pessoas e nos postos. */
export function ondeEstaOMaterial(
  itens: readonly ItemDoAlmoxarifado[],
  saldos: Saldos,
  posse: readonly PosseComPosto[],
  { localId, categoria, postoId, clienteId }: FiltroDoRelatorio,
): LinhaEmPartes[] {
  // The positions are fixed: shelf, people, then the other destinations.
  const porCategoria = new Map<CategoriaDoAlmox, [number, number, number]>()
  const juntar = (da: CategoriaDoAlmox, parte: 0 | 1 | 2, quanto: number) => {
    // Zero or less is not stored, so a category without material has no entry and the flatMap
    // below drops it.
    if (quanto <= 0 || (categoria && da !== categoria)) return
    const partes = porCategoria.get(da) ?? [0, 0, 0]
    partes[parte] = emMilesimos(partes[parte] + quanto)
    porCategoria.set(da, partes)
  }
  // O que está na prateleira não é de um posto nem de um cliente.
  if (!postoId && !clienteId)
    for (const item of itens)
      if (item.ativo !== false)
        juntar(item.categoria ?? 'outros', 0, saldoDoItem(saldos.get(item.id), localId || undefined).saldo)
  // Holdings must pass ficaComAlguem and match the chosen posto and client. With 3 on the shelf
  // and 2 lent to a post the parts are [3, 0, 2], and [0, 0, 2] once that post is chosen.
  for (const dele of posse)
    if (ficaComAlguem(dele) && (!postoId || dele.postoId === postoId) && (!clienteId || dele.clienteId === clienteId))
      juntar(dele.categoria, dele.destinoTipo === 'pessoa' ? 1 : 2, dele.comEle)
  return categoriasDoAlmox
    .flatMap(({ valor, rotulo }) => {
      const partes = porCategoria.get(valor)
      return partes ? { rotulo, partes } : []
    })
    .sort((a, b) => SOMA_DAS_PARTES(b) - SOMA_DAS_PARTES(a))
}

const DIAS_PARA_CONFERIR = 30

/** O que chegou depois de acontecer, há pouco tempo, e pede que alguém o olhe; o último a chegar, primeiro. */
export const chegaramDepois = (
  documentos: readonly DocumentoDoAlmoxarifado[],
  hoje: Dia,
): DocumentoDoAlmoxarifado[] => {
  // Compared as text: for hoje 2026-04-30 the limit is 2026-03-31, and a timestamp of that day,
  // being longer, still sorts after it. A missing chegouEm becomes empty and fails the test, which
  // is what allows the ! in the sort.
  const desde = somarDias(hoje, -DIAS_PARA_CONFERIR)
  const recentes = documentos.filter(
    documento => documentoVale(documento) && !!documento.paraConferir?.length && (documento.chegouEm ?? '') >= desde,
  )
  return recentes.sort((a, b) => (a.chegouEm! < b.chegouEm! ? 1 : -1))
}

export interface FaixaAbc {
  classe: LinhaDaCurvaAbc['classe']
  itens: number
  valorCentavos: number
  /** Do total, de 0 a 1. */
  parte: number
}

export function faixasAbc(linhas: Linhas): { curva: LinhaDaCurvaAbc[]; total: number; faixas: FaixaAbc[] } {
  const curva = curvaAbc(linhasDeConsumo(linhas))
  const valorDe = (delas: readonly LinhaDaCurvaAbc[]) =>
    delas.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0)
  const total = valorDe(curva)
  const faixas = (['A', 'B', 'C'] as const).map((classe): FaixaAbc => {
    const delas = curva.filter(linha => linha.classe === classe)
    const valorCentavos = valorDe(delas)
    // With no value at all, parte is 0 rather than the NaN of 0 / 0.
    return { classe, itens: delas.length, valorCentavos, parte: total ? valorCentavos / total : 0 }
  })
  return { curva, total, faixas }
}

/** Em centavos para quem vê valores; para os outros, em unidades. */
export function estoquePorCategoria(
  itens: readonly ItemDoAlmoxarifado[],
  saldos: Saldos,
  localId: string,
  veValores: boolean,
): BarraDoPainel[] {
  const somas = new Map<CategoriaDoAlmox, { itens: number; unidades: number; valor: number }>()
  for (const { id, categoria = 'outros' } of itens) {
    const guardado = saldos.get(id)
    const { saldo } = saldoDoItem(guardado, localId || undefined)
    if (saldo <= 0) continue
    const soma = somas.get(categoria) ?? { itens: 0, unidades: 0, valor: 0 }
    const custo = guardado?.custoMedioCentavos
    // Cost enters only as a whole number of centavos; otherwise the item still counts in itens and
    // unidades and adds 0 of value. Each product is rounded on its own, so the sum stays in whole
    // centavos.
    somas.set(categoria, {
      itens: soma.itens + 1,
      unidades: emMilesimos(soma.unidades + saldo),
      valor: soma.valor + (Number.isInteger(custo) ? Math.round(saldo * custo!) : 0),
    })
  }
  return Array.from(somas, ([categoria, soma]) => ({
    rotulo: rotuloDaCategoria(categoria),
    valor: veValores ? soma.valor : soma.unidades,
    apoio: pluralizar(soma.itens, 'item', 'itens'),
  })).sort((a, b) => b.valor - a.valor)
}

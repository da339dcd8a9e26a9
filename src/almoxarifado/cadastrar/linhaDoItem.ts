/*
 * Joins each item with its stock balance into one row, then filters, sorts and exports those rows.
 * A row mixes two scopes: quantities and value follow the chosen location, while the situation and
 * the minimum are judged on the total of all locations. Filtering relies on that, so rows should
 * be built with the same location that the filter names. The CSV step only formats what the row
 * already holds.
 */
import type { Dia } from '@/data/calendario/dias'
import { centavosParaCsv, dataParaCsv, type LinhaDeCsv } from '@/data/csv/csv'
import { compararTexto } from '@/data/texto/basico'
import { comVirgula } from '@/data/texto/numeros'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { type EstadoDoCa, situacaoDoCa } from '../saldos/certificado'
import { nomeDoAlmoxarifado } from '../saldos/locais'
import {
  type QuantidadesDoItem,
  SITUACOES_DO_SALDO,
  type SituacaoDoSaldo,
  saldoDoItem,
  situacaoDoSaldo,
} from '../saldos/saldo'
import { rotuloDaCategoria, rotuloDaNatureza } from '../saldos/vocabulario'
import type { ItemDoAlmoxarifado, LocalDoAlmoxarifado, SaldoDoAlmoxarifado } from '../tiposDoMaterial'

/** As quantidades são do almoxarifado escolhido; sem um, de todos. */
export interface LinhaDoItem extends QuantidadesDoItem {
  item: ItemDoAlmoxarifado
  /** De todos os almoxarifados: é com ele que se compara o mínimo. */
  saldoTotal: number
  /**
   * Judged on the total, so a location with nothing left can still show a normal situation.
   */
  situacao: SituacaoDoSaldo
  /**
   * False when the minimum is missing or zero; a total equal to the minimum is not below it.
   */
  abaixoDoMinimo: boolean
  ca: EstadoDoCa
  /**
   * Ids of the locations where at least one size has a balance other than zero, whatever location
   * was chosen.
   */
  locaisComSaldo: string[]
  /**
   * Null when the stored cost is missing or is not a whole number of cents; zero is kept as a real
   * cost.
   */
  custoMedioCentavos: number | null
  /**
   * Value of the quantity in the chosen scope, rounded to the cent. Null when the cost is unknown
   * or the balance is not above zero.
   */
  valorCentavos: number | null
  /** O que identifica o item além do nome, para a busca. */
  outrosTextos: string
}

/**
 * A missing balance record is accepted and leaves the list of locations empty and the cost null.
 */
export function linhaDoItem(
  item: ItemDoAlmoxarifado,
  saldo: SaldoDoAlmoxarifado | undefined,
  localId: string | undefined,
  hoje: Dia,
): LinhaDoItem {
  const doLocal = saldoDoItem(saldo, localId)
  // Asked again without a location, because the minimum belongs to the item as a whole.
  const saldoTotal = saldoDoItem(saldo).saldo
  const custo = saldo?.custoMedioCentavos
  const custoMedioCentavos = Number.isInteger(custo) ? custo! : null
  const { minimo, codigo, codigoBarras, marca, categoria, epi } = item
  return {
    item,
    ...doLocal,
    saldoTotal,
    situacao: situacaoDoSaldo(saldoTotal, minimo),
    abaixoDoMinimo: !!minimo && saldoTotal < minimo,
    ca: situacaoDoCa(epi, hoje),
    locaisComSaldo: Object.entries(saldo?.porLocal ?? {}).flatMap(([id, porTamanho]) =>
      Object.values(porTamanho).some(tamanho => tamanho.saldo) ? id : [],
    ),
    custoMedioCentavos,
    valorCentavos:
      custoMedioCentavos !== null && doLocal.saldo > 0 ? Math.round(doLocal.saldo * custoMedioCentavos) : null,
    outrosTextos: [codigo, codigoBarras, marca, rotuloDaCategoria(categoria), epi?.ca && `CA ${epi.ca}`]
      .filter(Boolean)
      .join(' '),
  }
}

/** O certificado que venceu, ou vence logo. */
export const caPedeAtencao = ({ ca }: Pick<LinhaDoItem, 'ca'>): boolean =>
  ca.situacao === 'vencido' || ca.situacao === 'vencendo'

/**
 * An empty string means no restriction, with one exception: any cadastro other than 'ativos' shows
 * the deactivated items.
 */
export interface FiltroDosItens {
  cadastro: string
  visao: string
  categoria: string
  natureza: string
  situacao: string
  /**
   * Only 'atencao' has an effect; other values let every certificate through.
   */
  ca: string
  localId: string
  busca: string
}

/**
 * The id is matched against the filter's visao; one that is not in this list filters nothing.
 */
export const VISOES: readonly { id: string; nome: string; mostra: (linha: LinhaDoItem) => boolean }[] = [
  { id: 'abaixo', nome: 'Abaixo do mínimo', mostra: ({ abaixoDoMinimo }) => abaixoDoMinimo },
  { id: 'epi', nome: 'EPI', mostra: ({ item }) => item.categoria === 'epi' },
  { id: 'uniforme', nome: 'Uniformes', mostra: ({ item }) => item.categoria === 'uniforme' },
  { id: 'emprestimo', nome: 'Emprestáveis', mostra: ({ item }) => item.natureza === 'emprestimo' },
]

/**
 * Fixed filters run first, then the search works only on what they let through. Missing fields
 * take defaults here: no category counts as 'outros', no nature as 'consumo', and no active flag
 * as active.
 */
export function filtrarItens(linhas: readonly LinhaDoItem[], filtro: FiltroDosItens): LinhaDoItem[] {
  const { cadastro, visao, categoria, natureza, situacao, ca, localId } = filtro
  const busca = filtro.busca.trim()
  const daVisao = VISOES.find(({ id }) => id === visao)?.mostra
  const visiveis = linhas.filter(linha => {
    const { item } = linha
    // An item is hidden only if the location has no balance and no reservation for it and nothing
    // is being searched. With 'norte' chosen the glove vanishes, but typing "luva" brings it back.
    const foraDoLocal = localId && !linha.locaisComSaldo.includes(localId) && !linha.saldo && !linha.reservado && !busca
    return (
      (item.ativo !== false) === (cadastro === 'ativos') &&
      (!daVisao || daVisao(linha)) &&
      (!categoria || (item.categoria ?? 'outros') === categoria) &&
      (!natureza || (item.natureza ?? 'consumo') === natureza) &&
      (!situacao || linha.situacao === situacao) &&
      (ca !== 'atencao' || caPedeAtencao(linha)) &&
      !foraDoLocal
    )
  })
  // The in-place sort is harmless to the caller, since filter has already made a new array.
  if (!busca) return visiveis.sort((a, b) => compararTexto(a.item.nome, b.item.nome))
  // An exact barcode match returns at once, leaving out items that merely contain those digits in
  // their name. Items sharing the barcode are all returned.
  const doCodigoDeBarras = visiveis.filter(({ item }) => item.codigoBarras?.trim() === busca)
  if (doCodigoDeBarras.length) return doCodigoDeBarras
  return buscarEOrdenar(visiveis, busca, ({ item }) => item.nome, { extraDe: ({ outrosTextos }) => outrosTextos })
}

/**
 * An unknown amount becomes an empty cell, so it cannot be mistaken for zero.
 */
const valorParaCsv = (centavos: number | null): string => (centavos === null ? '' : centavosParaCsv(centavos))

interface ParaOCsv {
  localId: string
  locais: readonly LocalDoAlmoxarifado[]
  veValores: boolean
}

/**
 * The keys become the columns. When values may not be seen, spreading false adds nothing, so the
 * two money columns do not exist in any row. The location name is only a label: the quantities are
 * those the rows were built with.
 */
export const linhasDoCsvDeItens = (
  linhas: readonly LinhaDoItem[],
  { localId, locais, veValores }: ParaOCsv,
): LinhaDeCsv[] =>
  linhas.map(({ item, saldo, reservado, disponivel, situacao, custoMedioCentavos, valorCentavos }) => ({
    Código: item.codigo ?? '',
    Item: item.nome,
    Categoria: rotuloDaCategoria(item.categoria),
    Natureza: rotuloDaNatureza(item.natureza),
    Unidade: item.unidade ?? 'un',
    Tamanhos: (item.grade ?? []).join(' '),
    Almoxarifado: localId ? nomeDoAlmoxarifado(localId, locais) : 'Todos',
    Saldo: comVirgula(saldo),
    Reservado: comVirgula(reservado),
    Disponível: comVirgula(disponivel),
    Mínimo: comVirgula(item.minimo),
    Máximo: comVirgula(item.maximo),
    Situação: SITUACOES_DO_SALDO[situacao].rotulo,
    CA: item.epi?.ca ?? '',
    'Validade do CA': dataParaCsv(item.epi?.caValidade),
    Marca: item.marca ?? '',
    'Código de barras': item.codigoBarras ?? '',
    Cadastro: item.ativo === false ? 'Desativado' : 'Ativo',
    ...(veValores && {
      'Custo médio (R$)': valorParaCsv(custoMedioCentavos),
      'Valor em estoque (R$)': valorParaCsv(valorCentavos),
    }),
  }))

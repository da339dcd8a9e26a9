/*
 * Builds column definitions for reports. A column separates texto, the plain formatted text, from
 * csv, a value formatted for a spreadsheet, and celula, the richer React version that the
 * on-screen table prefers; only the forms a column needs are defined. Callers supply functions
 * that read the value from a line, so the same column works for any line type.
 */
import { juntarClasses } from '@/data/texto/basico'
import { corDoTexto } from '@/data/ui/avisos/Selo'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { MiniaturaDoItem } from '../itens/MiniaturaDoItem'
import { QuantidadeComUnidade } from '../itens/saldoNaTela'
import { dataDoAlmox, dinheiroDoAlmox, quantidadeComUnidade } from '../itens/textosDoItem'
import { rotuloDaCategoria } from '../saldos/vocabulario'
import type { ItemDoAlmoxarifado } from '../tiposDoMaterial'
import { numeroParaCsv, reaisParaCsv } from './csvDoRelatorio'
import type { ColunaDoRelatorio, TomDaLinha } from './modelo'

type Quantidade = number | null | undefined

export const noTom = (texto: string, tom: TomDaLinha = 'neutro') =>
  tom === 'neutro' ? texto : <span className={juntarClasses('font-medium', corDoTexto[tom])}>{texto}</span>

interface DeQuantidade<L> {
  valor: (linha: L) => Quantidade
  unidade?: (linha: L) => string | null | undefined
  tom?: (linha: L) => TomDaLinha
  total?: string
}

export const colunaDeQuantidade = <L,>(
  id: string,
  titulo: string,
  { valor, unidade, tom, total }: DeQuantidade<L>,
): ColunaDoRelatorio<L> => ({
  id,
  titulo,
  numero: true,
  total,
  texto: linha => quantidadeComUnidade(valor(linha), unidade?.(linha)),
  csv: linha => numeroParaCsv(valor(linha)),
  celula(linha) {
    // Testing the type instead of truthiness keeps zero as a real quantity: 0 is drawn with its
    // unit, while null and undefined become a dash.
    const quanto = valor(linha)
    return typeof quanto === 'number' ? (
      <QuantidadeComUnidade valor={quanto} unidade={unidade?.(linha)} tom={tom?.(linha)} />
    ) : (
      '—'
    )
  },
})

/**
 * Values are in centavos. The total is added whenever it is given, so 0 still produces a total,
 * and only undefined leaves the column without one.
 */
export const colunaDeDinheiro = <L,>(
  id: string,
  titulo: string,
  valor: (linha: L) => Quantidade,
  totalCentavos?: number,
): ColunaDoRelatorio<L> => ({
  id,
  titulo,
  numero: true,
  texto: linha => dinheiroDoAlmox(valor(linha)),
  csv: linha => reaisParaCsv(valor(linha)),
  ...(totalCentavos !== undefined && { total: dinheiroDoAlmox(totalCentavos) }),
})

/**
 * For null, undefined and an empty string alike, the column shows semData.
 */
export const colunaDeData = <L,>(
  id: string,
  titulo: string,
  dia: (linha: L) => string | null | undefined,
  semData = '—',
): ColunaDoRelatorio<L> => ({ id, titulo, texto: linha => (dia(linha) ? dataDoAlmox(dia(linha)) : semData) })

interface ItemNaColuna {
  nome: string
  /** Falta quando saiu do cadastro. */
  item: Pick<ItemDoAlmoxarifado, 'codigo' | 'categoria' | 'fotos'> | undefined
  /** No lugar do código e da categoria. */
  apoio?: string
}

const LARGURA_DO_ITEM = '28%'

export const colunaDoItem = <L,>(itemDe: (linha: L) => ItemNaColuna): ColunaDoRelatorio<L> => ({
  id: 'item',
  titulo: 'Item',
  larguraNoPapel: LARGURA_DO_ITEM,
  texto: linha => itemDe(linha).nome,
  celula(linha) {
    const { nome, item, apoio } = itemDe(linha)
    // An apoio given by the caller replaces the whole detail, even if empty. Otherwise code and
    // category are joined, and a missing one leaves no stray separator: with no code, only the
    // category label shows.
    const detalhe = apoio ?? [item?.codigo, rotuloDaCategoria(item?.categoria)].filter(Boolean).join(' · ')
    return (
      <span className="flex min-w-44 items-center gap-2">
        <MiniaturaDoItem item={item} tamanho={32} />
        <span className="min-w-0 whitespace-normal">
          <ComApoio apoio={[detalhe]}>{nome}</ComApoio>
        </span>
      </span>
    )
  },
})

/**
 * The supporting text exists only in celula; texto carries the main text alone.
 */
export const colunaComApoio = <L,>(
  id: string,
  titulo: string,
  texto: (linha: L) => string,
  apoio: (linha: L) => string,
): ColunaDoRelatorio<L> => ({
  id,
  titulo,
  texto,
  celula: linha => <ComApoio apoio={[apoio(linha)]}>{texto(linha)}</ComApoio>,
})

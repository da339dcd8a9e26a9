/*
 * Turns the listed goods into a CSV, one row per item. Each row starts with the fixed columns and
 * goes on with the technical fields of the item's category, so rows of different categories have
 * different keys. The column list is therefore gathered from the finished rows and handed to
 * exportarCsv along with them. Everything is computed against the one agoraMs the caller passes.
 */
import { diaUtc } from '@/data/calendario/fuso'
import { centavosParaCsv, exportarCsv, type LinhaDeCsv } from '@/data/csv/csv'
import { custoDoBem } from '../bens/custoDoBem'
import { diasDesde } from '../bens/diasDoBem'
import { acharTipoDoCatalogo, type CamposExtras, camposDoTipo, valorDoCampo } from '../bens/fichaTecnica'
import { ondeEstaOBem } from '../bens/ondeEstaOBem'
import { rotulosDosEstadosDoAtivo } from '../bens/vocabulario'
import type { Ativo, TipoDeBem } from '../tipos'

function colunasFixas(ativo: Ativo, agoraMs: number): LinhaDeCsv {
  // These defaults fill the cells of records that lack the field: no estado counts as "disponivel"
  // and no propriedade as "empresa".
  const { estado = 'disponivel', posseTipo, termoAssinado, propriedade = 'empresa' } = ativo
  // valeHoje can be undefined, which gives an empty cell further down. A value of 0 is still
  // written as an amount, because the test there is against undefined and not for truthiness.
  const { totalCentavos, valorContabilCentavos: valeHoje, vidaUtilAnos } = custoDoBem(ativo, agoraMs)
  return {
    Patrimonio: ativo.patrimonio,
    Tipo: ativo.categoria,
    Marca: ativo.marca,
    Modelo: ativo.modelo,
    Serie: ativo.serie || ativo.imei,
    Situacao: rotulosDosEstadosDoAtivo[estado],
    Onde: ondeEstaOBem(ativo),
    'Visto ha (dias)': diasDesde(ativo.vistoEm, agoraMs),
    'Termo assinado': posseTipo === 'pessoa' ? (termoAssinado ? 'sim' : 'NAO') : '',
    Propriedade: propriedade,
    'Valor (R$)': centavosParaCsv(ativo.valorAquisicaoCentavos),
    'Garantia ate': ativo.garantiaAte,
    'Segurado ate': ativo.seguroAte,
    Fornecedor: ativo.fornecedor,
    'Nota fiscal': ativo.notaFiscal,
    'Plaqueta antiga': ativo.codigoAntigo,
    'Local detalhado': ativo.localDetalhado,
    'Comprado em': ativo.dataAquisicao,
    'Ja gastou em conserto (R$)': centavosParaCsv(ativo.custoManutencaoCentavos),
    'Custo total (R$)': centavosParaCsv(totalCentavos),
    'Vale hoje (R$)': valeHoje === undefined ? '' : centavosParaCsv(valeHoje),
    'Vida util (anos)': vidaUtilAnos,
  }
}

export interface FichasTecnicas {
  catalogo: readonly TipoDeBem[]
  camposExtras: CamposExtras | null
}

/** As colunas de todos, e depois as da ficha técnica de cada tipo: dois tipos com o mesmo campo dividem a coluna. */
export function planilhaDoAcervo(
  ativos: readonly Ativo[],
  agoraMs: number,
  { catalogo, camposExtras }: FichasTecnicas,
): { linhas: LinhaDeCsv[]; colunas: string[] } {
  // Looks the fields up once per distinct category instead of once per item: 500 goods in 4
  // categories cost 4 lookups.
  const campos = new Map(
    [...new Set(ativos.map(({ categoria }) => categoria))].map(categoria => [
      categoria,
      camposDoTipo(acharTipoDoCatalogo(categoria, catalogo), camposExtras),
    ]),
  )
  const linhas = ativos.map(ativo => {
    const fixas = colunasFixas(ativo, agoraMs)
    // The non-null assertion holds because campos was built from the categories of this same list.
    const daFicha = campos.get(ativo.categoria)!.map(campo => {
      const { rotulo } = campo
      // A field whose label matches a fixed column gets a suffix, so "Marca" becomes "Marca
      // (ficha)". Without it, the spread below would overwrite the fixed value.
      return [Object.hasOwn(fixas, rotulo) ? `${rotulo} (ficha)` : rotulo, valorDoCampo(ativo, campo)] as const
    })
    return { ...fixas, ...Object.fromEntries(daFicha) }
  })
  // The Set keeps first-seen order, so the fixed columns come first and a label shared by several
  // rows appears once. With no goods, both lists are empty.
  return { linhas, colunas: [...new Set(linhas.flatMap(Object.keys))] }
}

/** Falso, e nada baixado, quando o recorte está vazio. */
export function exportarAcervoCsv(ativos: readonly Ativo[], agoraMs: number, fichas: FichasTecnicas): boolean {
  const { linhas, colunas } = planilhaDoAcervo(ativos, agoraMs, fichas)
  return exportarCsv(linhas, `patrimonio-${diaUtc(agoraMs)}`, { colunas })
}

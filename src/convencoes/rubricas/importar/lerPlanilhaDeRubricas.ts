/*
 * Turns spreadsheet rows into import lines, using a map from field to column index. Each row is
 * read through a small texto function that lerIncidencias also receives; natureza and tipo are
 * settled first because the deduction takes them as input. Doubts become avisos on the line
 * instead of stopping the import.
 */
import { normalizarTexto, soDigitos } from '@/data/texto/basico'
import { deduzirIncidencias, lerMarca } from './deduzirIncidencias'
import type { LinhaDeImportacao } from './tipos'

type Campo = 'codigo' | 'descricao' | 'natureza' | 'tipo' | 'observacao' | 'inss' | 'irrf' | 'fgts'
export type ColunasDasRubricas = Partial<Record<Campo, number | null>>

/**
 * The first match wins, so 4 comes before 3: "informativa dedutora" fits both and gives 4.
 */
const TIPOS: [string, RegExp][] = [
  ['4', /^4\b|dedutor/],
  ['3', /^(3|i)\b|^informativ/],
  ['2', /^(2|d)\b|^(desconto|debito)/],
  ['1', /^(1|p|v)\b|^(provento|vencimento|credito)/],
]

/**
 * A single digit gains a zero, 0 to 00, as the INSS and FGTS tables write it; IRRF skips this
 * because its table has 9, not 09.
 */
const comDoisDigitos = (texto: string) => soDigitos(texto).replace(/^\d$/, '0$&')

function lerIncidencias(texto: (campo: Campo) => string, natRubr: string, tpRubr: string) {
  const cp = texto('inss')
  const irrf = texto('irrf')
  const fgts = texto('fgts')
  // One filled cell without a digit, such as "sim", sends all three to lerMarca; otherwise they
  // are taken as codes.
  if (![cp, irrf, fgts].some(celula => celula && !/\d/.test(celula)))
    return {
      codIncCP: comDoisDigitos(cp),
      codIncIRRF: soDigitos(irrf),
      codIncFGTS: comDoisDigitos(fgts),
      avisos: [],
      marcas: null,
    }
  const marcas = { cp: lerMarca(cp), irrf: lerMarca(irrf), fgts: lerMarca(fgts) }
  return { ...deduzirIncidencias({ natRubr, tpRubr, ...marcas }), marcas }
}

export const lerPlanilhaDeRubricas = (
  linhas: readonly unknown[],
  colunas: ColunasDasRubricas,
  primeira = 2,
): LinhaDeImportacao[] =>
  linhas.flatMap((celulas, i) => {
    if (!Array.isArray(celulas) || celulas.every(celula => !String(celula ?? '').trim())) return []
    const texto = (campo: Campo) => String(celulas[colunas[campo] ?? -1] ?? '').trim()
    const tipo = texto('tipo')
    const natRubr = soDigitos(texto('natureza'))
    const tpRubr = TIPOS.find(([, forma]) => forma.test(normalizarTexto(tipo)))?.[0] ?? ''
    const { avisos, marcas, ...codigos } = lerIncidencias(texto, natRubr, tpRubr)
    const doTipo = tipo && !tpRubr ? [`O tipo "${tipo.slice(0, 30)}" não foi entendido — escolha na prévia.`] : []
    // The index counts blank rows too, so the third entry is "linha 4" when primeira is 2.
    return {
      origem: `linha ${primeira + i}`,
      dados: {
        codRubr: texto('codigo'),
        dscRubr: texto('descricao'),
        natRubr,
        tpRubr,
        ...codigos,
        observacao: texto('observacao') || null,
      },
      avisos: [...doTipo, ...avisos],
      extra: { tipoIncerto: !tpRubr, marcas },
    }
  })

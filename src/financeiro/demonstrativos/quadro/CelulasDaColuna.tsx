/*
 * Draws what one column shows for one row: the value with its vertical and horizontal analysis
 * and, when the budget is on, two more cells for the budget and the deviation. The numbers come
 * ready in celula; here they are only formatted and coloured. Clicking a value calls aoAbrir,
 * which leaves the choice of what to open to the table.
 */
import { juntarClasses } from '@/data/texto/basico'
import { formatarCentavosSemMoeda } from '@/data/texto/dinheiro'
import { formatarPercentual } from '@/data/texto/numeros'
import type { LinhaAVista } from '../motor/linhas'
import { LINHA_DO_NAO_EXPLICADO } from '../motor/linhasDeSaldo'
import type { Analises, CelulaDoDemonstrativo, ColunaDoDemonstrativo } from '../motor/tipos'

interface Props {
  linha: LinhaAVista
  coluna: ColunaDoDemonstrativo
  celula: CelulaDoDemonstrativo
  mostrar: Analises
  aoAbrir: () => void
}

/**
 * Shared with the table's header, so that headings and values keep the same alignment and shading.
 */
export const estiloDaColuna = ({ total, comparacao }: ColunaDoDemonstrativo): string =>
  juntarClasses(
    'px-3 py-1.5 text-right align-top whitespace-nowrap tabular-nums',
    total && 'bg-slate-100/70',
    comparacao && 'text-slate-600',
  )

const pct = (valor: number | null) => (valor === null ? '' : formatarPercentual(valor, 1))
/**
 * Takes the change already multiplied by linha.efeito, so the colour follows the effect and not
 * the direction. A rise of 10 on a row whose efeito is -1 gives -10 and turns red, though its
 * arrow still points up. Zero falls on the green side, which is why the horizontal analysis tests
 * for zero before asking for a colour.
 */
const corDoEfeito = (efeito: number) => (efeito < 0 ? 'text-red-700' : 'text-emerald-700')

/**
 * The unexplained row is tested first because any difference there matters, above or below zero.
 * Of the others, only totals and balances turn red when negative.
 */
function corDoValor({ id, tipo }: LinhaAVista, centavos: number) {
  if (id === LINHA_DO_NAO_EXPLICADO) return centavos !== 0 && 'text-amber-700'
  return (tipo === 'total' || tipo === 'saldo') && centavos < 0 && 'text-red-700'
}

export function CelulasDaColuna({ linha, coluna, celula, mostrar, aoAbrir }: Props) {
  const { valorCentavos, lancamentos, av, ah, orcadoCentavos, desvioCentavos, desvioPct } = celula
  const estilo = estiloDaColuna(coluna)
  return (
    <>
      <td className={estilo}>
        {linha.tipo === 'indicador' ? (
          pct(celula.pct)
        ) : (
          <button
            type="button"
            disabled={!lancamentos}
            title={`${lancamentos} lançamento(s) — clique para ver`}
            onClick={aoAbrir}
            className={juntarClasses('rounded-sm enabled:hover:underline', corDoValor(linha, valorCentavos))}
          >
            {formatarCentavosSemMoeda(valorCentavos)}
          </button>
        )}
        <div className="flex justify-end gap-2 text-xs font-normal text-slate-600">
          {mostrar.av && av !== null && <span title="Análise vertical">{pct(av)}</span>}
          {mostrar.ah && ah !== null && (
            <span title="Análise horizontal" className={ah * linha.efeito ? corDoEfeito(ah * linha.efeito) : undefined}>
              {['↓', '→', '↑'][Math.sign(ah) + 1]} {pct(Math.abs(ah))}
            </span>
          )}
        </div>
      </td>
      {mostrar.orcado && (
        <>
          <td className={juntarClasses(estilo, 'font-normal text-slate-600')}>
            {orcadoCentavos !== null && formatarCentavosSemMoeda(orcadoCentavos)}
          </td>
          <td className={juntarClasses(estilo, 'font-normal')}>
            {desvioCentavos !== null && (
              <div className={corDoEfeito(desvioCentavos * linha.efeito)}>
                {formatarCentavosSemMoeda(desvioCentavos)}
                <div className="text-xs">{pct(desvioPct)}</div>
              </div>
            )}
          </td>
        </>
      )}
    </>
  )
}

/*
 * Draws the cash table, with periods as columns and categories as rows, split into money in, money
 * out, result and closing balance. The amounts come ready from the quadro, apart from the overall
 * result, subtracted here. The chosen cell belongs to the caller: a click reports the pair of keys
 * or null, and the mark appears when the new value comes back through the props.
 */
import { juntarClasses } from '@/data/texto/basico'
import { formatarCentavosSemMoeda as reais } from '@/data/texto/dinheiro'
import { formatarPercentual } from '@/data/texto/numeros'
import type { QuadroDoCaixa } from '../quadroDoCaixa'

/**
 * Holds keys and not positions, so the choice does not depend on the order of rows or columns.
 */
export interface CelulaEscolhida {
  fileira: string
  coluna: string
}

interface Props {
  quadro: QuadroDoCaixa
  escolhida: CelulaEscolhida | null
  aoEscolher: (celula: CelulaEscolhida | null) => void
}

/**
 * The name column stays put while the numbers scroll under it. bg-inherit takes the background of
 * the row, so a row using this class needs a background colour of its own, or the numbers would
 * show through the name.
 */
const NOME = 'sticky left-0 min-w-28 bg-inherit px-2 py-1.5 text-left max-sm:text-xs sm:min-w-40'
const NUMERO = 'whitespace-nowrap px-2 py-1.5 text-right tabular-nums'

/**
 * Zero becomes a dash so that the filled cells stand out. The postponed amount goes on its own
 * line and is not added to the main value.
 */
const Valor = ({ centavos, adiado }: { centavos: number; adiado: number }) => (
  <>
    {centavos ? reais(centavos) : '—'}
    {adiado > 0 && <span className="block text-xs font-normal text-amber-700">adiado {reais(adiado)}</span>}
  </>
)

/**
 * Both directions share this body. In the heading row the postponed amount is forced to 0 for
 * money in, while the category rows show whatever their own cells bring.
 */
function Sentido({ entrada, quadro, escolhida, aoEscolher }: Props & { entrada: boolean }) {
  const { colunas } = quadro
  return (
    <tbody>
      <tr className="bg-slate-50 font-semibold">
        <th scope="row" className={NOME}>
          {entrada ? 'Entradas' : 'Saídas'}
        </th>
        {colunas.map(({ chave, entradasCentavos, saidasCentavos, adiadoCentavos }) => (
          <td key={chave} className={NUMERO}>
            <Valor centavos={entrada ? entradasCentavos : saidasCentavos} adiado={entrada ? 0 : adiadoCentavos} />
          </td>
        ))}
        <td className={NUMERO}>
          <Valor
            centavos={entrada ? quadro.totalEntradasCentavos : quadro.totalSaidasCentavos}
            adiado={entrada ? 0 : quadro.totalAdiadoCentavos}
          />
        </td>
      </tr>
      {(entrada ? quadro.entradas : quadro.saidas).map(fileira => (
        <tr key={fileira.chave} className="border-t border-slate-100 bg-white">
          <th scope="row" className={juntarClasses(NOME, 'pl-4 font-normal')}>
            {fileira.rotulo}{' '}
            <span className="text-xs text-slate-600">{formatarPercentual(fileira.participacaoPct)}</span>
          </th>
          {fileira.celulas.map(({ valorCentavos, adiadoCentavos, linhas }, i) => {
            // Cells have no column key of their own and are matched by position, so celulas must
            // have the same order as colunas and be no longer; an extra cell would fail on reading
            // chave.
            const coluna = colunas[i]!.chave
            // Both keys have to match, since the same column key repeats in all the rows.
            const marcada = escolhida?.fileira === fileira.chave && escolhida.coluna === coluna
            // Clicking the marked cell clears the choice, and clicking another replaces it. The
            // button is disabled by the lack of rows behind it, not by the value: a cell showing a
            // dash can still be opened if it holds movements.
            return (
              <td key={coluna} className="p-0">
                <button
                  type="button"
                  disabled={!linhas.length}
                  aria-pressed={marcada}
                  onClick={() => aoEscolher(marcada ? null : { fileira: fileira.chave, coluna })}
                  className={juntarClasses(
                    NUMERO,
                    'w-full rounded enabled:hover:bg-slate-100 disabled:text-slate-400',
                    marcada && 'bg-marca-50 ring-1 ring-marca-600',
                  )}
                >
                  <Valor centavos={valorCentavos} adiado={adiadoCentavos} />
                </button>
              </td>
            )
          })}
          <td className={NUMERO}>
            <Valor centavos={fileira.totalCentavos} adiado={fileira.adiadoCentavos} />
          </td>
        </tr>
      ))}
    </tbody>
  )
}

/**
 * Puts the two directions between the header and the totals, in a container that scrolls sideways
 * when the periods do not fit.
 */
export function TabelaDoQuadro(props: Props) {
  // piorColuna is a position in colunas, compared with the map index to place the "o menor" mark,
  // so the columns must be drawn in the order received.
  const { colunas, piorColuna, totalEntradasCentavos, totalSaidasCentavos, saldoFinalCentavos } = props.quadro
  // The last cell of the result row is total in minus total out: 500000 less 320000 cents gives
  // 180000. The last cell of the balance row is the final balance, because balances already
  // accumulate and cannot be summed across periods. These two rows print zero as a number, not as
  // a dash.
  return (
    <div className="overflow-x-auto">
      <table aria-label="Quadro do caixa, em reais" className="w-full text-sm">
        <thead>
          <tr className="bg-white text-xs text-slate-600">
            <th className={NOME}>Em R$</th>
            {colunas.map(({ chave, rotulo, hoje }) => (
              <th key={chave} className={juntarClasses(NUMERO, hoje && 'text-marca-700')}>
                {rotulo}
                {hoje && ' · hoje'}
              </th>
            ))}
            <th className={NUMERO}>Total</th>
          </tr>
        </thead>
        <Sentido entrada {...props} />
        <Sentido entrada={false} {...props} />
        <tfoot className="border-t border-slate-300 font-semibold">
          <tr className="bg-white">
            <th scope="row" className={NOME}>
              Resultado
            </th>
            {colunas.map(({ chave, resultadoCentavos }) => (
              <td key={chave} className={NUMERO}>
                {reais(resultadoCentavos)}
              </td>
            ))}
            <td className={NUMERO}>{reais(totalEntradasCentavos - totalSaidasCentavos)}</td>
          </tr>
          <tr className="bg-slate-50">
            <th scope="row" className={NOME}>
              Saldo ao fim
            </th>
            {colunas.map(({ chave, saldoCentavos, negativo, abaixoDaReserva }, i) => (
              <td
                key={chave}
                className={juntarClasses(NUMERO, negativo && 'text-red-700', abaixoDaReserva && 'text-amber-700')}
              >
                {reais(saldoCentavos)}
                {i === piorColuna && <span className="block text-xs font-normal">o menor</span>}
              </td>
            ))}
            <td className={NUMERO}>{reais(saldoFinalCentavos)}</td>
          </tr>
        </tfoot>
      </table>
    </div>
  )
}

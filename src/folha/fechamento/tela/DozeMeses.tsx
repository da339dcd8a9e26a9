/*
 * Lists the recent months of one company, each row a button that opens that month. It keeps no
 * state: the rows, the highlighted month and the loading flag come from the month read by the
 * page, and a click only reports the chosen month back. A month without a closing shows dashes in
 * place of people and amounts.
 */
import type { Mes } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo } from '@/data/ui/avisos/Selo'
import { CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { rotuloDaCompetencia } from '@/ponto/folhaManual/periodo'
import { type CabecalhoDaFolha, pessoasDaFolha } from '../../folhaFechada'
import { situacaoNoGoverno } from './passosDoMes'
import type { FechamentoDoMes } from './useFechamentoDoMes'

/**
 * A reopened closing is still a record with its date and totals, so having one is not enough to
 * say "Fechada": the reopening date is looked at first. Only the lack of a record means the month
 * was not closed.
 */
function SeloDoFechamento({ fechamento }: { fechamento: CabecalhoDaFolha | null }) {
  if (!fechamento) return <Selo>Não fechada</Selo>
  return fechamento.reabertaEm ? <Selo tom="atencao">Reaberta</Selo> : <Selo tom="ok">Fechada</Selo>
}

/**
 * The seal waits for the read to finish, because a closing that has not arrived looks the same as
 * none and would show "Não fechada" for a closed month. Reopened months keep showing people and
 * net pay from the cancelled closing. The current month is marked twice, by color and by
 * aria-current, for those who cannot see the color.
 */
export const DozeMeses = ({ mes, aoAbrir }: { mes: FechamentoDoMes; aoAbrir: (competencia: Mes) => void }) => (
  <SecaoDaPagina>
    <CartaoTitulo acoes={mes.carregando && <span className="text-xs text-slate-600">carregando…</span>}>
      Os últimos 12 meses desta empresa
    </CartaoTitulo>
    <ul className="-mx-2 divide-y divide-slate-100">
      {mes.meses.map(({ competencia, fechamento, registro }) => (
        <li key={competencia}>
          <button
            type="button"
            aria-current={competencia === mes.competencia}
            onClick={() => aoAbrir(competencia)}
            className={juntarClasses(
              'grid w-full grid-cols-2 items-center gap-x-4 gap-y-1 rounded-md px-2 py-2 text-left text-sm text-slate-600',
              'lg:grid-cols-[8.5rem_6.5rem_1fr_7.5rem_8rem]',
              competencia === mes.competencia ? 'bg-marca-50' : 'hover:bg-slate-50',
            )}
          >
            <span className="font-medium text-slate-900">{rotuloDaCompetencia(competencia)}</span>
            <span className="max-lg:text-right">{!mes.carregando && <SeloDoFechamento fechamento={fechamento} />}</span>
            <span>
              {fechamento
                ? `${pessoasDaFolha(fechamento)} pessoa(s) · pago ${diaBr(fechamento.pagamentoEm) || 'sem dia'}`
                : '—'}
            </span>
            <span className="text-right text-slate-900 tabular-nums">
              {fechamento ? formatarCentavos(fechamento.totalLiquidoCentavos) : '—'}
            </span>
            <span className="text-xs lg:text-right">eSocial: {situacaoNoGoverno(registro)}</span>
          </button>
        </li>
      ))}
    </ul>
    <p className="mt-3 text-xs text-slate-600">
      Toque num mês para abrir a folha dele. "Reaberta" quer dizer que o fechamento foi cancelado e a folha ainda não
      foi fechada de novo.
    </p>
  </SecaoDaPagina>
)

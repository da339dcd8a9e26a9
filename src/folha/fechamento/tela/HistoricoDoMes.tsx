/*
 * Shows a month's payroll history as a timeline, newest entry first. The entries that
 * historicoDaFolha derives from the closed payroll header are turned into display markers, the
 * payment-day notice is added when the header has one, and the sorted result is drawn as a list.
 * Nothing is loaded or kept in state here: the whole timeline is computed again from the
 * fechamento prop on each render, and a list that comes out empty gets an explanatory sentence.
 */
import { dataHoraBr, diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { corDoPonto, type Tom } from '@/data/ui/avisos/Selo'
import { CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import type { CabecalhoDaFolha, EntradaDoHistoricoDaFolha } from '../../folhaFechada'
import { historicoDaFolha } from '../historico'

interface Marco {
  em: string
  titulo: string
  detalhe: string | null
  tom: Tom
}

/**
 * Any tipo other than 'reaberta' is worded as a closing. The net amount is only appended to the
 * head count, so when pessoas is null the detail is null even if a net amount exists.
 */
function marcoDe({ tipo, em, por, motivo, pessoas, liquidoCentavos }: EntradaDoHistoricoDaFolha): Marco {
  if (tipo === 'reaberta')
    return { em, titulo: `Fechamento cancelado por ${por}`, detalhe: motivo && `Motivo: ${motivo}`, tom: 'atencao' }
  // Compared with null, not tested for truthiness, so a net of zero is still printed.
  const liquido = liquidoCentavos === null ? '' : ` · líquido ${formatarCentavos(liquidoCentavos)}`
  const detalhe = pessoas === null ? null : `${pessoas} pessoa(s)${liquido}`
  return { em, titulo: `Folha fechada por ${por}`, detalhe, tom: 'ok' }
}

function marcosDoMes(fechamento: CabecalhoDaFolha | null): Marco[] {
  const marcos = historicoDaFolha(fechamento).map(marcoDe)
  if (fechamento?.pagamentoInformadoEm)
    marcos.push({
      em: fechamento.pagamentoInformadoEm,
      titulo: `Dia do pagamento informado por ${fechamento.pagamentoInformadoPor || '—'}`,
      detalhe: fechamento.pagamentoEm && `Pagamento em ${diaBr(fechamento.pagamentoEm)}`,
      tom: 'neutro',
    })
  // Timestamps are compared as text, which gives time order only while they share one sortable
  // format. Sorting in place is harmless because map has just created this array.
  return marcos.sort((a, b) => b.em.localeCompare(a.em))
}

export function HistoricoDoMes({ fechamento }: { fechamento: CabecalhoDaFolha | null }) {
  const marcos = marcosDoMes(fechamento)
  return (
    <SecaoDaPagina>
      <CartaoTitulo>Histórico do mês</CartaoTitulo>
      {!marcos.length && (
        <p className="text-sm text-slate-600">
          Nada registrado neste mês ainda: o histórico começa quando a folha é fechada.
        </p>
      )}
      <ol aria-label="Histórico do mês" className="ml-1 border-l border-slate-200">
        {marcos.map(({ em, titulo, detalhe, tom }) => (
          <li key={em + titulo} className="relative pb-4 pl-4 text-sm last:pb-0">
            <span aria-hidden className={`absolute top-1 -left-[4.5px] size-2 rounded-full ${corDoPonto[tom]}`} />
            <p className="text-xs text-slate-600 tabular-nums">{dataHoraBr(em)}</p>
            <p className="font-medium text-slate-900">{titulo}</p>
            {detalhe && <p className="break-words text-slate-600">{detalhe}</p>}
          </li>
        ))}
      </ol>
    </SecaoDaPagina>
  )
}

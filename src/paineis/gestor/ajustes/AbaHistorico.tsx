/*
 * Shows the reports received, grouped by month, with the number of runs and the summed AI cost in
 * each month's heading. Each run is a button that puts its report in local state, and that state
 * opens a window with the full card. Nothing is read or sorted here: the rows keep the order in
 * which GestorIaPage hands them over, newest first.
 */
import { useState } from 'react'
import { competenciaPorExtenso, dataHoraBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { comInicialMaiuscula, pluralizar } from '@/data/texto/basico'
import { Janela } from '@/data/ui/janelas/Janela'
import { Painel } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { CartaoDoRelatorio } from '../pendencias/CartaoDoRelatorio'
import { descreverSemIa } from '../semIaPorque'
import { tituloDoSetor } from '../setores'
import type { RelatorioDoGestor } from '../tipos'
import { formatarDolares, mesDaData } from './custos'

/** Sem os preços, ou numa rodada sem IA, não há custo a dizer. */
function textoDoCusto(relatorios: readonly RelatorioDoGestor[]): string {
  // A report without a cost adds nothing to the list, but a cost of 0 stays in it. So costs of
  // 0.25, missing and 0.5 sum to 0.75, and a single 0 is formatted as an amount; the dash appears
  // only when no report has a cost.
  const custos = relatorios.flatMap(({ consumo }) => consumo?.dolares ?? [])
  return custos.length ? formatarDolares(custos.reduce((soma, custo) => soma + custo, 0)) : '—'
}

export function AbaHistorico({ relatorios }: { relatorios: readonly RelatorioDoGestor[] }) {
  // Holds the clicked report itself, so the window goes on showing it if the list changes
  // meanwhile. The hook must stay above the early return, since React needs the same hooks on each
  // render.
  const [aberto, abrir] = useState<RelatorioDoGestor | null>(null)
  if (!relatorios.length)
    return <Vazio titulo="Nenhuma rodada nos últimos meses" dica="Ligue um setor e aperte em Rodar agora." />
  // The month taken from dia is both the grouping key and the heading, while each row shows the
  // date and time from em. textoDoCusto serves both totals: it gets the whole month for the
  // heading and a list of one for the row.
  return (
    <>
      {[...agruparPor(relatorios, ({ dia }) => mesDaData(dia))].map(([mes, doMes]) => (
        <section key={mes}>
          <h3 className="mb-2 flex flex-wrap justify-between gap-x-4 text-sm font-semibold text-slate-900">
            {comInicialMaiuscula(competenciaPorExtenso(mes))}
            <span className="font-normal text-slate-600 tabular-nums">
              {pluralizar(doMes.length, 'rodada', 'rodadas')} · {textoDoCusto(doMes)}
            </span>
          </h3>
          <Painel>
            <ul className="divide-y divide-slate-100">
              {doMes.map(relatorio => (
                <li key={relatorio.id}>
                  <button
                    type="button"
                    onClick={() => abrir(relatorio)}
                    className="alvo flex w-full flex-wrap items-center gap-x-4 gap-y-0.5 px-4 py-2 text-left text-sm hover:bg-slate-50"
                  >
                    <span className="w-32 text-slate-600 tabular-nums">{dataHoraBr(relatorio.em)}</span>
                    <span className="font-medium text-slate-900">{tituloDoSetor(relatorio.setor)}</span>
                    <span className="text-slate-600">
                      {relatorio.comIa ? 'Com a IA' : `Em lista — ${descreverSemIa(relatorio.semIaPorque)}`}
                    </span>
                    <span className="ml-auto text-slate-600 tabular-nums">{textoDoCusto([relatorio])}</span>
                  </button>
                </li>
              ))}
            </ul>
          </Painel>
        </section>
      ))}
      <Janela open={!!aberto} size="lg" title="Relatório da rodada" aoFechar={() => abrir(null)}>
        {aberto && <CartaoDoRelatorio relatorio={aberto} />}
      </Janela>
    </>
  )
}

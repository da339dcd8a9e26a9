/*
 * Draws the results of the events in a chosen period and compares the main figures with the period
 * before. Two reads feed it, one for each period; the current one becomes the full panel of
 * figures and the earlier one just a summary, used for the variations and the alerts. Nothing is
 * drawn until both reads are complete. Permission to see values does not change the calculation,
 * only what is shown, so people without it get the same page with the money left out.
 */
import { useMemo } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { formatarDinheiroDoEvento as dinheiro } from '@/eventos/noite/contasDaNoite'
import { useDadosDosEventos } from '@/eventos/noite/useDadosDosEventos'
import { usePodeVerValores } from '@/eventos/noite/useEventosValores'
import { alertasDoPeriodo, painelDoPeriodo, resumoDosEventos, variacaoPct } from './bi'
import { BarrasDoRanking, BarrasDosDias, Bloco, CartaoDeNumero, CartaoDoPilar, Indice, LinhasDoFunil } from './blocos'
import { nomeDaNoite } from './eventoAoVivo'
import { agoraDoPainel, type PeriodoDoPainel, periodoAnterior } from './periodo'

/**
 * Caps both the people and the nights lists. The cut keeps the first ten in the order
 * painelDoPeriodo delivers them, and nothing here sorts again, so who makes the list depends on
 * that order.
 */
const A_VISTA = 10
/**
 * Turns the tone of an alert into the severity that Aviso takes: 'ruim' becomes 'impede', while
 * good news is shown as plain 'info'. 'as const' keeps the exact words instead of widening them to
 * string. A new tone in the alerts needs an entry here.
 */
const GRAVIDADE = { bom: 'info', ruim: 'impede', atencao: 'atencao' } as const

/**
 * All the hooks run before the early return further down, because React needs the same hooks in
 * the same order on every render. A new hook has to go above that return too.
 */
export function AoVivoNoPeriodo({ periodo }: { periodo: PeriodoDoPainel }) {
  // Each piece of money on the page checks this flag for itself, so a new figure needs its own
  // check. The alerts are filtered by title: without permission, only those that start with
  // 'Comparecimento' or end with 'fora da escala' stay. Rewording a title in ./bi can therefore
  // make an alert vanish for these people, or show them one that speaks of money.
  const veValores = usePodeVerValores()
  const { eventos, presencasIdx, prestadores, leitura } = useDadosDosEventos(periodo)
  // Memoised so that the object stays the same while 'periodo' does. It is a dependency of the
  // earlier summary, and a fresh object on each render would redo that calculation every time. A
  // parent that passes a new 'periodo' on each render undoes this.
  const antes = useMemo(() => periodoAnterior(periodo), [periodo])
  const deAntes = useDadosDosEventos(antes)
  // The clock is read inside the memo and is not among its dependencies, so "now" moves only when
  // the data or the period change. A page left open does not turn a planned night into a past one
  // just because time went by.
  const contas = useMemo(
    () => painelDoPeriodo(eventos, presencasIdx, periodo, agoraDoPainel(), prestadores),
    [eventos, presencasIdx, periodo, prestadores],
  )
  // The earlier period needs no rankings, funnel or lists, so only its summary is worked out.
  const resumoDeAntes = useMemo(
    () => resumoDosEventos(deAntes.eventos, deAntes.presencasIdx, antes, agoraDoPainel()),
    [deAntes.eventos, deAntes.presencasIdx, antes],
  )
  const { resumo, casas, funcoes, funil, integridade, semana, horas, noites, pessoas, dias, melhorDia } = contas
  // Pela metade, o período anterior diria que o lucro subiu.
  const lido = estadoDasLeituras(leitura, deAntes.leitura)
  // Loading, failure and an empty period share this exit, with the empty notice as the child of
  // AguardarLeitura. Below it there is at least one event in the period, though the earlier period
  // may still have none, and its figures can then be zero.
  if (lido.carregando || lido.erro || !resumo.eventos)
    return (
      <AguardarLeitura leitura={lido} oQue="os eventos">
        <Vazio titulo="Nenhum evento neste período." />
      </AguardarLeitura>
    )
  // Sem dinheiro à vista, ficam só os avisos que não o dizem.
  const avisos = alertasDoPeriodo(resumo, resumoDeAntes, casas, funcoes).filter(
    ({ titulo }) => veValores || /^Comparecimento|fora da escala$/.test(titulo),
  )
  // Hours with neither entries nor exits are dropped, so the list can skip from one hour to a much
  // later one.
  const movimentadas = horas.filter(({ entradas, saidas }) => entradas || saidas)
  // One scale serves both entries and exits, so their bars can be compared. The 1 covers a period
  // without movement, where Math.max would otherwise give -Infinity. Each bar takes at most 50% of
  // the width, so the pair shares one row: with a peak of 40, an hour with 20 entries and 10 exits
  // draws 25% and 12.5%.
  const maiorHora = Math.max(1, ...movimentadas.flatMap(({ entradas, saidas }) => [entradas, saidas]))
  // Optional pieces compare with '> 0' before '&&' because React prints a bare 0 but draws nothing
  // for false. Alerts use their title as key, so two alerts in the same period must not share one.
  return (
    <div className="flex flex-col gap-4">
      <div className="grid grid-cols-2 gap-3 lg:grid-cols-4">
        {veValores && (
          <>
            <CartaoDeNumero
              titulo="Faturamento"
              valor={dinheiro(resumo.receita)}
              sub={`${dinheiro(resumo.ticketMedioEvento)} por evento`}
              delta={variacaoPct(resumo.receita, resumoDeAntes.receita)}
            />
            <CartaoDeNumero
              titulo="Custo"
              valor={dinheiro(resumo.custo)}
              sub={
                resumo.custoPrevisto > 0 &&
                `mais ${dinheiro(resumo.custoPrevisto)} de materiais das noites que não acabaram`
              }
              delta={variacaoPct(resumo.custo, resumoDeAntes.custo)}
              invertido
            />
            <CartaoDeNumero
              titulo="Lucro"
              valor={dinheiro(resumo.margem)}
              sub={`${Math.round(resumo.margemPct)}% da receita · ${dinheiro(resumo.margemPorDiaria)} por diária`}
              delta={variacaoPct(resumo.margem, resumoDeAntes.margem)}
            />
          </>
        )}
        <CartaoDeNumero
          titulo="Eventos"
          valor={resumo.eventos}
          sub={`${resumo.diarias} diárias de ${resumo.pessoasUnicas} pessoas`}
          delta={variacaoPct(resumo.eventos, resumoDeAntes.eventos)}
        />
        <CartaoDeNumero
          titulo="Comparecimento"
          valor={`${Math.round(resumo.taxaComparecimento)}%`}
          sub={`${resumo.faltas} falta(s) em ${resumo.escalados} escalas`}
        />
        <CartaoDeNumero
          titulo="Vagas vazias"
          valor={resumo.vagasVazias}
          sub={`de ${resumo.vagasOfertadas} contratadas`}
          delta={variacaoPct(resumo.vagasVazias, resumoDeAntes.vagasVazias)}
          invertido
        />
        <CartaoDeNumero titulo="Sem check-out" valor={resumo.semCheckout} sub="seguram o pagamento" />
        <CartaoDeNumero
          titulo="Substituições"
          valor={resumo.substituicoes}
          sub={`${resumo.foraDaEscala} fora da escala`}
        />
      </div>
      {veValores && resumo.noitesSemPreco > 0 && (
        <Aviso>
          {resumo.noitesSemPreco} noite(s) com gente e sem preço: custaram {dinheiro(resumo.custoSemPreco)} e não
          cobraram nada. Preencha o valor cobrado nas vagas.
        </Aviso>
      )}
      {avisos.map(({ tom, titulo, detalhe }) => (
        <Aviso key={titulo} gravidade={GRAVIDADE[tom]}>
          <b>{titulo}</b> — {detalhe}
        </Aviso>
      ))}
      <div className="grid items-start gap-4 xl:grid-cols-2">
        {veValores && (
          <>
            <Bloco titulo="Dia a dia">
              <BarrasDosDias dias={dias} marcado={melhorDia} />
            </Bloco>
            <Bloco titulo="Lucro por casa">
              <BarrasDoRanking linhas={casas} vazio="Nenhuma casa no período" />
            </Bloco>
            <Bloco titulo="Lucro por função">
              <BarrasDoRanking linhas={funcoes} vazio="Ninguém trabalhou no período" />
            </Bloco>
          </>
        )}
        <Bloco titulo="Da vaga contratada à diária paga">
          <LinhasDoFunil etapas={funil} />
        </Bloco>
        <Bloco titulo="Prova das presenças">
          <div className="flex flex-wrap items-center gap-4">
            <Indice pct={integridade.indice} />
            <ul className="flex min-w-56 grow basis-0 flex-col gap-3">
              {integridade.pilares.map(pilar => (
                <CartaoDoPilar key={pilar.chave} pilar={pilar} />
              ))}
            </ul>
          </div>
        </Bloco>
        <Bloco titulo="Por dia da semana">
          <ul className="flex flex-col gap-1 text-sm tabular-nums">
            {semana
              .filter(dia => dia.eventos > 0)
              .map(({ rotulo, eventos: quantos, diarias, mediaPorEvento }) => (
                <li key={rotulo} className="flex justify-between gap-3">
                  <span>{rotulo}</span>
                  <span>
                    {quantos} evento(s) · {diarias} diária(s)
                    {veValores && ` · média de ${dinheiro(mediaPorEvento)}`}
                  </span>
                </li>
              ))}
          </ul>
        </Bloco>
        <Bloco titulo="Movimento na porta, por hora">
          <ul className="flex flex-col gap-1 text-xs tabular-nums">
            {movimentadas.map(({ hora, rotulo, entradas, saidas }) => (
              <li key={hora} className="grid grid-cols-[2rem_1fr_5.5rem] items-center gap-2">
                <span>{rotulo}</span>
                <span className="flex h-3 gap-px">
                  <span className="rounded-xs bg-emerald-500" style={{ width: `${(entradas / maiorHora) * 50}%` }} />
                  <span className="rounded-xs bg-marca-500" style={{ width: `${(saidas / maiorHora) * 50}%` }} />
                </span>
                <span>
                  {entradas} ▲ {saidas} ▼
                </span>
              </li>
            ))}
          </ul>
        </Bloco>
        <Bloco titulo="Quem mais trabalhou">
          <ol className="divide-y divide-slate-100 text-sm">
            {pessoas
              .slice(0, A_VISTA)
              .map(({ prestadorId, nome, diarias, ganho, faltas, confiabilidade, cobriuFalta }) => (
                <li key={prestadorId} className="flex justify-between gap-3 py-1.5">
                  <span className="min-w-0">
                    {nome}
                    <span className="block text-xs text-slate-600">
                      {faltas} falta(s){cobriuFalta > 0 && ` · cobriu ${cobriuFalta}`}
                    </span>
                  </span>
                  <span className="text-right tabular-nums">
                    {diarias} diária(s)
                    <span className="block text-xs text-slate-600">
                      {veValores && `${dinheiro(ganho)} · `}vem {Math.round(confiabilidade)}%
                    </span>
                  </span>
                </li>
              ))}
          </ol>
        </Bloco>
        <Bloco titulo="Noites">
          <ul className="divide-y divide-slate-100 text-sm">
            {noites.slice(0, A_VISTA).map(({ evento, pessoas: quantas, faltas, jaAconteceu, margem, margemPct }) => (
              <li key={evento.id} className="flex justify-between gap-3 py-1.5">
                <span className="min-w-0">
                  {diaBr(evento.data)} · {nomeDaNoite(evento)} {!jaAconteceu && <Selo tom="info">prevista</Selo>}
                </span>
                <span className="text-right tabular-nums">
                  {quantas} pessoa(s){faltas > 0 && `, ${faltas} falta(s)`}
                  {veValores && (
                    <span className="block text-xs text-slate-600">
                      {dinheiro(margem)} ({Math.round(margemPct)}%)
                    </span>
                  )}
                </span>
              </li>
            ))}
          </ul>
        </Bloco>
      </div>
    </div>
  )
}

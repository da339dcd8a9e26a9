/*
 * Draws the dashboard for a chosen period and compares it with the period before. Two readings run
 * side by side, one for each period; the current one goes through `painelDoPeriodo`, which yields
 * every figure and list shown, while the earlier one is only reduced to a summary for comparison.
 * Nothing is drawn until both readings are done. Money blocks, money alerts and the price notice
 * depend on `veValores`, which is also passed to the lists that mix money with other data.
 */
import { useMemo } from 'react'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { usePodeVerValores } from '@/sessao/usePodeVerValores'
import { formatarDinheiroDoEvento as dinheiro } from '../noite/contasDaNoite'
import { useDadosDosEventos } from '../noite/useDadosDosEventos'
import { alertasDoPeriodo, painelDoPeriodo, resumoDosEventos } from './bi'
import { BarrasDoRanking, BarrasDosDias, Bloco, CartaoDoPilar, Indice, LinhasDoFunil } from './blocos'
import { NoitesDoPeriodo, PorDiaDaSemana, PorHora, QuemMaisTrabalhou } from './listasDoPeriodo'
import { NumerosDoPeriodo } from './NumerosDoPeriodo'
import { agoraDoPainel, type PeriodoDoPainel, periodoAnterior } from './periodo'

/**
 * Cuts both the people and the nights lists; the slice keeps the first ten in the order the panel
 * delivers them.
 */
const A_VISTA = 10
/**
 * Translates the tone of an alert into the severity `Aviso` takes. `as const` keeps the values as
 * literals, so a tone without an entry here fails type checking.
 */
const GRAVIDADE = { bom: 'info', ruim: 'impede', atencao: 'atencao' } as const

export function AoVivoNoPeriodo({ periodo }: { periodo: PeriodoDoPainel }) {
  const veValores = usePodeVerValores()
  const { eventos, presencasIdx, prestadores, leitura } = useDadosDosEventos(periodo)
  // Memoised so the same object is kept between renders: it feeds a reading and is a dependency of
  // `resumoDeAntes`, which would otherwise be recomputed on each render.
  const antes = useMemo(() => periodoAnterior(periodo), [periodo])
  const deAntes = useDadosDosEventos(antes)
  // `agoraDoPainel()` is read inside the memo and is not a dependency, so the time used is that of
  // the last recomputation; it moves on when the period or the data change, not by itself.
  const contas = useMemo(
    () => painelDoPeriodo(eventos, presencasIdx, periodo, agoraDoPainel(), prestadores),
    [eventos, presencasIdx, periodo, prestadores],
  )
  // The previous period gets the summary alone, with no prestadores and no rankings, because only
  // its totals are compared.
  const resumoDeAntes = useMemo(
    () => resumoDosEventos(deAntes.eventos, deAntes.presencasIdx, antes, agoraDoPainel()),
    [deAntes.eventos, deAntes.presencasIdx, antes],
  )
  const { resumo, casas, funcoes, funil, integridade, semana, horas, noites, pessoas, dias, melhorDia } = contas
  // Pela metade, o período anterior diria que o lucro subiu.
  const lido = estadoDasLeituras(leitura, deAntes.leitura)
  // This exit must stay below the hooks, since React needs them called in the same order on every
  // render. An empty current period ends here even when the previous one had events; an empty
  // previous period does not.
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
  // From here on both periods are fully read and the current one has at least one event.
  return (
    <div className="flex flex-col gap-4">
      <NumerosDoPeriodo resumo={resumo} deAntes={resumoDeAntes} veValores={veValores} />
      {veValores && resumo.noitesSemPreco > 0 && (
        <Aviso>
          {pluralizar(resumo.noitesSemPreco, 'noite', 'noites')} com gente e sem preço: custo de{' '}
          {dinheiro(resumo.custoSemPreco)}, e nada cobrado. Preencha o valor cobrado nas vagas.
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
          <PorDiaDaSemana semana={semana} veValores={veValores} />
        </Bloco>
        <Bloco titulo="Movimento na porta, por hora">
          <PorHora horas={horas} />
        </Bloco>
        <Bloco titulo="Quem mais trabalhou">
          <QuemMaisTrabalhou pessoas={pessoas.slice(0, A_VISTA)} veValores={veValores} />
        </Bloco>
        <Bloco titulo="Noites">
          <NoitesDoPeriodo noites={noites.slice(0, A_VISTA)} veValores={veValores} />
        </Bloco>
      </div>
    </div>
  )
}

/*
 * Screen that shows the approval decisions of a period, with filters, charts, a table, a CSV
 * export and a printed report. The period goes into the database query, while the other filters
 * and the search run in memory over what came back. The filtered list, newest first, then feeds
 * the summary, the charts, the table and both outputs, so they all describe the same set of
 * decisions. Clicking a bar in a chart sets the same filter state as the lists at the top.
 */
import { onde } from '@nuvem/cliente/banco'
import { ChartColumn, Printer } from 'lucide-react'
import { type ReactNode, useMemo, useState } from 'react'
import { baixarArquivoDeTexto } from '@/data/csv/baixarArquivoDeTexto'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { useImprimir } from '@/data/papel/useImprimir'
import { juntarClasses } from '@/data/texto/basico'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { type Filtro, opcoesDistintas, resumoDosFiltros } from '@/data/ui/listas/opcoes'
import { PeriodoRapido, usePeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { descreverPeriodo } from '@/data/ui/listas/periodo'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { BotaoDeExportar } from '@/data/ui/pagina/BotaoDeExportar'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useMarcaDoFinanceiro } from '@/shell/identidade/useMarcaDoFinanceiro'
import { useNomeDaEmpresa } from '../useNomeDaEmpresa'
import {
  asMaisNovasPrimeiro,
  csvDasDecisoes,
  destaquesDasDecisoes,
  EIXOS,
  type Eixo,
  filtrarDecisoes,
  GRUPOS_DO_RESUMO,
  gruposPor,
  resumoDasDecisoes,
} from './decisoes'
import { BarrasDasDecisoes, DecisoesPorDia, DecisoesPorHora } from './graficos'
import { papelDoRelatorioDeAprovacoes } from './papelDoRelatorioDeAprovacoes'
import { TabelaDasDecisoes } from './TabelaDasDecisoes'
import type { DecisaoDeAprovacao } from './tipos'

const Quadro = ({ titulo, className = '', children }: { titulo: string; className?: string; children: ReactNode }) => (
  <Cartao className={`min-w-0 ${className}`}>
    <CartaoTitulo>{titulo}</CartaoTitulo>
    {children}
  </Cartao>
)

/**
 * These keys are the ones `escolher` accepts. Clearing the filters sends this whole object back
 * and does not call `setPeriodo`, so the period is not part of it.
 */
const SEM_FILTROS = { busca: '', tipo: '', decisao: '', pessoa: '', empresa: '', canal: '' }

export function HistoricoAprovacoesPage() {
  const mostrarPapel = useImprimir()
  const nomeDaEmpresa = useNomeDaEmpresa()
  const [periodo, setPeriodo] = usePeriodoRapido()
  const [filtros, filtrar] = useFiltrosDaTela(SEM_FILTROS)
  // Follows the company filter, so the printed report takes the brand obtained for the company
  // chosen on screen.
  const marca = useMarcaDoFinanceiro(filtros.empresa)
  // Both ends of the period are included. Only a change of period alters this query; the remaining
  // filters work on the rows already loaded.
  const { data, carregando, erro } = useColecaoConferida(
    'aprovacoes_decisoes',
    onde('dia', '>=', periodo.de),
    onde('dia', '<=', periodo.ate),
  )
  // Sorting happens after filtering, and both are redone only when the rows or the filters change,
  // not when the charts are opened or closed.
  const decisoes = useMemo(() => asMaisNovasPrimeiro(filtrarDecisoes(data, filtros)), [data, filtros])
  const [comGraficos, setComGraficos] = useState(false)
  // Computed from the filtered list and not from `data`, so the highlights and charts move with
  // the filters.
  const resumo = resumoDasDecisoes(decisoes)
  // While loading, or after an error, the list may lack rows. Export and print stay disabled and
  // the results stay hidden, so that partial totals are not taken for the real ones.
  const incompleto = carregando || !!erro
  // Takes the key first and the value later, which lets lists, bars and the search box share one
  // setter: `escolher('canal')('app')` sends `{ canal: 'app' }`.
  const escolher = (chave: keyof typeof SEM_FILTROS) => (valor: string) => filtrar({ [chave]: valor })
  // The options come from every row of the period, not from the filtered ones. Taken from
  // `decisoes`, the other choices would vanish as soon as one was picked, and the user would have
  // to clear the filter to switch.
  const lista = (
    rotulo: string,
    chave: Eixo | 'empresa',
    de: (d: DecisaoDeAprovacao) => { id: string; nome: string },
  ): Filtro => ({
    rotulo,
    valor: filtros[chave],
    aoMudar: escolher(chave),
    opcoes: opcoesDistintas(
      data.map(de),
      ({ id }) => id,
      (_, { nome }) => nome,
    ),
  })
  // The axes supply the same ids that `filtrarDecisoes` compares, so an option picked here matches
  // its rows. Company stands apart because its name comes from a hook and cannot live in `EIXOS`.
  // The array also feeds the text that describes the filters on paper.
  const listas = [
    lista('Tipo', 'tipo', EIXOS.tipo),
    lista('Decisão', 'decisao', EIXOS.decisao),
    lista('Quem decidiu', 'pessoa', EIXOS.pessoa),
    lista('Empresa', 'empresa', ({ empresaId: id }) => ({ id, nome: nomeDaEmpresa(id) })),
    lista('Por onde', 'canal', EIXOS.canal),
  ]

  function imprimir() {
    // Spells out on paper what was filtered on screen. Empty pieces are dropped before joining, so
    // no stray separator is left when there is no search.
    const partes = [descreverPeriodo(periodo), resumoDosFiltros(listas), filtros.busca && `busca: "${filtros.busca}"`]
    // Receives the filtered list, so the report's totals match the highlights shown on screen.
    const papel = papelDoRelatorioDeAprovacoes({
      decisoes,
      marca,
      nomeDaEmpresa,
      recorte: partes.filter(Boolean).join(' · '),
    })
    mostrarPapel(papel, 'o relatório de aprovações')
  }

  // Exports the filtered rows, but the name carries just the period: a filtered export and a full
  // one of the same period get the same file name.
  const exportar = () =>
    baixarArquivoDeTexto(
      csvDasDecisoes(decisoes, nomeDaEmpresa),
      `aprovacoes_${periodo.de}_a_${periodo.ate}.csv`,
      'text/csv',
    )

  // The charts button is hidden on small screens, and the class that hides the charts applies only
  // from the `sm` width up. On a phone they therefore show along with the summary whatever
  // `comGraficos` says. They are hidden by style alone and stay mounted, so the button needs no
  // new calculation.
  return (
    <Pagina>
      <TituloDaPagina
        titulo="Histórico de aprovações"
        subtitulo="Quem decidiu o quê, por onde e depois de quanto tempo."
        acoes={
          <>
            {/* No celular eles vêm com o resumo, que já se desdobra. */}
            <span className="max-sm:hidden">
              <Botao
                variante="secundario"
                icone={<ChartColumn aria-hidden size={16} />}
                aria-expanded={comGraficos}
                onClick={() => setComGraficos(!comGraficos)}
              >
                Gráficos
              </Botao>
            </span>
            <BotaoDeExportar disabled={incompleto} exportar={exportar} />
            <Botao icone={<Printer size={16} />} disabled={incompleto} onClick={imprimir}>
              Imprimir
            </Botao>
          </>
        }
      />
      <FiltrosDaLista
        periodo={<PeriodoRapido valor={periodo} aoMudar={setPeriodo} />}
        filtros={listas}
        busca={
          <CaixaDeBusca valor={filtros.busca} aoMudar={escolher('busca')} placeholder="Pedido, pessoa ou motivo" />
        }
        mostrando={decisoes.length}
        total={data.length}
        nomeDoItem={['decisão', 'decisões']}
        deOnde="do período"
        aoLimpar={() => filtrar(SEM_FILTROS)}
      />
      {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler o histórico de aprovações')} />}
      {carregando && <Esqueleto linhas={4} altura="h-24" />}
      {!incompleto && (
        <>
          <AntesDaLista titulo="Resumo do período">
            <Indicadores itens={destaquesDasDecisoes(resumo)} />
            <div className={juntarClasses('grid gap-4 lg:grid-cols-3', !comGraficos && 'sm:hidden')}>
              {GRUPOS_DO_RESUMO.map(([eixo, titulo]) => (
                <Quadro key={eixo} titulo={titulo}>
                  <BarrasDasDecisoes
                    grupos={gruposPor(decisoes, eixo)}
                    escolhida={filtros[eixo]}
                    escolher={escolher(eixo)}
                  />
                </Quadro>
              ))}
              <Quadro titulo="Decisões por dia" className="lg:col-span-2">
                <DecisoesPorDia {...resumo} />
              </Quadro>
              <Quadro titulo="Decisões por hora">
                <DecisoesPorHora {...resumo} />
              </Quadro>
            </div>
          </AntesDaLista>
          <TabelaDasDecisoes decisoes={decisoes} />
        </>
      )}
    </Pagina>
  )
}

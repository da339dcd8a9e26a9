/*
 * Reads the report id, the filters and the chosen company, and renders one benefits report with
 * its pickers, exports, notices and table. The id comes from the `ver` address parameter through
 * `doCatalogo`, the filters from `useFiltrosDaTela`, and the session's company overrides the one
 * picked on screen. `useRelatorio` turns id and filters into a report in stages: base, then the
 * period's facts, then the assembled report. Until the base is ready the report is null, so a
 * skeleton shows and the export buttons stay disabled.
 */
import { useMemo } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { Aviso, ListaDeAvisos } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { comParametros, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useEmpresa } from '@/sessao/empresa'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { competenciaAtras } from '../../contaCorrente/cadeia'
import { fatosDoPeriodo } from '../fatos'
import {
  avisoDosIgnorados,
  CAMPOS_DO_FILTRO,
  opcoesDosFiltros,
  ROTULOS_DOS_GRUPOS,
  SEM_FILTROS,
  textoDoRecorte,
} from '../filtros'
import { doCatalogo, relatorioDoFiltro } from '../relatoriosBeneficio'
import { destaquesEscritos } from '../saidas'
import type { FiltrosDoRelatorio } from '../tipos'
import { EscolhaDoRelatorio, FiltrosDosRelatorios } from './FiltrosDosRelatorios'
import { SaidasDoRelatorio } from './SaidasDoRelatorio'
import { TabelaDoRelatorio } from './TabelaDoRelatorio'
import { useBaseDosRelatorios } from './useBaseDosRelatorios'

/**
 * The range ends in the current month and counts it: if today is in 2026-06, `ate` is 2026-06 and
 * `de` is 2026-04, three months in all.
 */
function ultimosTresMeses(): FiltrosDoRelatorio {
  const ate = hoje().slice(0, 7)
  return { ...SEM_FILTROS, de: competenciaAtras(ate, 2), ate, agrupar: 'empresa' }
}

/**
 * Each stage is memoised on what it needs, so a change to the search text or the grouping rebuilds
 * the report without preparing the base again.
 */
function useRelatorio(id: string, filtros: FiltrosDoRelatorio) {
  const { de, ate, empresa, incluirNaoPagos } = filtros
  // `filtros` gets a new identity on any change; picking out these four fields keeps `recorte`
  // stable, and with it the base and the facts.
  const recorte = useMemo(() => ({ de, ate, empresa, incluirNaoPagos }), [de, ate, empresa, incluirNaoPagos])
  const { base, erro } = useBaseDosRelatorios(recorte)
  const todos = useMemo(() => base && fatosDoPeriodo(base, recorte), [base, recorte])
  // Options come from all facts of the period, before the other filters apply, so picking one post
  // doesn't empty the remaining choices.
  const opcoes = useMemo(() => opcoesDosFiltros(todos?.fatos ?? []), [todos])
  const relatorio = useMemo(() => {
    const montado = base && todos && relatorioDoFiltro(id, base, filtros, todos)
    // Notices about filters this report ignores go ahead of its own, which matters because the
    // page asks `ListaDeAvisos` for three in view.
    return montado && { ...montado, avisos: [...avisoDosIgnorados(montado.ignora, filtros), ...montado.avisos] }
  }, [id, base, filtros, todos])
  return { relatorio, opcoes, erro }
}

export function RelatoriosBeneficioPage() {
  const [parametros, trocarParametros] = useParametrosDaUrl()
  const { empresaSelecionada, empresasVisiveis } = useEmpresa()
  const [escolha, mudar] = useFiltrosDaTela<FiltrosDoRelatorio>(ultimosTresMeses())
  const { id } = doCatalogo(parametros.get('ver'))
  // `Object.hasOwn` rejects inherited names too: an `agrupar` of `toString` falls back to
  // `empresa`, where a plain `in` test would accept it.
  const filtros = useMemo(
    () => ({
      ...escolha,
      // O endereço pode ter sido escrito à mão.
      agrupar: Object.hasOwn(ROTULOS_DOS_GRUPOS, escolha.agrupar) ? escolha.agrupar : 'empresa',
      empresa: empresaSelecionada || escolha.empresa,
    }),
    [escolha, empresaSelecionada],
  )
  const { relatorio, opcoes: dosFatos, erro } = useRelatorio(id, filtros)
  const opcoes = { ...dosFatos, empresa: empresasVisiveis }
  // Maps each filter field to the name of its chosen option, for the text that describes the
  // slice; a field with no matching option gets undefined.
  const nomes = Object.fromEntries(
    CAMPOS_DO_FILTRO.map(campo => [campo, opcoes[campo].find(opcao => opcao.id === filtros[campo])?.nome]),
  )

  // With a session company in force, the filter bar receives a blank company and no company
  // options, while the report still uses the real one. An error wins over a report, and `key={id}`
  // remounts the table when another report is chosen.
  return (
    <Pagina>
      <TituloDaPagina
        titulo="Relatórios de benefícios"
        subtitulo="O que se comprou de VT, VR e VA, quanto custou e o que o mês realmente usou."
        acoes={<SaidasDoRelatorio relatorio={relatorio} filtros={filtros} recorte={textoDoRecorte(filtros, nomes)} />}
      />
      <EscolhaDoRelatorio
        id={id}
        escolher={ver => trocarParametros(comParametros({ ver }), { replace: true })}
        filtros={filtros}
        mudar={mudar}
      />
      <FiltrosDosRelatorios
        filtros={empresaSelecionada ? { ...filtros, empresa: '' } : filtros}
        opcoes={empresaSelecionada ? { ...opcoes, empresa: [] } : opcoes}
        mudar={mudar}
      />
      {erro ? (
        <ErroComTentar mensagem={mensagemDeErro(erro, 'ler o relatório')} />
      ) : relatorio ? (
        <section aria-label={relatorio.titulo} className="flex min-w-0 flex-col gap-3">
          <h3 className="text-base font-semibold text-slate-900">{relatorio.titulo}</h3>
          <AntesDaLista>
            {relatorio.destaques.length > 0 && <Indicadores itens={destaquesEscritos(relatorio)} />}
            <ListaDeAvisos aVista={3}>
              {relatorio.avisos.map(aviso => (
                <Aviso key={aviso}>{aviso}</Aviso>
              ))}
            </ListaDeAvisos>
          </AntesDaLista>
          <TabelaDoRelatorio key={id} relatorio={relatorio} />
        </section>
      ) : (
        <Esqueleto linhas={5} altura="h-16" />
      )}
    </Pagina>
  )
}

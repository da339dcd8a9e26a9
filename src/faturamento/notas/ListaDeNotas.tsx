/*
 * Shows the notas with tabs by situation, search, filters, removable chips and a CSV export. The
 * filters live in the address and not in component state: every control goes through mudar, which
 * rewrites the query string, and the next render reads it back. Filtering happens in two steps,
 * first by everything except the situation and then by the situation, so that the tabs can show
 * their counts. The table and the export share the final list.
 */
import { X } from 'lucide-react'
import { useDeferredValue, useMemo } from 'react'
import { useSearchParams } from 'react-router'
import { hoje } from '@/data/calendario/fuso'
import { useAgora } from '@/data/calendario/useAgora'
import { exportarCsv } from '@/data/csv/csv'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { CampoDeFiltro, FiltrosDaLista } from '@/data/ui/listas/filtros'
import { opcoesDistintas } from '@/data/ui/listas/opcoes'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { BotaoDeExportar } from '@/data/ui/pagina/BotaoDeExportar'
import {
  ABAS_DAS_NOTAS,
  chipsDosFiltrosDasNotas,
  type FiltrosDasNotas,
  gravarFiltrosDasNotas,
  lerFiltrosDasNotas,
  notaPassaNosFiltros,
  ROTULO_DA_DATA,
  SEM_FILTROS,
  semOChip,
} from './filtrosDasNotas'
import { linhasCsvDasNotas } from './linhasCsvDasNotas'
import { type PropsDasNotas, TabelaDeNotas } from './TabelaDeNotas'
import type { SituacaoDaNota } from './tipos'

/**
 * The keys are the values the simuladas filter takes, which is why the choice can be cast to that
 * type further down.
 */
const SIMULADAS = { sim: 'Só simuladas', nao: 'Sem as simuladas' }

export function ListaDeNotas({ notas, nomes, aoAbrir }: PropsDasNotas) {
  const [busca, setBusca] = useSearchParams()
  const filtros = useMemo(() => lerFiltrosDasNotas(busca), [busca])
  // Merges over the current filters, so a key left out of novos keeps its value and removing a
  // filter means passing its empty value. The present query is handed on too. With replace, typing
  // in the search box does not fill the browser history with one entry per letter.
  const mudar = (novos: Partial<FiltrosDasNotas>) =>
    setBusca(gravarFiltrosDasNotas({ ...filtros, ...novos }, busca), { replace: true })
  // The fields show filtros at once, while the costly pass over the notas uses this copy, which
  // React may let lag behind during fast typing.
  const aplicados = useDeferredValue(filtros)
  // As text it compares by value, so the memo below is redone when the instant changes and not on
  // each render because of a new Date object.
  const agoraIso = new Date(useAgora(60_000)).toISOString()
  const emQualquerAba = useMemo(() => {
    // Emptying the situation here is what keeps the tab counts independent of the open tab. If 10
    // notas pass the other filters and 3 of them are rejected, a tab for the rejected shows 3
    // whichever tab is selected.
    const [semSituacao, quando] = [
      { ...aplicados, situacoes: [] },
      { ...nomes, agoraIso },
    ]
    return notas.filter(nota => notaPassaNosFiltros(nota, semSituacao, quando))
  }, [notas, aplicados, nomes, agoraIso])
  // An empty list of situations means no restriction, and the whole first-step result comes back.
  const nas = (situacoes: readonly SituacaoDaNota[]) =>
    situacoes.length ? emQualquerAba.filter(({ situacao }) => situacoes.includes(situacao)) : emQualquerAba
  // The situation comes from filtros and not from the deferred copy: changing tab is a cheap
  // second step and can respond at once.
  const visiveis = nas(filtros.situacoes)
  const chips = chipsDosFiltrosDasNotas(filtros, nomes)
  // The options come from all the notas received, not from the filtered ones, so choosing one
  // empresa does not remove the others from the selector.
  const opcoes = useMemo(
    () => ({
      empresas: opcoesDistintas(notas, ({ empresaId }) => empresaId, nomes.nomeDaEmpresa),
      clientes: opcoesDistintas(notas, ({ clienteId }) => clienteId, nomes.nomeDoCliente),
    }),
    [notas, nomes],
  )
  // The open tab is found by comparing the lists as text, so the order of the situations matters.
  // A combination that matches no tab gives an empty value and none is highlighted. The table's
  // empty message tells "nothing passes the filters" from "there are no notas at all".
  return (
    <>
      <div className="flex flex-wrap items-center justify-between gap-2">
        <Segmentos
          rotulo="Situação"
          valor={ABAS_DAS_NOTAS.find(({ situacoes }) => String(situacoes) === String(filtros.situacoes))?.id ?? ''}
          opcoes={ABAS_DAS_NOTAS.map(({ id, rotulo, situacoes }) => ({
            id,
            nome: `${rotulo} (${nas(situacoes).length})`,
          }))}
          aoMudar={aba => mudar({ situacoes: ABAS_DAS_NOTAS.find(({ id }) => id === aba)!.situacoes })}
        />
        <BotaoDeExportar
          disabled={!visiveis.length}
          exportar={() => exportarCsv(linhasCsvDasNotas(visiveis, nomes), `notas-fiscais-${hoje()}.csv`)}
        />
      </div>
      <FiltrosDaLista
        busca={<CaixaDeBusca valor={filtros.q} aoMudar={q => mudar({ q })} placeholder="Número, tomador, CNPJ…" />}
        filtros={[
          {
            rotulo: 'Empresa',
            todos: 'Todas',
            valor: filtros.empresa,
            opcoes: opcoes.empresas,
            aoMudar: empresa => mudar({ empresa }),
          },
          {
            rotulo: 'Tomador',
            valor: filtros.cliente,
            opcoes: opcoes.clientes,
            aoMudar: cliente => mudar({ cliente }),
          },
          {
            rotulo: 'Simuladas',
            todos: 'Todas',
            valor: filtros.simuladas,
            opcoes: SIMULADAS,
            aoMudar: simuladas => mudar({ simuladas: simuladas as FiltrosDasNotas['simuladas'] }),
          },
        ]}
        mostrando={visiveis.length}
        total={notas.length}
        nomeDoItem={['nota', 'notas']}
        extraAtivo={chips.length > 0}
        aoLimpar={() => mudar(SEM_FILTROS)}
        maisEmUso={!!(filtros.de || filtros.ate)}
        mais={
          <>
            <CampoDeFiltro nome="Data">
              <Selecao value={filtros.data} aoEscolher={data => mudar({ data })} opcoes={ROTULO_DA_DATA} />
            </CampoDeFiltro>
            <CampoDeFiltro nome="De">
              <CampoData value={filtros.de} aoCompletar={de => mudar({ de })} />
            </CampoDeFiltro>
            <CampoDeFiltro nome="Até">
              <CampoData value={filtros.ate} aoCompletar={ate => mudar({ ate })} />
            </CampoDeFiltro>
          </>
        }
      />
      <div className="flex flex-wrap gap-1.5 empty:hidden">
        {chips.map(({ chave, texto }) => (
          <button
            key={chave}
            type="button"
            aria-label={`Tirar o filtro ${texto}`}
            className="inline-flex max-w-full items-center gap-1 rounded-full border border-slate-300 bg-white px-2.5 py-1 text-xs hover:bg-slate-50"
            onClick={() => mudar(semOChip(filtros, chave))}
          >
            <span className="truncate">{texto}</span> <X size={12} className="shrink-0" />
          </button>
        ))}
      </div>
      <TabelaDeNotas
        notas={visiveis}
        nomes={nomes}
        aoAbrir={aoAbrir}
        vazia={notas.length ? 'Nenhuma nota com estes filtros.' : 'Nenhuma nota por aqui. Emita em "Faturas sem nota".'}
      />
    </>
  )
}

/*
 * Shows the fiscal notes page in three views: the notes, the invoices without a note, and the
 * invoices that differ from theirs. The view and filters are read from the address, while the open
 * invoice and the wish for the whole history live in component state. The notes start from the
 * recent ones and switch to the full collection once it has loaded. The alerts feed the segment
 * counts and both invoice views. Opening a row stores its invoice id, which mounts the drawer, and
 * closing the drawer clears it.
 */
import { useMemo, useState } from 'react'
import { useSearchParams } from 'react-router'
import { diaBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useEmpresa } from '@/sessao/empresa'
import { valorDaLista } from '../fatura/fatos'
import type { Fatura } from '../tipos'
import { ListaDeAlertasDasNotas } from './AvisosDasNotas'
import { FaturasSemNota } from './FaturasSemNota'
import { lerFiltrosDasNotas, type NomesDasNotas } from './filtrosDasNotas'
import { ListaDeNotas } from './ListaDeNotas'
import { NotasDaFatura } from './SecaoDaNotaFiscal'
import { notaAutorizada } from './situacaoDaNota'
import { TabelaDeNotas } from './TabelaDeNotas'
import { useAlertasDasNotas } from './useAlertasDasNotas'
import { useListasDaNota } from './useListasDaNota'
import { useNotasRecentes } from './useNotasRecentes'

function GavetaDaFatura({
  faturaId,
  nomes,
  aoFechar,
}: {
  faturaId: string
  nomes: NomesDasNotas
  aoFechar: () => void
}) {
  // Reads the invoice by id instead of taking it from the page's lists, so a row from the old
  // history opens too. The not-found message waits for the reading to end, otherwise it would
  // flash on each opening.
  const { data: fatura, carregando: lendo } = useDoc('faturas', faturaId)
  return (
    <Gaveta
      aberto
      aoFechar={aoFechar}
      titulo={`Notas da fatura ${fatura?.numero ?? ''}`}
      subtitulo={fatura && nomes.nomeDoCliente(fatura.clienteId)}
      rodape={<LinkDeRota to={`/app/faturamento-faturas?fatura=${faturaId}`}>Abrir a fatura</LinkDeRota>}
    >
      {lendo && <Esqueleto />}
      {fatura ? <NotasDaFatura fatura={fatura} /> : !lendo && <ErroComTentar mensagem="Fatura não encontrada." />}
    </Gaveta>
  )
}

export function NotasFiscaisPage() {
  const [[busca, setBusca], [aberta, setAberta], { pertenceEmpresa }] = [useSearchParams(), useState(''), useEmpresa()]
  const [{ listas, carregando, erro }, { alertas, faturas, desde, ...dosAlertas }] = [
    useListasDaNota(),
    useAlertasDasNotas(),
  ]
  // When the address names neither of the two invoice views, the page falls back to 'notas'. That
  // is why choosing 'notas' below writes empty parameters.
  const visao = valorDaLista(['sem-nota', 'divergencia'] as const, busca.get('visao')) ?? 'notas'
  // Quem procura uma nota, ou um período, procura no histórico inteiro; lido uma vez, ele fica. O aviso das rejeitadas também fala
  // das de faturas antigas que ainda se cobram.
  const [{ q, cliente, de, ate }, [inteiro, setInteiro]] = [lerFiltrosDasNotas(busca), useState(false)]
  // Setting state during render makes React render again at once. The !inteiro guard stops that
  // from looping, and since nothing sets it back to false, clearing a filter does not discard the
  // history.
  if (!inteiro && (q || cliente || de || ate || busca.get('ver') === 'rejeitadas')) setInteiro(true)
  // The same start date serves the alerts, the recent notes and the text beside the button, so the
  // three agree.
  const recentes = useNotasRecentes(desde)
  // Hooks must run on every render, so the choice is made in the argument: semColecao stands in
  // until the history is wanted.
  const historico = useCollection(inteiro ? 'notas_fiscais' : semColecao)
  // The recent notes stay on screen while the history loads, so asking for it does not blank the
  // list. The button is disabled in that interval and disappears when this turns false.
  const soAsRecentes = !inteiro || historico.carregando
  const { data: todas, carregando: lendo, erro: erroAoLer } = soAsRecentes ? recentes : historico
  // filter returns a new array, so the sort does not reorder the data held by the reading hook.
  // The newest note comes first.
  const notas = useMemo(
    () =>
      todas.filter(({ empresaId }) => pertenceEmpresa(empresaId)).sort((a, b) => b.criadaEm.localeCompare(a.criadaEm)),
    [todas, pertenceEmpresa],
  )
  // An unknown id gives undefined, and whoever shows the name picks the fallback.
  const nomes = useMemo((): NomesDasNotas => {
    const empresas = mapaPorId(listas.empresas)
    const clientes = mapaPorId(listas.clientes)
    return { nomeDaEmpresa: id => empresas.get(id)?.nome, nomeDoCliente: id => clientes.get(id)?.nome }
  }, [listas.empresas, listas.clientes])
  // An alert with nothing to report is left out of the list, so find may return undefined. The Set
  // is then empty, and so are the list and its count. The order of the two ids must match the
  // destructured names and the cast.
  const [semNota, diferentes] = useMemo(
    () =>
      ['sem-nota', 'divergencia'].map(qual => {
        const ids = new Set(alertas.find(({ id }) => id === qual)?.faturaIds)
        return faturas.filter(({ id }) => ids.has(id))
      }) as [Fatura[], Fatura[]],
    [alertas, faturas],
  )

  // Errors are tested before loading, so a failed reading shows its message even if another is
  // still pending. These checks apply to the three views alike.
  function conteudo() {
    if (erroAoLer) return <ErroComTentar mensagem="Não consegui ler as notas fiscais." />
    const falha = erro || dosAlertas.erro
    if (falha) return <ErroComTentar mensagem={falha} />
    if (lendo || carregando || dosAlertas.carregando) return <Esqueleto linhas={8} altura="h-10" />
    if (visao === 'sem-nota')
      return <FaturasSemNota faturas={semNota} desde={desde} listas={listas} aoAbrir={setAberta} />
    if (visao === 'notas') return <ListaDeNotas notas={notas} nomes={nomes} aoAbrir={setAberta} />
    // The notes come from the alerts' own set, not from the page's list, because the differing
    // invoices were worked out from it. Only those that pass notaAutorizada are shown.
    const ids = new Set(diferentes.map(({ id }) => id))
    const delas = dosAlertas.notas.filter(nota => ids.has(nota.faturaId) && notaAutorizada(nota))
    return <TabelaDeNotas notas={delas} nomes={nomes} aoAbrir={setAberta} vazia="Toda nota confere com a sua fatura." />
  }

  // Changing the segment replaces all the address parameters, so the filters of the notes go away
  // with the old view.
  return (
    <Pagina>
      <TituloDaPagina
        titulo="Notas fiscais"
        subtitulo="As NFS-e de cada fatura, do envio à prefeitura ao cancelamento."
        acoes={
          visao === 'notas' &&
          soAsRecentes &&
          !erroAoLer && (
            <>
              <p className="text-sm text-slate-600" role="status">
                Notas criadas desde {diaBr(desde)} e as em andamento.{' '}
                <span className="sm:block">A busca procura em todas.</span>
              </p>
              <Botao variante="escritorio" disabled={inteiro} onClick={() => setInteiro(true)}>
                {inteiro ? 'Carregando as antigas…' : 'Carregar as antigas'}
              </Botao>
            </>
          )
        }
      />
      <div className="flex flex-wrap items-center justify-between gap-x-6 gap-y-2">
        <Segmentos
          rotulo="O que ver"
          valor={visao}
          aoMudar={outra => setBusca(outra === 'notas' ? {} : { visao: outra })}
          opcoes={{
            notas: 'Notas',
            'sem-nota': `Faturas sem nota (${semNota.length})`,
            divergencia: `Diferentes da fatura (${diferentes.length})`,
          }}
        />
        {alertas.length > 0 && (
          <AntesDaLista
            naFila
            titulo={`Avisos das notas (${alertas.length})`}
            avisos={<ListaDeAlertasDasNotas alertas={alertas} />}
          />
        )}
      </div>
      {conteudo()}
      {aberta && <GavetaDaFatura faturaId={aberta} nomes={nomes} aoFechar={() => setAberta('')} />}
    </Pagina>
  )
}

/*
 * Shows how each posto stands between what it should have and what it has, with the most urgent
 * first. `montarLista` joins assets, postos and open promises into one row per posto, and
 * `situacaoDe` turns the row's totals into a single status. That status drives the sort order, the
 * cards, the filter and the badge, so they agree with one another. The rows are rebuilt only when
 * the data or the day changes; filters act on the finished rows.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import type { Dia } from '@/data/calendario/dias'
import { useHoje } from '@/data/calendario/useHoje'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { filtrarPorValores, opcoesDosValores } from '@/data/ui/listas/opcoes'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import type { Posto } from '@/escalas/tipos'
import { estaBaixado } from '../bens/filtrarAtivos'
import { cruzarFaltasComPromessas, faltaDaLinha } from '../conferir/patrimonioFaltas'
import type { Acervo } from '../patrimonio/useAcervo'
import type { PromessaDeFalta } from '../tipos'
import type { LinhaCruzada } from './estadoDaLinha'
import {
  fraseDoResumoDoPosto,
  linhasDoPosto,
  postoBaseDoBem,
  type ResumoDoPosto,
  resumoDoPosto,
} from './patrimonioPosto'

/**
 * One table row. The totals are added up once in `montarLista`, so sorting, filtering and counting
 * do not go through the lines again.
 */
interface PostoNaLista {
  posto: Posto
  cliente: string
  linhas: LinhaCruzada[]
  previsto: number
  resumo: ResumoDoPosto
  vencidos: number
  semJustificativa: number
}

/**
 * The order of the keys matters: `URGENCIA` takes it as the ranking, so moving an entry changes
 * how the table is sorted.
 */
const SITUACOES = {
  falta: 'Com falta sem explicação',
  explicada: 'Com falta explicada',
  completo: 'Completos',
  'sem-previsto': 'Sem previsto',
} as const

/**
 * The order of the tests decides the status. With 4 planned, 2 missing, 1 of them covered by a
 * valid promise and 1 unexplained, `vencidos + semJustificativa` is 1 and the result is 'falta'.
 * With both covered the sum is 0, `faltando` is still 2 and the result is 'explicada'.
 */
function situacaoDe({ previsto, resumo, vencidos, semJustificativa }: PostoNaLista): keyof typeof SITUACOES {
  // Must come first: with nothing planned there is nothing to compare, and the posto would
  // otherwise pass for 'completo'.
  if (!previsto) return 'sem-previsto'
  // An expired promise weighs the same as no explanation at all.
  if (vencidos + semJustificativa > 0) return 'falta'
  return resumo.faltando ? 'explicada' : 'completo'
}
/**
 * The index is the rank: 'falta' is 0, 'explicada' 1, 'completo' 2 and 'sem-previsto' 3, so
 * ascending order puts the worst first.
 */
const URGENCIA = Object.keys(SITUACOES)

/** Os postos abertos, e os fechados em que ainda ficou algum bem. */
function montarLista(
  { ativos, postos, clientePorId, catalogo }: Pick<Acervo, 'ativos' | 'postos' | 'clientePorId' | 'catalogo'>,
  promessas: readonly PromessaDeFalta[],
  dia: Dia,
): PostoNaLista[] {
  // Written-off assets are removed before grouping. An inactive posto left only with those has no
  // entry in `bens` and drops out of the list.
  const bens = agruparPor(
    ativos.filter(ativo => !estaBaixado(ativo)),
    postoBaseDoBem,
  )
  // Grouped once so that each posto looks up its own promises instead of scanning them all.
  const doPosto = agruparPor(promessas, ({ postoId }) => postoId)
  // `filter` and `map` create new arrays, so the `sort` at the end does not reorder the acervo's
  // own `postos`. Ties in urgency are settled by the larger shortage, then by name.
  return postos
    .filter(posto => postoAtivo(posto) || bens.has(posto.id))
    .map(posto => {
      // A posto without assets or promises still goes through with empty lists, so its planned
      // equipment can show up as missing.
      const linhas = cruzarFaltasComPromessas(
        linhasDoPosto(bens.get(posto.id) ?? [], posto, catalogo),
        doPosto.get(posto.id) ?? [],
        dia,
      )
      return {
        posto,
        linhas,
        cliente: clientePorId.get(posto.clienteId)?.nome ?? '',
        previsto: somaDe(linhas, linha => linha.previsto),
        resumo: resumoDoPosto(linhas),
        vencidos: somaDe(linhas, linha => linha.vencidos),
        semJustificativa: somaDe(linhas, linha => linha.semJustificativa),
      }
    })
    .sort(
      (a, b) =>
        URGENCIA.indexOf(situacaoDe(a)) - URGENCIA.indexOf(situacaoDe(b)) ||
        b.resumo.faltando - a.resumo.faltando ||
        compararTexto(a.posto.nome, b.posto.nome),
    )
}

const COLUNAS: readonly Coluna<PostoNaLista>[] = [
  {
    key: 'posto',
    header: 'Posto',
    sortable: true,
    accessor: ({ posto }) => posto.nome,
    cede: { peso: 3, minimoPx: 200 },
    render: ({ posto, cliente }) => (
      <ComApoio apoio={[cliente, !postoAtivo(posto) && 'posto inativo']}>{posto.nome}</ComApoio>
    ),
  },
  {
    key: 'real',
    header: 'No posto',
    sortable: true,
    align: 'right',
    // Sorting uses the actual count alone, even though the cell may read "3 de 5".
    accessor: ({ resumo }) => resumo.reais,
    render: ({ resumo, previsto }) => (previsto ? `${resumo.reais} de ${previsto}` : resumo.reais),
  },
  {
    key: 'faltas',
    header: 'O que falta',
    cede: { peso: 4, minimoPx: 220 },
    // `faltaDaLinha` serves first as a filter, where 0 drops the line, and then as the number
    // shown. Lines missing 2 and 1 give a text such as "2 Rádio HT, 1 Lanterna".
    render({ linhas, resumo }) {
      const faltam = linhas.filter(faltaDaLinha).map(linha => `${faltaDaLinha(linha)} ${linha.categoria}`)
      return <ComApoio apoio={[faltam.join(', ')]}>{fraseDoResumoDoPosto(resumo) || '—'}</ComApoio>
    },
  },
  {
    key: 'situacao',
    header: 'Situação',
    sortable: true,
    // Sorts by the urgency rank, not by the label, whose alphabetical order would say nothing.
    accessor: linha => URGENCIA.indexOf(situacaoDe(linha)),
    render(linha) {
      const situacao = situacaoDe(linha)
      if (situacao === 'completo') return <Selo tom="ok">Completo</Selo>
      if (situacao === 'sem-previsto') return <Selo>Sem previsto</Selo>
      if (situacao === 'explicada') return <Selo tom="atencao">Falta explicada</Selo>
      // Both cases have the status 'falta'. The expired deadline takes precedence: with 1 expired
      // and 2 unexplained, the badge reads "Prazo vencido".
      return <Selo tom="grave">{linha.vencidos ? 'Prazo vencido' : 'Falta sem explicação'}</Selo>
    },
  },
]

/**
 * Both the starting point and what clearing restores, so a new filter has to be added here as
 * well.
 */
const SEM_FILTROS = { busca: '', cliente: '', situacao: '' }

interface Props {
  acervo: Acervo
  aoAbrir: (postoId: string) => void
}

export function PostosComBens({ acervo, aoAbrir }: Props) {
  // Only open promises are read, so one that is no longer 'aberta' stops covering its shortage.
  const explicacoes = useCollection('ativos_faltas', onde('situacao', '==', 'aberta'))
  const { data: promessas } = explicacoes
  const [filtros, filtrar] = useFiltrosDaTela(SEM_FILTROS)
  const dia = useHoje()
  const { ativos, postos, clientePorId, catalogo } = acervo
  // Typing in the search box does not rebuild the rows. `dia` is a dependency because a promise
  // can expire just by the day turning, with no change in the data.
  const linhas = useMemo(
    () => montarLista({ ativos, postos, clientePorId, catalogo }, promessas, dia),
    [ativos, postos, clientePorId, catalogo, promessas, dia],
  )
  // The client and status filters apply together, and the text search then narrows the result by
  // posto or client name.
  const visiveis = filtrarPorValores(linhas, [
    { valor: filtros.cliente, de: ({ cliente }) => cliente },
    { valor: filtros.situacao, de: situacaoDe },
  ]).filter(({ posto, cliente }) => textoCasa(filtros.busca, posto.nome, cliente))
  // Counts over all the rows, not the visible ones, so choosing one card does not bring the others
  // down to zero.
  const quantos = (situacao: string) => linhas.filter(linha => situacaoDe(linha) === situacao).length
  // A card with a count of 0 stays neutral, so colour appears only where there is something to
  // look at.
  const cartao = (situacao: keyof typeof SITUACOES, tom: 'grave' | 'atencao' | 'neutro') => ({
    rotulo: SITUACOES[situacao],
    valor: quantos(situacao),
    tom: quantos(situacao) ? tom : ('neutro' as const),
    ativo: filtros.situacao === situacao,
    // Clicking the active card clears the status filter; clicking another one replaces it.
    aoClicar: () => filtrar({ situacao: filtros.situacao === situacao ? '' : situacao }),
  })

  // Sem os postos e as explicações lidos, tudo estaria por explicar, ou não haveria posto nenhum.
  const { carregando, erro } = estadoDasLeituras(acervo.leituraDosLugares, explicacoes)
  // These early returns must stay below the hooks, which React needs to run in the same order on
  // each render. The error is tested first so that it is not hidden behind the loading skeleton.
  if (erro) return <ErroComTentar mensagem={`Não consegui ler o que falta nos postos: ${erro}`} />
  if (carregando) return <Esqueleto linhas={8} altura="h-14" />

  return (
    <>
      <AntesDaLista>
        <Indicadores
          itens={[
            cartao('falta', 'grave'),
            cartao('explicada', 'atencao'),
            cartao('completo', 'neutro'),
            cartao('sem-previsto', 'neutro'),
          ]}
        />
      </AntesDaLista>
      <FiltrosDaLista
        busca={
          <CaixaDeBusca valor={filtros.busca} aoMudar={busca => filtrar({ busca })} placeholder="Posto ou cliente…" />
        }
        filtros={[
          {
            rotulo: 'Cliente',
            valor: filtros.cliente,
            aoMudar: cliente => filtrar({ cliente }),
            opcoes: opcoesDosValores(linhas, ({ cliente }) => cliente),
          },
        ]}
        extraAtivo={filtros.situacao !== ''}
        aoLimpar={() => filtrar(SEM_FILTROS)}
        mostrando={visiveis.length}
        total={linhas.length}
        nomeDoItem={['posto', 'postos']}
      />
      <DataTable
        noEndereco
        columns={COLUNAS}
        data={visiveis}
        getRowId={({ posto }) => posto.id}
        aoAbrir={({ posto }) => aoAbrir(posto.id)}
        emptyMessage={linhas.length ? 'Nenhum posto com estes filtros.' : 'Nenhum posto cadastrado ainda.'}
      />
    </>
  )
}

/*
 * Shows the goods as a filterable table with summary cards, a search box, a menu of printouts and
 * a bar for the marked rows. The filters live in noEndereco, which filtrosDaLista turns into the
 * form filtrarAtivos reads; the resulting visiveis feed the table and the CSV. Cards, search and
 * filter boxes change nothing directly: they call filtrar, and the next render derives the list
 * again. Marks are kept apart from the filters, so recorteDaSelecao combines both to decide what
 * the reports cover. Failures come back as return values and are shown as toasts.
 */
import { Plus } from 'lucide-react'
import { useMemo } from 'react'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { useToast } from '@/data/ui/avisos/toasts'
import { type Indicador, Indicadores } from '@/data/ui/graficos/Indicadores'
import { type AcaoDoMenu, MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { useMarcados } from '@/data/ui/listas/useMarcados'
import { Botao } from '@/data/ui/pagina/Botao'
import { contarFiltrosAtivos, filtrarAtivos, recorteDaSelecao } from '../bens/filtrarAtivos'
import { abrirPosicaoDoPatrimonio } from '../bens/papeisDoPatrimonio'
import { useCabecalhoDoAlmox } from '../dados/useCabecalhoDoAlmox'
import { quantosPorExtenso } from '../saldos/quantidades'
import type { Ativo } from '../tipos'
import { abrirRelatorioDoAcervo } from './abrirRelatorioDoAcervo'
import { type IdDoRelatorio, relatoriosDoAcervo } from './catalogoDeRelatorios'
import { colunasDoAcervo } from './colunasDoAcervo'
import { exportarAcervoCsv } from './exportarAcervoCsv'
import { filtrosDoAcervo, responsaveis } from './filtrosDoAcervo'
import { filtrosDaLista, paraOEndereco, SEM_FILTROS } from './filtrosNoEndereco'
import type { FatiaDoAcervo, IndicadoresDoAcervo } from './indicadoresDoAcervo'
import type { Acervo } from './useAcervo'

interface Props {
  acervo: Acervo
  indicadores: IndicadoresDoAcervo
  aoAbrir: (ativo: Ativo) => void
  /**
   * Receives the marked goods, including those the current filters hide.
   */
  aoMover: (ativos: readonly Ativo[]) => void
  /**
   * Called from two places with different sets: the menu passes the visible rows, the bar of
   * marked goods passes the recorte.
   */
  aoEtiquetar: (ativos: readonly Ativo[]) => void
  /** Ausente para quem não cadastra. */
  aoCadastrar?: () => void
  /** O que a tela faz além da lista. */
  outras: readonly AcaoDoMenu[]
}

/**
 * Keeps the order of first appearance and drops undefined and empty text, so ['Câmera', '',
 * undefined, 'Câmera'] becomes ['Câmera']. Sorting is not done here.
 */
const distintos = (valores: readonly (string | undefined)[]): string[] =>
  [...new Set(valores)].filter(valor => !!valor) as string[]

export function ListaDoAcervo({ acervo, indicadores, aoAbrir, aoMover, aoEtiquetar, aoCadastrar, outras }: Props) {
  const avisar = useToast()
  const marca = useCabecalhoDoAlmox()
  const marcados = useMarcados()
  const [noEndereco, filtrar] = useFiltrosDaTela(SEM_FILTROS)
  const { ativos, postos, clientes, pessoas, catalogo } = acervo
  const { ctx } = catalogo
  // The memo matters beyond its own cost: a new filtros object on each render would make the memo
  // of visiveis below recompute each time too.
  const filtros = useMemo(() => filtrosDaLista(noEndereco), [noEndereco])
  const visiveis = useMemo(() => filtrarAtivos(ativos, filtros, ctx), [ativos, filtros, ctx])
  // The choices come from all the goods, not from visiveis. Otherwise picking one type would empty
  // the other types out of the box and leave no way to switch straight to them.
  const listas = useMemo(
    () => ({
      tipos: distintos(ativos.map(({ categoria }) => categoria)),
      fornecedores: distintos(ativos.map(({ fornecedor }) => fornecedor)),
      postos: postos.map(({ id, nome }) => ({ id, nome })),
      pessoas: responsaveis(pessoas, ativos),
      clientes: clientes.map(({ id, nome }) => ({ id, nome: nome ?? id })),
    }),
    [ativos, postos, pessoas, clientes],
  )
  const { principais, outros } = filtrosDoAcervo(filtros, listas)
  // What the printouts cover. The same value goes to the position, to the catalogue's reports and
  // to the label button in the bar, so they agree on the set of goods.
  const recorte = recorteDaSelecao(ativos, visiveis, marcados.ids)
  // Describes the filters in words for the printed header. A filter labelled 'Tipo' set to
  // 'Câmera' gives 'Tipo: Câmera'; one with no matching option gives an empty array, which flatMap
  // removes.
  const escritos = [...principais, ...outros].flatMap(({ rotulo, chave, opcoes }) => {
    const nome = opcoes.find(({ id }) => id === filtros[chave])?.nome
    return nome ? [`${rotulo}: ${nome}`] : []
  })
  // filter(Boolean) drops an absent title, so the text does not begin with a loose separator.
  const porExtenso = [noEndereco.titulo, ...escritos].filter(Boolean).join(' · ')

  // The functions that open papers return the sentence of the problem, or null when all went well;
  // null raises no toast.
  const dizer = (problema: string | null) => problema && avisar(problema, 'error')
  // Takes the id at render time and returns the click handler, so the report is built only when
  // its menu item is chosen, not while the menu is drawn.
  const imprimirRelatorio = (id: IdDoRelatorio) => () =>
    dizer(abrirRelatorioDoAcervo(id, recorte, ctx, { marca, recorte: porExtenso }))
  function imprimirPosicao() {
    // A client without a name is shown by its id, as in the filter options.
    const nomes = { clientes: new Map(clientes.map(({ id, nome }) => [id, nome ?? id])) }
    dizer(abrirPosicaoDoPatrimonio({ ativos: recorte, ctx, nomes, marca, recorte: porExtenso }))
  }
  function exportar() {
    const { agoraMs, catalogo: tipos, camposExtras } = catalogo
    // A falsy result means no file came out, and the user is told so. The marks play no part here:
    // the CSV follows the filters alone.
    if (!exportarAcervoCsv(visiveis, agoraMs, { catalogo: tipos, camposExtras }))
      avisar('Nada para exportar com este recorte.', 'error')
  }

  function etiquetar() {
    // An empty list stops here, so the caller is not asked to print labels for nothing.
    if (visiveis.length) aoEtiquetar(visiveis)
    else avisar('Nenhum bem no recorte atual.', 'error')
  }

  // Turns a slice into a card that works as a switch. With quantos at 0 the tone falls back to
  // neutral, so an empty 'grave' card raises no alarm.
  const deFatia = (fatia: FatiaDoAcervo, tom: Indicador['tom'] = 'neutro'): Indicador => {
    // The card recognises itself by title, so it lights up only while the title in the address
    // equals the slice's name.
    const ativo = noEndereco.titulo === fatia.nome
    return {
      id: fatia.id,
      rotulo: fatia.nome,
      valor: fatia.quantos,
      tom: fatia.quantos ? tom : 'neutro',
      ativo,
      // A second click on the lit card clears all the filters. The first click sends the name
      // along with the filter, because the comparison above depends on it.
      aoClicar: () => filtrar(ativo ? SEM_FILTROS : paraOEndereco(fatia.filtro, fatia.nome)),
    }
  }
  const { saude, comAlerta, vencidos, manutencao, perdas12m } = indicadores
  // Looked up in all the goods, so a mark survives a change of filter and still counts in the bar.
  // An id that is no longer among the goods simply falls out.
  const marcadosDaLista = ativos.filter(({ id }) => marcados.ids.has(id))

  return (
    <>
      <AntesDaLista>
        <Indicadores
          itens={[
            { rotulo: 'Bens', valor: saude.total, apoio: formatarCentavos(saude.valorTotalCentavos) },
            {
              rotulo: 'Com alerta',
              valor: comAlerta,
              tom: comAlerta ? 'atencao' : 'neutro',
              ativo: noEndereco.comAlerta,
              // Starts from SEM_FILTROS, so turning the alert on replaces the other filters
              // instead of adding to them; the number on the card then is not narrowed by an
              // earlier choice.
              aoClicar: () => filtrar({ ...SEM_FILTROS, comAlerta: !noEndereco.comAlerta }),
            },
            deFatia(vencidos, 'grave'),
            deFatia(manutencao),
            deFatia(perdas12m, 'atencao'),
          ]}
        />
      </AntesDaLista>
      {noEndereco.titulo && <h3 className="text-base font-semibold text-slate-900">{noEndereco.titulo}</h3>}
      <FiltrosDaLista
        busca={
          <CaixaDeBusca
            valor={noEndereco.busca}
            aoMudar={busca => filtrar({ busca })}
            placeholder="Número, série, tipo, pessoa…"
            className="max-sm:min-w-0"
          />
        }
        filtros={[...principais, ...outros].map(({ rotulo, chave, opcoes, ordenar, mudar }) => ({
          rotulo,
          opcoes,
          ordenar,
          valor: String(filtros[chave] ?? ''),
          // mudar gives back a whole set of filters with one key changed, not just the change, and
          // that set is translated to the form the address uses.
          aoMudar: (opcao: string) => filtrar(paraOEndereco(mudar(opcao))),
        }))}
        extraAtivo={contarFiltrosAtivos(filtros) > 0 || noEndereco.preventivaAtrasada}
        aoLimpar={() => filtrar(SEM_FILTROS)}
        mostrando={visiveis.length}
        total={ativos.length}
        nomeDoItem={['bem', 'bens']}
        acoes={
          <>
            {/* No celular a busca precisa da linha. */}
            <span className="max-sm:hidden">
              <MenuDeAcoes
                rotulo="Mais"
                rotuloAcessivel="Mais ações do patrimônio"
                alinhar="esquerda"
                itens={[
                  { id: 'csv', rotulo: 'Exportar CSV', aoClicar: exportar },
                  { id: 'posicao', rotulo: 'Imprimir a posição', aoClicar: imprimirPosicao },
                  ...Object.entries(relatoriosDoAcervo).map(([id, { titulo }]) => ({
                    id,
                    rotulo: `Imprimir: ${titulo}`,
                    aoClicar: imprimirRelatorio(id as IdDoRelatorio),
                  })),
                  { id: 'etiquetas', rotulo: 'Etiquetas da lista', aoClicar: etiquetar },
                  ...outras,
                ]}
              />
            </span>
            {aoCadastrar && (
              <Botao icone={<Plus aria-hidden size={16} />} onClick={aoCadastrar}>
                <span className="max-sm:sr-only">Cadastrar bem</span>
              </Botao>
            )}
          </>
        }
      />
      {marcadosDaLista.length > 0 && (
        <div className="sticky top-2 z-3 flex flex-wrap items-center gap-2 rounded-lg border border-marca-200 bg-marca-50 px-3 py-2 text-sm">
          <span role="status" className="mr-auto font-medium text-marca-900">
            {quantosPorExtenso(marcadosDaLista.length, 'bem marcado', 'bens marcados')}
          </span>
          <Botao variante="secundario" onClick={() => aoMover(marcadosDaLista)}>
            Mover juntos
          </Botao>
          <Botao variante="secundario" onClick={() => aoEtiquetar(recorte)}>
            Imprimir etiquetas
          </Botao>
          <Botao variante="fantasma" onClick={() => marcados.definir([])}>
            Desmarcar
          </Botao>
        </div>
      )}
      <DataTable
        noEndereco
        columns={colunasDoAcervo({ marcados, linhas: visiveis, ctx })}
        data={visiveis}
        getRowId={({ id }) => id}
        aoAbrir={aoAbrir}
        classeDaLinha={({ id, estado }) =>
          (marcados.ids.has(id) && 'bg-marca-50') || (estado === 'baixado' && 'apagado')
        }
        emptyMessage="Nenhum bem com estes filtros."
      />
    </>
  )
}

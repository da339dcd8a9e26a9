/*
 * Shows the storeroom's items as a table or as cards, with filters, selection, export, label
 * printing and editing. Items and balances become lines, the filters reduce them to the visible
 * ones, and the table, cards and export all take that same result. Filters, view and open item
 * live in the screen's filter state, while the edit and label windows are local state. Permissions
 * decide whether values are shown and whether registering, editing and switching items on or off
 * are offered.
 */
import { LayoutGrid, List, Plus } from 'lucide-react'
import { useMemo, useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { exportarCsv } from '@/data/csv/csv'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { useFiltrosDaTela, useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { useMarcados } from '@/data/ui/listas/useMarcados'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { BotaoDeExportar } from '@/data/ui/pagina/BotaoDeExportar'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useAuth } from '@/sessao/contexto'
import { motivoDoErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { podeVerValoresDoAlmox } from '../dados/podeVerValoresDoAlmox'
import { JanelaDeEtiquetasDeItens } from '../etiquetar/JanelaDeEtiquetasDeItens'
import { GavetaDoItem } from '../itens/CartaoDoItemAlmox'
import type { PropsDaAbaDoAlmox } from '../pagina/abas'
import { SITUACOES_DO_SALDO } from '../saldos/saldo'
import { categoriasDoAlmox, NATUREZAS_DO_ITEM } from '../saldos/vocabulario'
import type { ItemDoAlmoxarifado } from '../tiposDoMaterial'
import { CartoesDosItens } from './CartoesDosItens'
import { colunasDosItens } from './colunasDosItens'
import { ItensMarcados } from './ItensMarcados'
import { JanelaDoItem } from './JanelaDoItem'
import { fraseDeNenhumAMudar, itensAMudar, ligarItens, perguntaDeDesativar } from './ligarItens'
import { filtrarItens, type LinhaDoItem, linhaDoItem, linhasDoCsvDeItens, VISOES } from './linhaDoItem'
import { NumerosDosItens } from './NumerosDosItens'

/**
 * The starting value of every filter. cadastro is the one that isn't empty, so deactivated items
 * are asked for explicitly. item isn't a filter on the list but the id of the open drawer, and ca
 * has no selector among the filters below, which is why extraAtivo reports it separately.
 */
const SEM_FILTRO = {
  busca: '',
  cadastro: 'ativos',
  visao: '',
  categoria: '',
  natureza: '',
  situacao: '',
  ca: '',
  localId: '',
  item: '',
}
const VISTAS = ['lista', 'cartoes'] as const

export function AbaItens({ cadastro }: PropsDaAbaDoAlmox) {
  const { ator } = useAuth()
  const notificar = useToast()
  const [filtro, filtrar] = useFiltrosDaTela(SEM_FILTRO)
  const [vista, verComo] = useVistaDaTela('vista', VISTAS)
  // Só o que se abriu: a janela confere-se com o cadastro de agora, que um colega pode ter mudado entretanto.
  const [editado, setEditado] = useState<{ item: ItemDoAlmoxarifado | null } | null>(null)
  // Null keeps the label window closed; a list opens it, whether it comes from the selection or
  // from the single item in the drawer.
  const [aEtiquetar, etiquetar] = useState<readonly ItemDoAlmoxarifado[] | null>(null)
  const marcados = useMarcados()
  const { gravar, gravando } = useGravacao({ frase: erro => `Não consegui gravar: ${motivoDoErro(erro)}` })
  // Governs the stock value at the top, the table columns and the exported file alike, so a new
  // place that shows money needs it too.
  const veValores = podeVerValoresDoAlmox(ator)
  // No signed-in actor means no permission, and the buttons to create, edit, activate and
  // deactivate stay hidden.
  const podeCadastrar = !!ator && atorPode(ator, 'almoxReceber')

  const { itens, saldos, locais } = cadastro
  const { localId } = filtro
  const linhas = useMemo(() => {
    // The day is read once per calculation, so all lines are judged against the same date. It
    // isn't a dependency: a screen left open past midnight keeps the old day until items, balances
    // or location change.
    const dia = hoje()
    // An empty location is passed on as undefined, so '' is never taken for a location id.
    return itens.map(item => linhaDoItem(item, saldos.get(item.id), localId || undefined, dia))
  }, [itens, saldos, localId])
  const visiveis = useMemo(() => filtrarItens(linhas, filtro), [linhas, filtro])
  // Taken from all lines rather than the visible ones: an item marked before the filter changed
  // stays selected and is included in bulk actions and labels. Marked ids no longer in the
  // register drop out.
  const escolhidos = linhas.filter(({ item }) => marcados.ids.has(item.id))
  // Looked up by id on each render, so the drawer shows the item as it is now. An empty or unknown
  // id finds nothing, and the drawer stays closed.
  const aberto = cadastro.itensPorId.get(filtro.item)

  // The wrapper object tells two cases apart: { item: null } opens the window for a new item,
  // while a plain null means it is closed.
  const editar = (item: ItemDoAlmoxarifado | null) => setEditado({ item })
  const abrir = ({ item }: LinhaDoItem) => filtrar({ item: item.id })

  // Switches the selected items on or off. Only those whose state would change are sent, and only
  // deactivating asks for confirmation.
  async function ligar(ativo: boolean) {
    const mudam = itensAMudar(escolhidos, ativo)
    // With nothing to change, it says so and keeps the selection, without asking or saving.
    if (!mudam.length) return notificar(fraseDeNenhumAMudar(ativo), 'error')
    if (!ativo && !(await pedirConfirmacao(perguntaDeDesativar(mudam)))) return
    // The selection is cleared only after a successful save; after a failure the same items remain
    // marked for another try.
    if (await gravar(() => ligarItens(mudam, ativo))) marcados.definir([])
  }

  // This early return has to stay below every hook, since React needs the same hooks to run on
  // each render, loading or not.
  if (cadastro.carregando) return <Esqueleto linhas={8} altura="h-12" />

  return (
    <>
      <AntesDaLista>
        <NumerosDosItens
          linhas={linhas}
          valor={veValores ? cadastro.valorDoEstoque : null}
          filtro={filtro}
          filtrar={filtrar}
        />
      </AntesDaLista>
      <FiltrosDaLista
        busca={
          <CaixaDeBusca
            valor={filtro.busca}
            aoMudar={busca => filtrar({ busca })}
            placeholder="Nome, código, marca ou CA…"
            className="max-sm:min-w-0"
          />
        }
        filtros={[
          {
            rotulo: 'Categoria',
            valor: filtro.categoria,
            aoMudar: categoria => filtrar({ categoria }),
            opcoes: categoriasDoAlmox,
            todos: 'Todas',
          },
          {
            rotulo: 'Situação',
            valor: filtro.situacao,
            aoMudar: situacao => filtrar({ situacao }),
            opcoes: SITUACOES_DO_SALDO,
            todos: 'Todas',
            ordenar: false,
          },
          ...(locais.length > 1
            ? [
                {
                  rotulo: 'Almoxarifado',
                  valor: localId,
                  // Offered only when there is more than one storeroom. Unlike the other filters,
                  // a change here also recalculates the lines, because each balance is worked out
                  // for the chosen location.
                  aoMudar: (novo: string) => filtrar({ localId: novo }),
                  opcoes: locais,
                },
              ]
            : []),
          {
            rotulo: 'Mostrar',
            valor: filtro.visao,
            aoMudar: visao => filtrar({ visao }),
            opcoes: VISOES,
            todos: 'Tudo',
            ordenar: false,
          },
          {
            rotulo: 'Natureza',
            valor: filtro.natureza,
            aoMudar: natureza => filtrar({ natureza }),
            opcoes: NATUREZAS_DO_ITEM,
            todos: 'Todas',
          },
          {
            rotulo: 'Cadastro',
            valor: filtro.cadastro === 'ativos' ? '' : filtro.cadastro,
            // The selector uses '' for its default option, while the state stores 'ativos'. Both
            // directions translate: 'ativos' is shown as '', and choosing '' stores 'ativos'
            // again. Clearing all filters restores 'ativos' as well, but keeps item, so an open
            // drawer doesn't close.
            aoMudar: escolhido => filtrar({ cadastro: escolhido || 'ativos' }),
            opcoes: { desativados: 'Desativados' },
            todos: 'Ativos',
          },
        ]}
        extraAtivo={filtro.ca !== ''}
        aoLimpar={() => filtrar({ ...SEM_FILTRO, item: filtro.item })}
        mostrando={visiveis.length}
        total={linhas.length}
        nomeDoItem={['item', 'itens']}
        acoes={
          <>
            {/* No celular a busca precisa da linha, e a lista já vem em cartões. */}
            <span className="flex items-center gap-2 max-sm:hidden">
              <BotaoIcone
                title={vista === 'lista' ? 'Ver em cartões' : 'Ver em lista'}
                onClick={() => verComo(vista === 'lista' ? 'cartoes' : 'lista')}
              >
                {vista === 'lista' ? <LayoutGrid aria-hidden size={18} /> : <List aria-hidden size={18} />}
              </BotaoIcone>
              <BotaoDeExportar
                exportar={() =>
                  exportarCsv(
                    linhasDoCsvDeItens(visiveis, { localId, locais, veValores }),
                    `itens-almoxarifado-${hoje()}`,
                  )
                }
              />
            </span>
            {podeCadastrar && (
              <Botao icone={<Plus aria-hidden size={16} />} onClick={() => editar(null)}>
                <span className="max-sm:sr-only">Novo item</span>
              </Botao>
            )}
          </>
        }
      />
      {escolhidos.length > 0 && (
        <ItensMarcados
          quantos={escolhidos.length}
          gravando={gravando}
          ligar={podeCadastrar ? ativo => void ligar(ativo) : null}
          etiquetar={() => etiquetar(escolhidos.map(({ item }) => item))}
          desmarcar={() => marcados.definir([])}
        />
      )}
      {vista === 'cartoes' && visiveis.length > 0 ? (
        <CartoesDosItens linhas={visiveis} marcados={marcados} aoAbrir={abrir} />
      ) : (
        <DataTable
          noEndereco
          columns={colunasDosItens({ marcados, linhas: visiveis, locais, veValores })}
          data={visiveis}
          getRowId={({ item }) => item.id}
          aoAbrir={abrir}
          classeDaLinha={({ item }) =>
            (marcados.ids.has(item.id) && 'bg-marca-50') || (item.ativo === false && 'apagado')
          }
          emptyMessage={
            linhas.length
              ? 'Nenhum item com estes filtros.'
              : podeCadastrar
                ? 'Nenhum item ainda. Use "Novo item" para cadastrar o primeiro.'
                : 'Nenhum item ainda. Quem recebe material cadastra o primeiro.'
          }
        />
      )}
      {aberto && (
        <GavetaDoItem
          item={aberto}
          cadastro={cadastro}
          aoFechar={() => filtrar({ item: '' })}
          acoes={
            <>
              {podeCadastrar && (
                <Botao variante="secundario" onClick={() => editar(aberto)}>
                  Editar o cadastro
                </Botao>
              )}
              <Botao variante="secundario" onClick={() => etiquetar([aberto])}>
                Imprimir etiqueta
              </Botao>
            </>
          }
        />
      )}
      {editado && (
        <JanelaDoItem key={editado.item?.id} {...editado} cadastro={cadastro} aoFechar={() => setEditado(null)} />
      )}
      {aEtiquetar && <JanelaDeEtiquetasDeItens itens={aEtiquetar} locais={locais} aoFechar={() => etiquetar(null)} />}
    </>
  )
}

/*
 * Shows the requests waiting for the signed-in person and lets them be decided one by one or in a
 * batch. `AprovacoesPage` handles loading, failure and the empty state, and owns the side panel
 * that opens a request in detail. `Pedidos` takes the loaded list through warnings, filters,
 * ordering and grouping, in that order, and draws what remains. The marks are kept as ids and
 * compared with what is on view, so a batch never includes a request that the filters hide.
 */
import { lazy, Suspense, useMemo, useState } from 'react'
import { useHoje } from '@/data/calendario/useHoje'
import { juntarClasses } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { CampoDeFiltro, estiloDoFiltro } from '@/data/ui/listas/filtros'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { useFiltrosDaTela, useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { useMarcados } from '@/data/ui/listas/useMarcados'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { Substituicoes } from '../substituir/Substituicoes'
import { useMeusPedidos } from '../useAprovacao'
import { useNomeDaEmpresa } from '../useNomeDaEmpresa'
import { capacidadesDaCaixa, type PedidoNaCaixa } from './caixa'
import { FiltrosDosPedidos } from './FiltrosDosPedidos'
import { LinhaDoPedido } from './LinhaDoPedido'
import {
  agruparPedidos,
  avisosDosPedidos,
  filtrarPedidos,
  type GrupoDaCaixa,
  type OrdemDaCaixa,
  ordenarPedidos,
  SEM_FILTROS,
} from './listaDePedidos'
import { useDecisoesDaCaixa } from './useDecisoesDaCaixa'
import { usePagamentosRepetidos } from './usePagamentosRepetidos'

/**
 * `lazy` expects a module with a default export, so the named component is wrapped in one. Its
 * code is fetched when the panel first renders it.
 */
const DecidirPedidoDeBeneficio = lazy(async () => ({
  default: (await import('@/beneficios/acompanhar/DecidirPedidoDeBeneficio')).DecidirPedidoDeBeneficio,
}))

/**
 * Supplies both the values accepted for the saved order and their labels. The `Record` type makes
 * a missing order fail type checking.
 */
const ORDENS: Record<OrdemDaCaixa, string> = {
  espera: 'Mais antigos primeiro',
  vencimento: 'Vence primeiro',
  'valor-maior': 'Maior valor',
  'valor-menor': 'Menor valor',
}

const GRUPOS: Record<GrupoDaCaixa, string> = {
  nada: 'Sem agrupar',
  tipo: 'Por tipo',
  empresa: 'Por empresa',
  vencimento: 'Por vencimento',
  contraparte: 'Por quem recebe',
  solicitante: 'Por quem pediu',
}

/**
 * `V` ties the current value and the callback to the keys of `opcoes`, so an order cannot be
 * passed to the grouping selector.
 */
interface PropsDoArranjo<V extends string> {
  rotulo: string
  opcoes: Record<V, string>
  valor: V
  mudar: (valor: V) => void
}

/**
 * The selector hands back a plain string; the cast narrows it to the keys that were offered as
 * options.
 */
const Arranjo = <V extends string>({ rotulo, opcoes, valor, mudar }: PropsDoArranjo<V>) => (
  <CampoDeFiltro nome={rotulo}>
    <Selecao className={estiloDoFiltro} value={valor} aoEscolher={valor => mudar(valor as V)} opcoes={opcoes} />
  </CampoDeFiltro>
)

function Pedidos({ pedidos, abrirPainel }: { pedidos: PedidoNaCaixa[]; abrirPainel: (pedido: PedidoNaCaixa) => void }) {
  const [filtros, setFiltros] = useFiltrosDaTela(SEM_FILTROS)
  const [ordem, setOrdem] = useVistaDaTela('ordem', ORDENS)
  const [grupo, setGrupo] = useVistaDaTela('grupo', GRUPOS)
  const marcados = useMarcados()
  const { ocupado, falhas, decidir, aprovarTodos } = useDecisoesDaCaixa()
  const dia = useHoje()
  const repetidas = usePagamentosRepetidos(pedidos)
  // Computed from the full list, not the filtered one, so a request keeps its warning about a
  // possible repeat even when the other one is filtered out. It must also come before the filter,
  // which can ask for requests with warnings.
  const avisos = useMemo(() => avisosDosPedidos(pedidos, repetidas), [pedidos, repetidas])
  // Filters first and sorts what is left; the day is a dependency because filtering takes it into
  // account.
  const aVista = useMemo(
    () => ordenarPedidos(filtrarPedidos(pedidos, filtros, avisos, dia), ordem),
    [pedidos, filtros, avisos, dia, ordem],
  )
  // Grouping receives the list already sorted. The hook for the company name is called here on
  // each render, whichever grouping is chosen, as hooks require.
  const grupos = agruparPedidos(aVista, grupo, dia, useNomeDaEmpresa())
  // Taken from the groups so that a batch follows the order on screen. Types without batch support
  // are left out and have to be decided one at a time.
  const deLote = grupos.flatMap(um => um.pedidos).filter(({ tipo }) => capacidadesDaCaixa[tipo].emLote)
  // Marks can outlive a change of filter, so they are crossed with the requests on view; a marked
  // request that is now hidden is neither counted nor approved.
  const escolhidos = deLote.filter(({ id }) => marcados.ids.has(id))
  return (
    <>
      <FiltrosDosPedidos
        pedidos={pedidos}
        filtros={filtros}
        mostrando={aVista.length}
        mudar={setFiltros}
        acoes={
          deLote.length > 0 && (
            <Botao
              disabled={ocupado || !escolhidos.length}
              className={juntarClasses(!escolhidos.length && 'max-sm:hidden')}
              onClick={() => aprovarTodos(escolhidos)}
            >
              Aprovar em lote ({escolhidos.length})
            </Botao>
          )
        }
      >
        <Arranjo rotulo="Ordem" opcoes={ORDENS} valor={ordem} mudar={setOrdem} />
        <Arranjo rotulo="Agrupar" opcoes={GRUPOS} valor={grupo} mudar={setGrupo} />
        {deLote.length > 0 && (
          <LinhaDeMarcar
            checked={escolhidos.length === deLote.length}
            aoMudar={todos => marcados.definir(todos ? deLote.map(({ id }) => id) : [])}
          >
            Marcar todos ({deLote.length})
          </LinhaDeMarcar>
        )}
      </FiltrosDosPedidos>
      {!aVista.length && <Vazio titulo="Nenhum pedido com estes filtros." />}
      {grupos.map(({ chave, rotulo, pedidos: doGrupo, totalCentavos, comValor }) => (
        <section key={chave}>
          {rotulo && (
            <h2 className="mb-2 flex justify-between gap-3 text-sm font-semibold text-slate-900">
              {rotulo} ({doGrupo.length})
              {comValor && <span className="tabular-nums">{formatarCentavos(totalCentavos)}</span>}
            </h2>
          )}
          <ListaLonga itens={doGrupo} idDe={({ id }) => id} className="grid gap-2 pb-2" alturaDoItem={88}>
            {pedido => (
              <LinhaDoPedido
                pedido={pedido}
                ocupado={ocupado}
                hoje={dia}
                falha={falhas[pedido.id]}
                marca={marcados.marca(pedido.id)}
                avisos={avisos.get(pedido.id) ?? []}
                aoDecidir={decisao => decidir(pedido, decisao, avisos.get(pedido.id) ?? [])}
                aoAbrirPainel={() => abrirPainel(pedido)}
              />
            )}
          </ListaLonga>
        </section>
      ))}
    </>
  )
}

export function AprovacoesPage() {
  const { data: pedidos, carregando, erro } = useMeusPedidos()
  // Holds the request itself, not just a flag, because the panel needs its title and target id;
  // null closes the panel.
  const [noPainel, setNoPainel] = useState<PedidoNaCaixa | null>(null)
  // The list and an error can appear together, so requests already loaded stay usable when a read
  // fails. The empty message waits until there is no loading and no error; otherwise a failed read
  // would look like having nothing to decide. The panel sits outside `Pedidos`, so it stays open
  // if the list empties and that component unmounts.
  return (
    <Pagina>
      <TituloDaPagina titulo="Aprovações" subtitulo="Tudo o que espera a sua decisão." acoes={<Substituicoes />} />
      {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os pedidos')} />}
      {carregando && <Esqueleto linhas={5} altura="h-20" />}
      {pedidos.length > 0 && <Pedidos pedidos={pedidos} abrirPainel={setNoPainel} />}
      {!carregando && !erro && !pedidos.length && (
        <Vazio titulo="Nada espera a sua decisão." dica="Os pedidos aparecem aqui assim que chegam à sua alçada." />
      )}
      <Gaveta aberto={!!noPainel} aoFechar={() => setNoPainel(null)} titulo={noPainel?.titulo} largura="max-w-5xl">
        <Suspense fallback={<Esqueleto linhas={4} altura="h-16" />}>
          {noPainel && <DecidirPedidoDeBeneficio pedidoId={noPainel.alvoId} />}
        </Suspense>
      </Gaveta>
    </Pagina>
  )
}

/*
 * Puts together the month's screen for one benefit: totals, operators, pendencies, filters, the
 * list and the windows opened from it. Two sets of lines run through it: todas, everyone with the
 * benefit, and linhas, those the filters let through. Marks are kept by person id and turned back
 * into lines in escolhidas, which feeds the bulk actions. The child panels hold no filter of their
 * own; they call back here and receive the result as props.
 */
import { useMemo, useState } from 'react'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { type AcaoDoMenu, MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { opcoesDistintas } from '@/data/ui/listas/opcoes'
import { useMarcados } from '@/data/ui/listas/useMarcados'
import { Botao } from '@/data/ui/pagina/Botao'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { veOndeTodosTrabalham } from '@/escalas/jornada/semPosto'
import type { Beneficio } from '../../compraDeBeneficio'
import { SO_QUEM_MONTA } from '../campos'
import { JanelaDosArquivos } from './JanelaDosArquivos'
import { MontarOPedido } from './janelasDeMontar'
import { ListaDaCentral } from './ListaDaCentral'
import { ETIQUETAS, entraNoPedido, etiquetasDaLinha, faltaCartao, LINHAS_POR_VEZ, totaisNoPedido } from './linhas'
import { operadorasDoMes } from './operadorasDoMes'
import { PainelDaPessoa } from './PainelDaPessoa'
import { PainelDasOperadoras } from './PainelDasOperadoras'
import { PainelDePendencias } from './PainelDePendencias'
import type { LinhaDaCentral } from './pendencias'
import type { Central } from './useCentral'
import { useFiltrosDaCentral } from './useFiltrosDaCentral'
import type { Roteirizacao } from './useRoteirizacao'

/**
 * True for a line with no route, or with one flagged as outdated, unless a proposal is already
 * waiting for approval. So an outdated route counts, but stops counting once rotaProposta is
 * filled, and the person is not traced again. With no vale at all, only temRota decides.
 */
const precisaDeRota = ({ temRota, func: { valeTransporte: vale } }: LinhaDaCentral) =>
  !vale?.rotaProposta && (!temRota || !!vale?.rotaDesatualizada)

/**
 * Builds the two route actions of the menu. The first looks through everyone, whatever the filter
 * or marks; the second takes just the chosen lines, including people who already have a route. The
 * number in each label is the size of the list that will be sent.
 */
const tracarRotas = (todas: LinhaDaCentral[], escolhidas: LinhaDaCentral[], rotas: Roteirizacao): AcaoDoMenu[] => {
  const faltam = todas.filter(precisaDeRota)
  return [
    {
      id: 'faltam',
      rotulo: `Traçar as rotas de quem não tem (${faltam.length})`,
      descricao: 'Sem rota, ou com a da casa ou do posto de antes.',
      aoClicar: () => rotas.comecar(faltam),
    },
    {
      id: 'todas',
      rotulo: `Refazer as rotas da lista (${escolhidas.length})`,
      descricao: 'Os marcados, ou todos do filtro. Quem já tem valor recebe uma proposta para aprovar.',
      aoClicar: () => rotas.comecar(escolhidas),
    },
  ]
}

/**
 * Works on the filtered lines, so the figures follow the filters. Company cost is the load minus
 * the discount: 20000 to load with 6000 discounted gives 14000 centavos. With 40 lines and 37 in
 * the order, "Fora do pedido" shows 3 in the grave tone.
 */
function Totais({ linhas, rotuloDoDesconto }: { linhas: readonly LinhaDaCentral[]; rotuloDoDesconto: string }) {
  const { noPedido, carregarCentavos: carga, descontoCentavos: desconto } = totaisNoPedido(linhas)
  // Someone who lacks a card but still enters the order is not counted, because this number
  // explains the people left out.
  const semCartao = linhas.filter(linha => faltaCartao(linha) && !entraNoPedido(linha)).length
  return (
    <Indicadores
      itens={[
        { rotulo: 'A carregar', valor: formatarCentavos(carga), apoio: `${noPedido} pessoa(s)` },
        { rotulo: rotuloDoDesconto, valor: formatarCentavos(desconto) },
        { rotulo: 'Custo da empresa', valor: formatarCentavos(carga - desconto) },
        {
          rotulo: 'Fora do pedido',
          valor: linhas.length - noPedido,
          apoio: semCartao ? `${semCartao} sem cartão` : undefined,
          tom: noPedido < linhas.length ? 'grave' : undefined,
        },
      ]}
    />
  )
}

export function VistaDoBeneficio({
  central,
  beneficio,
  rotas,
}: {
  central: Central
  beneficio: Beneficio
  rotas: Roteirizacao
}) {
  const { base, competencia, fornecedoraDe, podeMontar, nomeDoCliente } = central
  // Everyone with the benefit, before filters. Counts and choices that must not shrink with the
  // filter start from here.
  const todas = central.linhas[beneficio]
  const { linhas, filtros, filtrado, mudar, limpar, ordem, ordenar } = useFiltrosDaCentral(central, beneficio)
  // Marks are separate from the filters, so a person can stay marked while hidden from the list.
  const { ids: marcados, definir: marcar } = useMarcados()
  const [modo, setModo] = useState<'posto' | 'lista'>('posto')
  // How many lines the list may show; each "show more" adds another LINHAS_POR_VEZ.
  const [limite, setLimite] = useState(LINHAS_POR_VEZ)
  const [janela, setJanela] = useState<'pedido' | 'arquivos' | null>(null)
  // Holds the id and not the line, so the drawer shows fresh values when the lines are
  // recalculated.
  const [abertaId, abrir] = useState<string | null>(null)
  // Built from todas rather than linhas: otherwise choosing one operator would remove the others
  // from the panel and leave no way to switch between them.
  const operadoras = useMemo(
    () => operadorasDoMes(todas, beneficio, { base, competencia, fornecedoraDe }),
    [todas, beneficio, base, competencia, fornecedoraDe],
  )
  // Offers just the labels and posts that occur in this benefit's lines, so no option is there
  // without a source. Labels keep the order of ETIQUETAS, and the filter passes ordenar: false to
  // preserve it.
  const opcoes = useMemo(() => {
    const usadas = new Set<string>(todas.flatMap(linha => etiquetasDaLinha(linha, beneficio)))
    return {
      etiquetas: Object.entries(ETIQUETAS).flatMap(([id, nome]) => (usadas.has(id) ? { id, nome } : [])),
      postos: opcoesDistintas(
        todas,
        ({ posto }) => posto?.id,
        (_, { posto }) => posto?.nome,
      ),
    }
  }, [todas, beneficio])
  // Marks win over the filter. With 3 people marked the result is those 3, even if the filter
  // hides them; with none marked it is the whole filtered list. Marked ids absent from this
  // benefit drop out.
  const escolhidas = useMemo(
    () => (marcados.size ? todas.filter(({ func }) => marcados.has(func.id)) : linhas),
    [marcados, todas, linhas],
  )
  // Searched in todas, so changing a filter does not close the drawer. If the person leaves the
  // benefit, nothing is found and the drawer goes away.
  const aberta = todas.find(({ func }) => func.id === abertaId)
  const comPendencia = todas.filter(({ pendencias }) => pendencias.length).length
  const rotuloDoDesconto = beneficio === 'VT' ? 'Desconto' : 'Coparticipação'
  const fechar = () => setJanela(null)
  // The menu changes with the state: route actions need VT, permission to build the order and no
  // run in progress, which keeps a second run from being started here. Unmarking appears only when
  // something is marked.
  const outrasAcoes: AcaoDoMenu[] = [
    { id: 'posto', rotulo: 'Ver por posto', marcado: modo === 'posto', aoClicar: () => setModo('posto') },
    {
      id: 'lista',
      rotulo: 'Ver numa lista só',
      marcado: modo === 'lista',
      separado: true,
      aoClicar: () => setModo('lista'),
    },
    ...(beneficio === 'VT' && podeMontar && !rotas.rodando ? tracarRotas(todas, escolhidas, rotas) : []),
    // O arquivo levaria à operadora quem trabalha nos outros postos como se não tivesse nenhum.
    ...(veOndeTodosTrabalham()
      ? [{ id: 'arquivos', rotulo: 'Arquivos das operadoras', aoClicar: () => setJanela('arquivos') }]
      : []),
    ...(marcados.size ? [{ id: 'desmarcar', rotulo: `Desmarcar ${marcados.size}`, aoClicar: () => marcar([]) }] : []),
  ]

  return (
    <>
      <AntesDaLista
        titulo={
          comPendencia
            ? `Totais, e ${pluralizar(comPendencia, 'pessoa', 'pessoas')} com pendência`
            : 'Totais e operadoras'
        }
      >
        <Totais linhas={linhas} rotuloDoDesconto={rotuloDoDesconto} />
        <div className="flex flex-wrap items-center gap-3 *:max-sm:basis-full *:has-[[aria-expanded=true]]:basis-full *:open:basis-full">
          <PainelDasOperadoras operadoras={operadoras} filtro={filtros.operadora} aoFiltrar={mudar('operadora')} />
          <PainelDePendencias central={central} beneficio={beneficio} aoAbrir={abrir} />
        </div>
      </AntesDaLista>
      <FiltrosDaLista
        busca={
          <CaixaDeBusca valor={filtros.busca} aoMudar={mudar('busca')} placeholder="Buscar nome, matrícula ou cargo…" />
        }
        filtros={[
          {
            rotulo: 'Situação',
            todos: 'Todas',
            ordenar: false,
            valor: filtros.etiqueta,
            aoMudar: mudar('etiqueta'),
            opcoes: opcoes.etiquetas,
          },
          { rotulo: 'Posto', valor: filtros.postoId, aoMudar: mudar('postoId'), opcoes: opcoes.postos },
        ]}
        mostrando={linhas.length}
        total={todas.length}
        nomeDoItem={['pessoa', 'pessoas']}
        extraAtivo={!!filtros.operadora}
        aoLimpar={limpar}
        acoes={
          <div className="flex flex-wrap gap-1.5">
            <MenuDeAcoes rotulo="Mais" rotuloAcessivel="Mais ações da lista" itens={outrasAcoes} />
            <Botao
              variante="secundario"
              disabled={!podeMontar}
              title={podeMontar ? undefined : SO_QUEM_MONTA}
              onClick={() => setJanela('pedido')}
            >
              Montar o pedido de {beneficio}
            </Botao>
          </div>
        }
      />
      <ListaDaCentral
        beneficio={beneficio}
        modo={modo}
        linhas={linhas}
        limite={limite}
        marcados={marcados}
        ordem={ordem}
        rotuloDoDesconto={rotuloDoDesconto}
        nomeDoCliente={nomeDoCliente}
        vazio={
          <Vazio
            titulo={todas.length ? 'Ninguém neste filtro' : 'Ninguém recebe este benefício no mês'}
            dica={
              todas.length
                ? 'Limpe os filtros para ver todos.'
                : 'Marque o benefício na aba Benefícios da ficha de quem o recebe.'
            }
          />
        }
        aoMarcar={(ids, marcado) => {
          // Changes only the ids received and leaves other marks alone. With a and b marked,
          // unmarking b and c leaves a; the Set makes each lookup direct, however many ids come at
          // once.
          const estes = new Set(ids)
          marcar(marcado ? [...marcados, ...ids] : [...marcados].filter(id => !estes.has(id)))
        }}
        aoAbrir={abrir}
        aoOrdenar={ordenar}
        aoMostrarMais={() => setLimite(limite + LINHAS_POR_VEZ)}
      />
      {aberta && <PainelDaPessoa linha={aberta} beneficio={beneficio} aoFechar={() => abrir(null)} />}
      {janela === 'arquivos' && (
        <JanelaDosArquivos central={central} beneficio={beneficio} linhas={escolhidas} aoFechar={fechar} />
      )}
      {janela === 'pedido' && (
        <MontarOPedido
          central={central}
          beneficio={beneficio}
          linhas={linhas}
          filtrado={filtrado}
          marcados={marcados}
          operadoraDoFiltro={filtros.operadora}
          aoFechar={fechar}
        />
      )}
    </>
  )
}

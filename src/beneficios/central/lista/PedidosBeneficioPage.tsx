/*
 * Shows the benefit orders page, with the address deciding what appears. A pedido parameter opens
 * that single order for a decision; without it the user gets the full list, with its notices about
 * people left out. The list reads orders and employee records, narrows the orders to the chosen
 * company and passes them down. The window for an 'avulso' order also opens from the address and
 * closes by clearing it, so a link can lead straight to it.
 */
import { useMemo } from 'react'
import { useNavigate, useSearchParams } from 'react-router'
import { mesAnterior, proximaCompetencia } from '@/data/calendario/dias'
import { useCollection } from '@/data/leituras/ganchos'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { DecidirPedidoDeBeneficio } from '../../acompanhar/DecidirPedidoDeBeneficio'
import { PEDIDOS } from '../../pedidos/blocos'
import { lerLinkDoPedidoAvulso, linkDoPedidoAvulso } from '../../pedidos/pedidoAvulso'
import { preparaPedidos } from '../../pedidos/quemPode'
import type { CabecalhoDoPedido } from '../../pedidos/tipos'
import { competenciaAtual } from '../../perfis/perfis'
import { LISTA_DOS_PEDIDOS } from '../enderecos'
import { ForaDosPedidos } from './ForaDosPedidos'
import { JanelaDoAvulso } from './JanelaDoAvulso'
import { ListaDosPedidos } from './ListaDosPedidos'
import { SemDizerDosVales } from './SemDizerDosVales'

function UmPedido({ id }: { id: string }) {
  return (
    <Pagina>
      <TituloDaPagina
        titulo="Pedido de benefício"
        acoes={<LinkDeRota to={LISTA_DOS_PEDIDOS}>Voltar aos pedidos</LinkDeRota>}
      />
      <DecidirPedidoDeBeneficio pedidoId={id} />
    </Pagina>
  )
}

function NovoPedido() {
  const navegar = useNavigate()
  return (
    <MenuDeAcoes
      rotulo="Novo pedido"
      itens={[
        {
          id: 'mensal',
          rotulo: 'Pedido do mês',
          descricao: 'A compra antecipada do mês que vem, para todo o quadro — pela Central de benefícios.',
          aoClicar: () => navegar('/app/vt-vr'),
        },
        {
          id: 'avulso',
          rotulo: 'Pedido avulso, a qualquer momento',
          descricao: 'Quem acabou de ser contratado, um reajuste ou uma correção — escolha as pessoas e o período.',
          // Navigating is what opens the window: the choice travels in the link, which starts with
          // nobody picked.
          aoClicar: () => navegar(linkDoPedidoAvulso({ ids: [] })),
        },
      ]}
    />
  )
}

function TodosOsPedidos() {
  const { ator } = useAuth()
  const { pertenceEmpresa } = useEmpresa()
  const [endereco, setEndereco] = useSearchParams()
  const { data, carregando, erro } = useCollection<CabecalhoDoPedido>(PEDIDOS)
  // Only the data is taken here, so slow or failed employee records do not hold back the list; the
  // loading and error states follow the orders alone.
  const fichas = useCollection('funcionarios').data
  const pedidos = useMemo(() => data.filter(({ empresaId }) => pertenceEmpresa(empresaId)), [data, pertenceEmpresa])
  // Used only for the notice about unanswered vouchers, which goes by the current company.
  // ForaDosPedidos receives every record and every order instead, because someone who has since
  // moved still counts for the company of that month and would be lost by this filter.
  const daEmpresa = useMemo(
    () => fichas.filter(({ empresaId }) => pertenceEmpresa(empresaId)),
    [fichas, pertenceEmpresa],
  )
  const podeMontar = !!ator && preparaPedidos(ator)
  // The notices cover this month and its two neighbours: for 2025-01 they look at 2024-12, 2025-01
  // and 2025-02.
  const mes = competenciaAtual()
  // Without permission to prepare orders the link is ignored and only the list shows. Closing
  // replaces the history entry, so the Back button does not bring the window up again.
  const avulso = podeMontar && lerLinkDoPedidoAvulso(endereco)
  return (
    <Pagina>
      <TituloDaPagina
        titulo="Pedidos de benefício"
        subtitulo="Cada compra de VT, VR e VA, do rascunho ao crédito no cartão."
        acoes={podeMontar && <NovoPedido />}
      />
      {erro ? (
        <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os pedidos de benefício')} />
      ) : carregando ? (
        <Esqueleto linhas={6} altura="h-14" />
      ) : (
        <ListaDosPedidos
          pedidos={pedidos}
          pessoas={fichas}
          podeMontar={podeMontar}
          avisos={[
            ...[mesAnterior(mes), mes, proximaCompetencia(mes)].map(competencia => (
              <ForaDosPedidos
                key={competencia}
                funcionarios={fichas}
                competencia={competencia}
                pedidos={data}
                podeMontar={podeMontar}
              />
            )),
            <SemDizerDosVales key="vales" funcionarios={daEmpresa} />,
          ]}
        />
      )}
      {avulso && <JanelaDoAvulso inicial={avulso} aoFechar={() => setEndereco({}, { replace: true })} />}
    </Pagina>
  )
}

export function PedidosBeneficioPage() {
  const id = useSearchParams()[0].get('pedido')
  // The key forces a fresh mount when the id changes, so nothing typed or loaded for one order
  // carries over to another.
  return id ? <UmPedido key={id} id={id} /> : <TodosOsPedidos />
}

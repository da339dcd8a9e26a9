/*
 * The page of pedidos de compra: lists them by etapa, filters them, opens one in detail and starts
 * a new requisição. The etapa goes to useCompras, which brings the list, and the other filters are
 * applied here over what came. The open compra lives in the URL, so a link can lead straight to
 * it, and a row, a notice button or a new requisição opens it by the same path. Permissions decide
 * who sees the creation and the notice of entregas without conta.
 */
import { ShoppingCart } from 'lucide-react'
import { useMemo, useState } from 'react'
import { useFornecedores } from '@/cadastro/useFornecedores'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import type { Coluna } from '@/data/ui/listas/DataTable'
import type { OpcaoDeFiltro } from '@/data/ui/listas/opcoes'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { TelaDeLista } from '@/data/ui/listas/TelaDeLista'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { comParametros, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import { cotacaoVencedora, descricaoDaCompra, destinoDaCompra } from './compras'
import { DetalheDaCompra } from './DetalheDaCompra'
import { lancaAContaDaCompra } from './direitos'
import { filtrarCompras, SEM_FILTRO } from './filtrarCompras'
import { JanelaDaRequisicao } from './JanelaDaRequisicao'
import { SeloDaCompra } from './SeloDaCompra'
import type { Compra } from './tipos'
import { useCompras } from './useCompras'

/**
 * The literal types matter: a value found here can index SEM_PEDIDOS, so each etapa added needs
 * its text there too.
 */
const ETAPAS = [
  { valor: 'abertos', rotulo: 'Abertos' },
  { valor: 'concluidos', rotulo: 'Concluídos' },
  { valor: 'todos', rotulo: 'Todos' },
] as const

const SEM_PEDIDOS = {
  abertos: 'Nenhum pedido em aberto',
  concluidos: 'Nenhum pedido concluído',
  todos: 'Nenhum pedido de compra',
}

/**
 * A function and not a constant because the names of the postos arrive with a live reading.
 */
const colunas = (nomeDoPosto: (compra: Compra) => string | undefined): Coluna<Compra>[] => [
  {
    key: 'pedido',
    header: 'Pedido',
    cede: { peso: 1, minimoPx: 180 },
    render: compra => <ComApoio apoio={[compra.numero]}>{descricaoDaCompra(compra)}</ComApoio>,
  },
  {
    key: 'destino',
    header: 'Quem pede',
    render: compra => (
      <ComApoio apoio={[destinoDaCompra(compra, nomeDoPosto(compra))]}>{compra.solicitanteNome || '—'}</ComApoio>
    ),
  },
  {
    key: 'fornecedor',
    header: 'Fornecedor',
    cede: { peso: 1, minimoPx: 160 },
    // Until a cotação wins, the column tells how many there are instead of a fornecedor.
    render: compra =>
      cotacaoVencedora(compra)?.fornecedorNome ?? pluralizar(compra.cotacoes.length, 'cotação', 'cotações'),
  },
  { key: 'etapa', header: 'Etapa', render: compra => <SeloDaCompra compra={compra} /> },
  {
    key: 'valor',
    header: 'Valor',
    align: 'right',
    render(compra) {
      const vencedora = cotacaoVencedora(compra)
      return vencedora ? formatarCentavos(vencedora.valorTotalCentavos) : '—'
    },
  },
]

export function ComprasPage() {
  const { ator } = useAuth()
  const [parametros, trocarParametros] = useParametrosDaUrl()
  // Read by its own id and not looked up in the list, so a compra opens even when the chosen etapa
  // or filters leave it out.
  const { data: aberta } = useDoc('compras', parametros.get('compra'))
  const { data: postos, ...leituraDosPostos } = useCollection<OpcaoDeFiltro>('postos')
  const { fornecedores } = useFornecedores()
  const [{ etapa, ...escolhas }, mudar] = useFiltrosDaTela(SEM_FILTRO)
  // The stored etapa may be any text, so it is checked against the known ones: an unknown value
  // falls back to 'abertos' instead of reaching useCompras.
  const filtro = { ...escolhas, etapa: ETAPAS.find(({ valor }) => valor === etapa)?.valor ?? 'abertos' }
  const { compras, porLancar, lendo, erro } = useCompras(filtro.etapa)
  // The URL is consulted just on the first render; from then on the state rules.
  const [criando, setCriando] = useState(parametros.get('nova') === 'sim')
  const abrir = (compra: string) => trocarParametros(comParametros({ compra }))

  // Clears the parameter along with the state, otherwise mounting the page again with nova=sim
  // would reopen the window. It replaces the current address so that closing adds no step to the
  // history.
  function fecharNova() {
    setCriando(false)
    trocarParametros(comParametros({ nova: '' }), { replace: true })
  }

  const postoPorId = useMemo(() => mapaPorId(postos), [postos])
  // Prefers the current name of the posto and falls back to the one saved in the compra, for when
  // the posto is not in the list or has not loaded yet.
  const nomeDoPosto = ({ postoId = '', postoNome }: Compra) => postoPorId.get(postoId)?.nome ?? postoNome
  const visiveis = filtrarCompras(compras, filtro, nomeDoPosto)

  const podeCriar = !!ator && atorPode(ator, 'inserir')
  // The creation window checks podeCriar again, because nova=sim in the URL sets criando even for
  // someone without the permission. The notice counts all the pedidos but shows at most five
  // buttons: with seven, the text says seven. The key on the detail remounts it when another
  // compra opens, so nothing typed in one carries over to the next.
  return (
    <TelaDeLista
      titulo="Compras"
      subtitulo="Da requisição à entrega: cotar, aprovar, pedir e receber."
      novo={podeCriar && { texto: 'Nova requisição', aoClicar: () => setCriando(true) }}
      leitura={{ carregando: lendo, erro }}
      oQue="os pedidos de compra"
      vazio={{
        icone: <ShoppingCart />,
        titulo: SEM_PEDIDOS[filtro.etapa],
        dica: 'Comece pela requisição do que falta. Cada entrega recebida vira uma conta a pagar.',
      }}
      lista={{
        linhas: compras,
        visiveis,
        filtros: {
          busca: (
            <CaixaDeBusca
              valor={filtro.busca}
              aoMudar={busca => mudar({ busca })}
              placeholder="Número, item, fornecedor ou nota…"
            />
          ),
          filtros: [
            { rotulo: 'Posto', valor: filtro.postoId, opcoes: postos, aoMudar: postoId => mudar({ postoId }) },
            {
              rotulo: 'Fornecedor',
              valor: filtro.fornecedorId,
              opcoes: fornecedores,
              aoMudar: fornecedorId => mudar({ fornecedorId }),
            },
          ],
          nomeDoItem: ['pedido', 'pedidos'],
          // Keeps the etapa, which is chosen in the segments and not among these filters; the
          // others return to their initial values.
          aoLimpar: () => mudar({ ...SEM_FILTRO, etapa }),
          extraAtivo: filtro.urgente,
          children: (
            <LinhaDeMarcar checked={filtro.urgente} aoMudar={urgente => mudar({ urgente })}>
              Só urgentes
            </LinhaDeMarcar>
          ),
        },
      }}
      semAchados="Nenhum pedido com esses filtros."
      columns={colunas(nomeDoPosto)}
      getRowId={({ id }) => id}
      aoAbrir={({ id }) => abrir(id)}
    >
      {porLancar.length > 0 && ator && lancaAContaDaCompra(ator) && (
        <Aviso
          acoes={porLancar.slice(0, 5).map(({ id, numero }) => (
            <Botao key={id} variante="escritorio" onClick={() => abrir(id)}>
              {numero}
            </Botao>
          ))}
        >
          {pluralizar(porLancar.length, 'pedido tem', 'pedidos têm')} entrega recebida e ainda sem conta a pagar.
        </Aviso>
      )}
      <div>
        <Segmentos rotulo="Etapa" valor={filtro.etapa} opcoes={ETAPAS} aoMudar={etapa => mudar({ etapa })} />
      </div>
      {aberta && (
        <DetalheDaCompra
          key={aberta.id}
          compra={aberta}
          postos={postos}
          leituraDosPostos={leituraDosPostos}
          aoFechar={() => abrir('')}
        />
      )}
      {criando && podeCriar && <JanelaDaRequisicao postos={postos} aoCriar={abrir} aoFechar={fecharNova} />}
    </TelaDeLista>
  )
}
